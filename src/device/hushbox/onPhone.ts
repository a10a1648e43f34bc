import { Capacitor, registerPlugin, type Plugin } from '@capacitor/core'
import type { Hushbox, IdentityProvider, SdkError } from './sdk'

const name = 'HushboxModule'

type Calls = Record<string, (parameters?: object) => Promise<never>>

/** The names of the plugin's methods, or undefined if the app was built without it. */
export const nativeMethods = () =>
  (Capacitor as { PluginHeaders?: { name: string; methods: { name: string }[] }[] }).PluginHeaders?.find(
    plugin => plugin.name === name,
  )?.methods.map(method => method.name)

/** Passes calls and events on to the native plugin. */
export function phoneSdk(): Hushbox {
  const plugin = registerPlugin<Plugin>(name)
  const stream = { ready: false, requested: false }
  let provider: IdentityProvider | undefined

  /** The native shell passes every code as text. */
  const call = (method: string, parameters?: object) =>
    (plugin as unknown as Calls)[method](parameters).catch(({ code, message }: SdkError) => {
      throw { code: code === 'UNIMPLEMENTED' ? 'NO_METHOD' : Number(code) || code, message }
    })
  /** Returns undefined in place of a method that the installed plugin lacks. */
  const offered = <Method>(method: string, passOn: Method) =>
    nativeMethods()?.includes(method) ? passOn : undefined

  const on: Hushbox['on'] = (event, handler) => {
    stream.requested = true
    const listening = plugin.addListener(event, handler)
    listening.then(
      () => (stream.ready = true),
      () => {},
    )
    return () => void listening.then(listener => listener.remove()).catch(() => {})
  }

  /** The plugin asks for the user's keys by these events, and gets the answers by `answerIdentity`. */
  const questions = [
    ['identityFetchUserKeyPair', 'fetchUserKeyPair'],
    ['identityFetchDeviceSignature', 'fetchDeviceSignature'],
  ] as const
  for (const [event, question] of nativeMethods() ? questions : [])
    on(event, async ({ requestId, serialNumber = '', userIdentifier }) => {
      const answer = await provider?.[question](serialNumber, userIdentifier).catch((error: SdkError) => ({
        error,
      }))
      await call('answerIdentity', { requestId, ...answer }).catch(() => {})
    })

  return {
    on,
    isAvailable: () => Boolean(nativeMethods()),
    isEventStreamReady: () => stream,
    init({ identityProvider, ...settings }) {
      provider = identityProvider
      return call('init', settings)
    },
    close: offered('close', () => call('close')),
    openLog: enabled => call('openLog', { enabled }),
    startScan: seconds => call('startScan', { seconds }),
    stopScan: () => call('stopScan'),
    connect: device => call('connect', device),
    reconnectLast: offered('reconnectLast', () => call('reconnectLast')),
    disconnect: () => call('disconnect'),
    unbind: () => call('unbind'),
    prewarmIdentity: offered('prewarmIdentity', material => call('prewarmIdentity', material)),
    recording: {
      start: options => call('startRecording', options),
      pause: () => call('pauseRecording'),
      resume: () => call('resumeRecording'),
      stop: () => call('stopRecording'),
      refresh: () => call('refreshRecording'),
    },
    files: {
      list: mode => call('listFiles', { mode }),
      downloadToStorage: offered('downloadToStorage', (name, options) =>
        call('downloadToStorage', { name, ...options }),
      ),
      download: (name, path, options) => call('downloadFile', { name, path, ...options }),
      findLocalAudio: offered('findLocalAudio', file => call('findLocalAudio', file)),
      delete: name => call('deleteFile', { name }),
      deleteLocalAudio: offered('deleteLocalAudio', file => call('deleteLocalAudio', file)),
    },
    deviceSettings: { query: setting => call('querySetting', { setting }) },
  }
}
