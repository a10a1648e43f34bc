import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { cleanName } from '@/device/localFiles'
import { isProduction, onPhone, platform } from '@/device/platform'
import { browserSdk } from './inBrowser'
import { nativeMethods, phoneSdk } from './onPhone'
import type { Hushbox } from './sdk'

let sdk: Hushbox | undefined

/** The one SDK of the app, on Android and iOS. A browser that plays one of them gets simulated cards. */
export function getHushbox() {
  if (platform() === 'web') return undefined
  return (sdk ??= onPhone || isProduction ? phoneSdk() : browserSdk())
}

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

/** Where a plugin without a storage of its own puts a recording. Whatever the name, it stays in the folder. */
export async function audioPath(name: string) {
  const folder = { directory: Directory.Data, path: 'HushboxSync' }
  const path = `${folder.path}/${cleanName(name)}`
  if (!onPhone) return path
  await Filesystem.mkdir(folder).catch(() => {}) // has been there since the last time
  return (await Filesystem.getUri({ ...folder, path })).uri.replace(/^file:\/\//, '')
}

const addressOf = (path: string) => (/^(file|blob):/i.test(path) ? path : `file://${path}`)

export async function readAudio(path: string) {
  const answer = await fetch(Capacitor.convertFileSrc(addressOf(path)))
  if (answer.status >= 400) throw new Error(`HTTP ${answer.status}`)
  const content = await answer.arrayBuffer()
  if (!content.byteLength) throw new Error('empty') // as a full phone leaves it
  return new File([content], path.split('/').pop()!, { type: 'audio/ogg' })
}

/** Answers whether there was something to delete. */
export const deleteAppLocalFile = async (path: string) =>
  Boolean(path) && onPhone && Filesystem.deleteFile({ path: addressOf(path) }).then(() => true)
