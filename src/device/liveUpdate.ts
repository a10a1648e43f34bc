import { LiveUpdate } from '@capawesome/capacitor-live-update'
import { onPhone, simulate } from './platform'
import { isSigned } from './signature'

interface AppPackage {
  version: string
  url: string
  signature: string
  /** The key that the package must be signed for, if any. On the phone the plugin has it from capacitor.config.ts. */
  publicKey: string
}

/** What went wrong: the server refused, the way to the phone was cut, or the package isn't what it should be. */
export type UpdateFailure = 'refused' | 'interrupted' | 'broken'

type Install = (
  update: AppPackage,
  onProgress: (percent: number) => void,
) => Promise<UpdateFailure | undefined>

const phoneInstall: Install = async ({ url, signature }, onProgress) => {
  const bundleId = crypto.randomUUID()
  const progress = await LiveUpdate.addListener('downloadBundleProgress', event =>
    onProgress(event.progress * 100),
  )
  try {
    await LiveUpdate.downloadBundle({ bundleId, url, signature })
    await LiveUpdate.setNextBundle({ bundleId })
    await LiveUpdate.reload()
  } catch (error) {
    const { message } = error as Error
    if (/could not be downloaded/.test(message)) return 'refused'
    return /signature|index\.html/i.test(message) ? 'broken' : 'interrupted'
  } finally {
    void progress.remove()
  }
}

/** Downloads and checks the package like a phone, and then only takes on its version. */
const browserInstall: Install = async ({ url, signature, publicKey, version }, onProgress) => {
  const parts: Uint8Array<ArrayBuffer>[] = []
  try {
    const answer = await fetch(url)
    if (!answer.ok) return 'refused'
    const size = Number(answer.headers.get('Content-Length'))
    let received = 0
    const reader = answer.body!.getReader()
    for (let part = await reader.read(); !part.done; part = await reader.read()) {
      parts.push(part.value)
      onProgress(((received += part.value.length) / size) * 100)
    }
  } catch {
    return 'interrupted'
  }
  const file = new Uint8Array(await new Blob(parts).arrayBuffer())
  if (publicKey && !(await isSigned(file, signature, publicKey))) return 'broken'
  simulate({ version })
  location.reload()
}

/** Downloads a package of the app, checks it, and restarts into it. It answers only when that fails. */
export const installUpdate = onPhone ? phoneInstall : browserInstall

/** Tells the phone that this version works. Without it the phone goes back to the one from the store. */
export function keepThisVersion() {
  if (onPhone) void LiveUpdate.ready()
}
