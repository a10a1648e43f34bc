import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { cleanName } from '@/device/localFiles'
import { isProduction, onPhone, platform } from '@/device/platform'
import { browserSdk } from './inBrowser'
import { nativeMethods, phoneSdk } from './onPhone'
import type { Hushbox } from './sdk'

let sdk: Hushbox | undefined

/** The recorder's SDK. A browser that simulates a phone gets simulated cards. */
export function getHushbox() {
  if (platform() === 'web') return undefined
  return (sdk ??= onPhone || isProduction ? phoneSdk() : browserSdk())
}

/** Whether the recorder's plugin is part of the app, for the log and the assistant's page. */
export function getDiagnostics() {
  const loaded = getHushbox()
  const methods = onPhone ? nativeMethods() : loaded && Object.keys(loaded)
  const found = methods
    ? `原生模块已注册${methods.length ? `, methods=${methods.length}` : ''}`
    : '原生模块未注册'
  return {
    platform: platform(),
    implSource: loaded ? `js_sdk(${platform()}-classic; ${found})` : null,
    native: { api: Boolean(loaded), found: loaded && Boolean(methods), methods: methods ?? [] },
    jsSdk: { loaded: true, isAvailable: Boolean(loaded?.isAvailable()) },
  }
}

/** The path for a recording, where the plugin has no storage of its own. */
export async function audioPath(name: string) {
  const folder = { directory: Directory.Data, path: 'HushboxSync' }
  const path = `${folder.path}/${cleanName(name)}`
  if (!onPhone) return path
  await Filesystem.mkdir(folder).catch(() => {}) // exists already
  return (await Filesystem.getUri({ ...folder, path })).uri.replace(/^file:\/\//, '')
}

const addressOf = (path: string) => (/^(file|blob):/i.test(path) ? path : `file://${path}`)

export async function readAudio(path: string) {
  const answer = await fetch(Capacitor.convertFileSrc(addressOf(path)))
  if (answer.status >= 400) throw new Error(`HTTP ${answer.status}`)
  const content = await answer.arrayBuffer()
  if (!content.byteLength) throw new Error('empty') // a full phone leaves an empty file
  return new File([content], path.split('/').pop()!, { type: 'audio/ogg' })
}

/** Returns whether there was a file to delete. */
export const deleteAppLocalFile = async (path: string) =>
  Boolean(path) && onPhone && Filesystem.deleteFile({ path: addressOf(path) }).then(() => true)
