import { Capacitor } from '@capacitor/core'
import { vi } from 'vitest'

let packages: string[] = []

/**
 * Makes this the installed app, whose plugins answer as given: `{ '@capacitor/geolocation': { Geolocation: … } }`.
 * Only modules that are imported afterwards know of it: `const { http } = await import('./http')`.
 */
export function enterApp(platform: 'android' | 'ios', plugins: Record<string, object>) {
  vi.resetModules()
  const core = {
    Capacitor: { ...Capacitor, isNativePlatform: () => true, getPlatform: () => platform },
    ...plugins['@capacitor/core'],
  }
  const all: Record<string, object> = { ...plugins, '@capacitor/core': core }
  packages = Object.keys(all)
  for (const name of packages)
    vi.doMock(name, async original => ({ ...(await original<object>()), ...all[name] }))
}

export function leaveApp() {
  packages.forEach(name => vi.doUnmock(name))
  vi.resetModules()
}

/** How a plugin refuses. */
export const refusal = (code: string, message = '') => Object.assign(new Error(message), { code })
