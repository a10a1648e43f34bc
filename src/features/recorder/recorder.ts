// The voice recorder is a Bluetooth card that records visits. While there is a home page, the phone connects the user's card
// and moves its recordings to the sales assistant's service:
//
//     session, identity             sign in to the service, and fetch the keys by which the card knows its user
//     serviceBinding, cards         say which card is the user's, as the service and the phone know it
//     startup, sdkEvents            start the SDK and follow its events
//     autoConnect, scan, bind       connect the card
//     sync, move, download, upload  move its recordings
//     calls, pageDownload           do what the assistant's page asks for
import { stored } from '@/device/storage'
import { EventBus } from '@/runtime/emitter'
import { signOutPages } from '@/services/assistantSite'
import { log, warn } from '@/utils/logger'
import { scheduleAutoConnect } from './autoConnect'
import {
  clearPersistedBinding,
  hbIsUnbound,
  hbUpdateDeviceBindingCache,
  persistBoundSn,
  unboundTombstone,
  unreportedCard,
} from './cards'
import { hbEnqueue } from './commands'
import { hbReleaseLinkGate, hbLinkGateInfo } from './linkGate'
import { hushboxDeviceBinding } from './deviceBinding'
import { codeOf, ignore, logAs, wordsOf } from './errors'
import {
  fetchUserKeyPair,
  forgetIdentity,
  hbFetchUserKeyPairFromServer,
  identity,
  loadIdentityKeypair,
  storedKeyPair,
} from './identity'
import { autoConnect, endAutoConnect, getHushboxSafe, isReady, sharedLink } from './link'
import { logLine } from './logLines/home'
import { forgetRecordings } from './recordings'
import { finishScan } from './scan'
import { linkLost } from './sdkEvents'
import {
  clearBindVerdict,
  fetchDeviceBinding,
  hbBindDeviceOnServer,
  hbUnbindDeviceOnServer,
  setBindVerdict,
} from './serviceBinding'
import { currentUserId, endSession, exchangeSession, getSession, hbFetchSsoCode } from './session'
import { hbResetSessionGate, initHushbox, sdkSession, stopListening } from './startup'
import { startAudioSync, startSyncRetryTimer } from './sync'
import { oneTimer, timeSince } from './waiting'

const checkInterval = 30_000
const takeOverDelay = 1500

const lastUser = stored<string>('hushbox_last_user', { of: 'phone' })
/** Runs after the assistant's page has closed: then the home page takes over the card. */
const takeOver = oneTimer()
/** When the session and the keys were last asked for. */
let lastBootstrapAt = 0
/** Without a home page, nothing connects. */
let isHomeOpen = false

EventBus.on('hushboxStarted', reason => scheduleAutoConnect(reason))
EventBus.on('hushboxKeyPairApplied', ({ rotated }) => {
  if (rotated) hbResetSessionGate()
  if (!isHomeOpen) return
  void initHushbox()
  scheduleAutoConnect('identity-ready')
})
EventBus.on('hushboxLinkDied', linkDied)
EventBus.on('quitLogin', signOut)

function signOut() {
  endSession()
  cleanupHushbox()
  forgetIdentity()
  clearBindVerdict()
  hushboxDeviceBinding.value = undefined
}

/** Forgets the last user's keys, cards and recordings. */
function hbResetForUserSwitch() {
  logLine.switches(sharedLink.connectedId)
  signOut()
  clearPersistedBinding()
  forgetRecordings()
  for (const value of [unboundTombstone, unreportedCard, storedKeyPair]) value.remove()
  void signOutPages()
  warn('[HB-SES] 切号清理完成（会话/密钥/上传记录/WebView cookie 已清）')
  log('[HB-BOOT] 账号切换：Hushbox 运行态已复位（等 onShow 重跑 bootstrap）')
}

/** Called when the home page loads. */
export async function startRecorder() {
  if (lastUser.get() && lastUser.get() !== currentUserId()) hbResetForUserSwitch()
  lastUser.set(currentUserId())
  isHomeOpen = true
  await bootstrapHushboxIdentity()
}

/** Called when the home page closes. */
export function cleanupHushbox() {
  const sdk = sdkSession.uid ? getHushboxSafe() : undefined
  isHomeOpen = false
  takeOver.clear()
  finishScan('stopped')
  endAutoConnect()
  hbReleaseLinkGate()
  stopListening()
  sdk?.disconnect().catch(ignore)
  sdk?.close?.().catch(ignore)
  linkLost()
  hbResetSessionGate()
}

/** Makes the session and stores the key pair. Returns nothing where that fails. */
async function bootstrap(code: string) {
  try {
    await exchangeSession(code, true)
    const pair = await fetchUserKeyPair()
    logLine.signedIn(pair.userIdentifier, pair.keyId)
    return pair
  } catch (error) {
    return void logLine.notSignedIn(codeOf(error), wordsOf(error))
  }
}

