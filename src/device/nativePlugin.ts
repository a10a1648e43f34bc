import { registerPlugin } from '@capacitor/core'
import { onPhone, simulation } from './platform'

type Plugin = Record<string, (call: { parameters: string[] }) => Promise<{ answer?: string }>>

const loaded = new Map<string, Plugin>()

/** In a browser every call is an event "plugincall" on the window, with its text as `detail`. */
function simulateCall(...call: string[]) {
  const text = call.join(' ')
  dispatchEvent(new CustomEvent('plugincall', { detail: text }))
  const answer = Object.entries(simulation().plugins ?? {}).find(([start]) => text.startsWith(start))
  if (!answer) throw new Error(`a browser has no plugin ${call[0]}`)
  return answer[1]
}

/**
 * A plugin of the installed app that isn't part of this project, by its name. A call rejects where the plugin
 * is missing, so every caller decides what the page does without it.
 */
export function nativePlugin(name: string) {
  if (!loaded.has(name)) loaded.set(name, registerPlugin<Plugin>(name))
  return {
    async call(method: string, ...parameters: string[]) {
      if (!onPhone) return simulateCall(name, method, ...parameters)
      return (await loaded.get(name)![method]({ parameters })).answer ?? ''
    },
  }
}
