/*
 * Starts the SDK for the user whose key pair is ready, and brings the page up to date when it
 * already runs. `initHushbox` may be called repeatedly: it subscribes once, returns if keys are
 * missing, joins a start under way, or begins one through `start`. They share `sdkSession`, where
 * `inflight` is the running start and `seq` lets an overtaken start notice that it no longer
 * counts. A success is announced as `hushboxStarted`; a failure clears `uid`, so that the next
 * call tries again.
 */
import { getDiagnostics } from '@/device/hushbox/adapter'
import { ReconnectPolicy } from '@/device/hushbox/constants'
import type { Hushbox, SdkSettings } from '@/device/hushbox/sdk'
import { EventBus } from '@/runtime/emitter'
import { log, warn } from '@/utils/logger'
import { hbInitDialog } from './diagnostics'
import { codeOf, ignore, logAs, wordsOf } from './errors'
import { identity, identityProvider, readIdentityKeypair } from './identity'
import { getHushboxSafe, isReady, pushHostEvent, sharedLink } from './link'
import { logLine } from './logLines/sdk'
import { repeatRecordingState, subscribeHushbox } from './sdkEvents'
import { startAudioSync } from './sync'

/**
 * Adds the event to the emitter's types, so that its payload is checked; nothing happens at run
 * time.
 */
declare module '@/runtime/emitter' {
  interface AppEvents {
    /** The SDK runs, and no card is connected. The payload is the reason, for the log. */
    hushboxStarted: string
  }
}

/** The user for whom the SDK was started. Only the outcome of the latest start, `seq`, counts. */
export const sdkSession = { uid: '', seq: 0, initCount: 0, inflight: undefined as Promise<void> | undefined }

let unsubscribe: (() => void) | undefined

/** The next `initHushbox` starts the SDK anew. */
export function hbResetSessionGate() {
  // The higher `seq` makes a start still under way outdated, but doesn't stop its `init`.
  Object.assign(sdkSession, { uid: '', seq: sdkSession.seq + 1, inflight: undefined })
}

/**
 * Ends only the subscription; the next `initHushbox` makes a new one.
 */
export function stopListening() {
  unsubscribe?.()
  unsubscribe = undefined
}

/** Starts the SDK, once for each user, as soon as their key pair is there. */
export async function initHushbox(): Promise<void> {
  const sdk = getHushboxSafe()
  const { platform, implSource } = getDiagnostics()
  if (implSource && !unsubscribe) log(`[Hushbox] ${platform} classic 通道：${implSource}`)
  if (!sdk)
    return log(
      `[Hushbox] 本机无蓝牙能力（${platform} ${__APP_VERSION__}）：请使用编入 HushboxModule 的安装包`,
    )
  // Comes before the check for keys, so that events such as the Bluetooth state are followed while
  // the keys are still missing.
  unsubscribe ??= subscribeHushbox(sdk)
  if (!identity.ready) return logLine.waitsForKeys()
  const { uid, inflight } = sdkSession
  // Callers for the same user share one start. If A's start is running and B is now the user, B's
  // call waits and then runs anew, even after a failed `init`, which `start` turns into a value.
  if (inflight) {
    logLine.starting(uid, identity.user)
    return uid === identity.user ? inflight : inflight.then(initHushbox)
  }
  if (uid !== identity.user) return (sdkSession.inflight = start(sdk, identity.user))
  // From here on the SDK was already started for this user, so only the current state is announced
  // again.
  if (!isReady()) return EventBus.emit('hushboxStarted', 'init-shared-session')
  logLine.connectedAlready(sharedLink.connectedId)
  pushHostEvent('ble.bindState', { sn: sharedLink.connectedId, state: 'ready', attempt: 0 })
  repeatRecordingState()
  void startAudioSync()
}

/** Shows the settings, and only the lengths of the keys. */
function showInitCfgDialog(settings: SdkSettings) {
  const pair = readIdentityKeypair()
  const lengthOf = (key?: string) => (key ? `(len=${key.length})` : '(空)')
  // The spread comes first, so that the explained `reconnectPolicy` replaces the plain number.
  hbInitDialog('HB.init 下发参数', {
    ...settings,
    reconnectPolicy: `${settings.reconnectPolicy}（0=NONE 1=CONSERVATIVE 2=DEFAULT 3=AGGRESSIVE；0/未传=不会自动重连）`,
    identityProvider: '已挂载',
    '├ fetchUserKeyPair': 'OK(function)',
    '└ fetchDeviceSignature': 'OK(function)',
    '— 缓存密钥（storage）—': `uid=${pair?.userIdentifier || '(无)'} keyId=${pair?.keyId || '-'}`,
    publicKey: lengthOf(pair?.publicKey),
    privateKey: lengthOf(pair?.privateKey),
  })
}

async function start(sdk: Hushbox, userIdentifier: string) {
  const seq = ++sdkSession.seq
  const settings = {
    userIdentifier,
    enableLiveAudio: false,
    enableAutoReconnect: true,
    reconnectPolicy: ReconnectPolicy.DEFAULT,
  }
  // Set before the wait for `init`, so that a call made meanwhile can see whose start is running.
  Object.assign(sdkSession, { uid: userIdentifier, initCount: sdkSession.initCount + 1 })
  showInitCfgDialog(settings)
  logLine.starts(sdkSession.initCount, seq, userIdentifier)
  const failure = await sdk
    .init({ ...settings, identityProvider })
    .then(ignore, error => ({ code: codeOf(error), message: wordsOf(error) }))
  // Must precede the changes below: an overtaken start would otherwise clear the `inflight` or
  // `uid` of a newer one. If this is start 3 and `seq` is 4 by now, its outcome is just logged.
  if (seq !== sdkSession.seq)
    return failure
      ? logLine.lateFailure(seq, sdkSession.seq, failure.message)
      : logLine.lateSuccess(seq, sdkSession.seq)
  sdkSession.inflight = undefined
  if (failure) {
    sdkSession.uid = ''
    warn(`[Hushbox] init 失败：${failure.message}`)
    return hbInitDialog('HB.init 失败', {
      ...failure,
      userIdentifier,
      note: '-5 / 1015 = userIdentifier 为空',
    })
  }
  log(`[Hushbox] init ok, uid=${userIdentifier}（已挂 identityProvider）`)
  hbInitDialog('HB.init 成功', { userIdentifier, eventStream: sdk.isEventStreamReady?.().ready })
  sdk.openLog(true).then(() => log('[Hushbox] openLog ok'), logAs('[Hushbox] openLog 失败：'))
  // Sent after `inflight` is cleared, so a listener that calls `initHushbox` doesn't find this
  // start still running.
  EventBus.emit('hushboxStarted', 'init-ok')
}
