import { shallowRef } from 'vue'
import { APP_STORE_URL, menuBundleId, UPDATE_KEY, UPDATE_URL } from '@/config'
import { appVersion, shellVersion } from '@/device/app'
import { http } from '@/device/http'
import { installUpdate, type UpdateFailure } from '@/device/liveUpdate'
import { platform } from '@/device/platform'
import { stored } from '@/device/storage'
import { openInSystem } from '@/device/webView'
import { t, type TextKey } from '@/locale'
import { modal, shownModals, toast } from '@/runtime/feedback'

export interface UpgradeData {
  version: string
  /** "COMPLETE" is installed from the phone's store, anything else by the app itself. */
  type: string
  downloadURL: string
  signature?: string
  forceUpdate?: boolean
  updateDesc?: string
}

/** The shortest time between two checks, in milliseconds. */
const checkPause = 60_000
const timeOut = 30_000
/** The update server's code for an answer with a newer version. */
const updateOffered = 10001
const osNames = { android: 'Android', ios: 'iOS', web: 'Web' }

const lastCheck = stored<number>('lastTimeOfCheck', { of: 'phone' })
const lastOffer = stored<UpgradeData>('lastTimeOfCheckUpgradeData', { of: 'phone' })

/** Asks the update server, and stores its offer, since only an offered version may be installed. */
async function askServer(): Promise<{ code?: number | null; data?: UpgradeData }> {
  try {
    const query = new URLSearchParams({
      version: await appVersion(),
      os: osNames[platform()],
      env: 'production',
      bundleId: menuBundleId,
      containerVersion: await shellVersion(),
    })
    const answer = await http(`${UPDATE_URL}pkg/check?${query}`, { method: 'GET', headers: {}, timeOut })
    if (answer.status !== 200) return {}
    const { code, data } = await answer.json()
    lastCheck.set(Date.now())
    if (data) lastOffer.set(data)
    return { code, data }
  } catch {
    return {}
  }
}

/** Asks the server in any case. Returns undefined without an answer. */
export const checkUpdateForSettings = async () => (await askServer()).data

/** The version that the last check has found. Only this one may be installed. */
export const offeredUpdate = () => lastOffer.get()

/** Offers a newer version, if there is one. Asks the server at most once a minute. */
export async function checkUpdate() {
  const last = Number(lastCheck.get())
  if (!last) lastCheck.set(Date.now())
  else if (Math.abs(Date.now() - last) < checkPause) return // also if the phone's clock was set back

  const { code, data } = await askServer()
  if (!data || (code ?? updateOffered) !== updateOffered) return
  const current = await appVersion()
  if (data.version !== current && !compareVersion(current, data.version)) await getUpdateDialog(data)
}

/** Whether the current version is newer. If all numbers are equal, the longer text is newer. */
export function compareVersion(current: string, offered: string) {
  if (!current || !offered) return false
  const numbers = (version: string) => version.split('.').map(part => parseInt(part, 10))
  const theirs = numbers(offered)
  const differences = numbers(current)
    .slice(0, theirs.length)
    .map((number, index) => number - theirs[index])
  return (differences.find(difference => difference !== 0) ?? current.length - offered.length) > 0
}

/** The progress of an update in percent. */
export const updateLoading = shallowRef<number>()

/** Asks the user, and installs the update. */
export async function getUpdateDialog(update: UpgradeData) {
  const title = t('common.upgradeShowModal')
  if (updateLoading.value !== undefined || shownModals.some(one => one.title === title)) return
  const isComplete = update.type === 'COMPLETE'
  const inAppStore = isComplete && platform() === 'ios'
  const question = {
    title,
    content: t(inAppStore ? 'common.upgradeContent' : 'common.upgradeTitle'),
    confirmText: t(inAppStore ? 'common.jump' : 'common.confirm'),
  }
  if (!(await modal(question, null))) return // without a page, so that the question stays when the user opens another one
  if (isComplete) openInSystem(inAppStore ? APP_STORE_URL : update.downloadURL)
  else await install(update)
}

const failures: Record<UpdateFailure, [text: TextKey, duration: number]> = {
  refused: ['common.upgradeFail', 5000],
  interrupted: ['common.upgradeFail', 2000],
  broken: ['common.upgradeError', 5000],
}

/**
 * Whether a package may be installed from these addresses. Its signature is checked with a key, and without one, the
 * connection must be encrypted.
 */
export const isSafe = (...addresses: string[]) =>
  Boolean(UPDATE_KEY) || addresses.every(address => address.startsWith('https://'))

async function install({ version, downloadURL: url, signature = '' }: UpgradeData) {
  updateLoading.value = 0
  const failure = isSafe(url, UPDATE_URL)
    ? await installUpdate(
        { version, url, signature, publicKey: UPDATE_KEY },
        percent => (updateLoading.value = percent),
      )
    : 'refused'
  updateLoading.value = undefined
  if (!failure) return // the app restarts
  const [text, duration] = failures[failure]
  toast(t(text), { duration })
}
