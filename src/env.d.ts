import type { FunctionalComponent, SVGAttributes } from 'vue'
import 'vant' // declares its controls for templates

declare global {
  const __APP_VERSION__: string
}

declare module 'vue' {
  interface GlobalComponents {
    /** The icon set, by name: <i-lucide-truck /> */
    [icon: `i-lucide-${string}`]: FunctionalComponent<SVGAttributes>
  }
}
