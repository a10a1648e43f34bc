import { registerPlugin } from '@capacitor/core'
import { onPhone } from './platform'

type Plugin = Record<string, (call: { parameters: string[] }) => Promise<{ answer?: string }>>

const loaded = new Map<string, Plugin>()

/**
 * A plugin of the installed app that isn't part of this project, by its name. A call rejects where the plugin
 * is missing, so every caller decides what the page does without it.
 */
export function nativePlugin(name: string) {
  if (!loaded.has(name)) loaded.set(name, registerPlugin<Plugin>(name))
  return {
    async call(method: string, ...parameters: string[]) {
      if (!onPhone) throw new Error(`a browser has no plugin ${name}`)
      return (await loaded.get(name)![method]({ parameters })).answer ?? ''
    },
  }
}
