import { LiveUpdate } from '@capawesome/capacitor-live-update'
import { onPhone, simulate } from './platform'
import { isSigned } from './signature'

interface AppPackage {
  version: string
  url: string
  signature: string
  /** The key for the signature, if any. On a phone, the plugin has it from capacitor.config.ts. */
  publicKey: string
}

/** The server has refused, the connection broke, or the package is invalid. */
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

/** Downloads and checks the package as on a phone, but changes only the version. */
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

/** Downloads an app package, checks it, and restarts the app with it. Returns only after a failure. */
export const installUpdate = onPhone ? phoneInstall : browserInstall

/** Confirms that this version works. Otherwise the phone returns to the one from the store. */
export function keepThisVersion() {
  if (onPhone) void LiveUpdate.ready()
}