/** Signs in to the service, shows the user's card, and connects it. */
async function bootstrapHushboxIdentity() {
  lastBootstrapAt = Date.now()
  try {
    const pair = await hbFetchSsoCode().then(bootstrap, logLine.noCode)
    if (!pair) return
    log(`[HB-BOOT] 启动初始化成功 uid=${pair.userIdentifier} keyId=${pair.keyId || '-'}`)
    const sn = await checkBinding('home-boot').catch(logAs('[HB-BOOT] 查询设备绑定状态失败（不阻塞启动）:'))
    if (sn) autoConnectBoundDevice(sn, 'home-boot')
  } catch (error) {
    warn(`[HB-BOOT] 启动初始化异常（不影响 App 使用）: ${wordsOf(error)}`)
  }
}

/** Shows the binding from the service. Returns the card's serial number, if it may connect. */
async function checkBinding(source: 'home-boot' | 'home-onshow') {
  const { status, sn } = await fetchDeviceBinding()
  setBindVerdict(status, sn, source)
  const isUnbound = status === 'bound' && hbIsUnbound(sn)
  if (isUnbound) {
    logLine.unbindsAgain[source](sn)
    void hbUnbindDeviceOnServer(sn)
  }
  hbUpdateDeviceBindingCache(status, sn, Date.now())
  logLine.binding[source](status, sn, isUnbound)
  return isHomeOpen && status === 'bound' && !isUnbound ? sn : ''
}

function autoConnectBoundDevice(sn: string, reason: string) {
  persistBoundSn(sn)
  loadIdentityKeypair()
  void (identity.ready ? initHushbox() : hbFetchUserKeyPairFromServer())
  scheduleAutoConnect(reason)
}

const isDue = (since = 0) => timeSince(since) >= checkInterval

/** Called each time the home page shows, also after a new sign-in. */
export function checkRecorder() {
  if (!isHomeOpen) return startRecorder()
  if (getSession() || !isDue(lastBootstrapAt)) return refreshDeviceBindingThrottled()
  logLine.noSession()
  return bootstrapHushboxIdentity()
}

/** Asks the service every 30 seconds at most which card is the user's, and connects it or checks its link. */
async function refreshDeviceBindingThrottled() {
  const { value: snapshot } = hushboxDeviceBinding
  if (!snapshot && !isDue(lastBootstrapAt)) return // the recorder is still starting
  if (!getSession() || !isDue(snapshot?.fetchedAt)) return hbBindDeviceOnServer().catch(ignore)
  const sn = await checkBinding('home-onshow').catch(ignore)
  if (!sn) return
  if (!sharedLink.connectedId) {
    autoConnect.tries = 0 // the user may be back near the card
    return autoConnectBoundDevice(sn, 'home-onshow-reconcile')
  }
  persistBoundSn(sn)
  await probeLink()
}

/** Checks the link, which can end without an event. A running transfer proves it, and would block the check. */
async function probeLink() {
  const sdk = getHushboxSafe()
  if (!sdk || sharedLink.transfers) return
  try {
    await hbEnqueue(() => sdk.recording.refresh())
    logLine.linkAlive()
    void startAudioSync()
  } catch {
    linkDied()
  }
}

function linkDied() {
  logLine.linkDead()
  linkLost()
  if (isHomeOpen) scheduleAutoConnect('foreground-verify-failed')
}

export function assistantPageOpened() {
  takeOver.clear()
  loadIdentityKeypair()
  void hbFetchUserKeyPairFromServer()
  void initHushbox()
}

export function assistantPageShown() {
  if (sharedLink.connectedId) return startSyncRetryTimer()
  autoConnect.tries = 0
  scheduleAutoConnect('page-onshow')
}

/** Ends the page's scan and connect. A ready link, a sync and an unbind go on. */
export function assistantPageClosed() {
  if (!isHomeOpen) return
  finishScan('stopped')
  if (hbLinkGateInfo()?.kind === 'manual') {
    hbReleaseLinkGate()
    if (!isReady()) getHushboxSafe()?.disconnect().catch(ignore)
  }
  autoConnect.tries = 0
  if (isReady()) logLine.leavesLink(sharedLink.connectedId)
  const sn = hushboxDeviceBinding.value?.serialNumber
  if (sn && !sharedLink.connectedId) persistBoundSn(sn)
  takeOver.set(takeOverDelay, () => {
    hbBindDeviceOnServer().catch(ignore)
    if (!isReady()) return scheduleAutoConnect('home-device-closed')
    logLine.takesLink(sharedLink.connectedId)
    return startAudioSync()
  })
}
