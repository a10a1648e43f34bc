import { ReconnectPolicy } from '@/device/hushbox/constants'
import type { Hushbox } from '@/device/hushbox/sdk'
import { EventBus } from '@/runtime/emitter'
import { log } from '@/utils/logger'
import { hbInitDialog } from './diagnostics'
import { codeOf, ignore, logAs, wordsOf } from './errors'
import { identity, identityProvider } from './identity'
import { getHushboxSafe, isReady, pushHostEvent, sharedLink } from './link'
import { restoreLastBinding } from './marks'
import { repeatRecordingState, subscribeHushbox } from './sdkEvents'
import { startAudioSync } from './sync'

declare module '@/runtime/emitter' {
  interface AppEvents {
    /** The SDK runs, and no card is connected. The payload is the reason, for the log. */
    hushboxStarted: string
  }
}

/** For whom the SDK has been started. Only the answer to the latest start counts. */
export const sdkSession = { uid: '', seq: 0, initCount: 0, inflight: undefined as Promise<void> | undefined }

let unsubscribe: (() => void) | undefined

/** The next `initHushbox` starts the SDK anew. */
export function hbResetSessionGate() {
  Object.assign(sdkSession, { uid: '', seq: sdkSession.seq + 1, inflight: undefined })
}

export function stopListening() {
  unsubscribe?.()
  unsubscribe = undefined
}

/** Starts the SDK, once for each user, as soon as their key pair is there. */
export async function initHushbox(): Promise<void> {
  const sdk = getHushboxSafe()
  if (!sdk) return log('[Hushbox] 本机无蓝牙能力：请使用编入 HushboxModule 的安装包')
  restoreLastBinding()
  unsubscribe ??= subscribeHushbox(sdk)
  if (!identity.ready) return log('[Hushbox] 身份密钥未就绪，暂不 init')
  const { uid, inflight } = sdkSession
  if (inflight) return uid === identity.user ? inflight : inflight.then(initHushbox)
  if (uid !== identity.user) return (sdkSession.inflight = start(sdk, identity.user))
  if (!isReady()) return EventBus.emit('hushboxStarted', 'init-shared-session')
  pushHostEvent('ble.bindState', { sn: sharedLink.connectedId, state: 'ready', attempt: 0 })
  repeatRecordingState()
  void startAudioSync()
}

async function start(sdk: Hushbox, userIdentifier: string) {
  const seq = ++sdkSession.seq
  const settings = {
    userIdentifier,
    enableLiveAudio: false,
    enableAutoReconnect: true,
    reconnectPolicy: ReconnectPolicy.DEFAULT,
  }
  Object.assign(sdkSession, { uid: userIdentifier, initCount: sdkSession.initCount + 1 })
  hbInitDialog('HB.init 下发参数', { ...settings, identityProvider: '已挂载', keyId: identity.keyId || '-' })
  const failure = await sdk
    .init({ ...settings, identityProvider })
    .then(ignore, error => ({ code: codeOf(error), message: wordsOf(error) }))
  if (seq !== sdkSession.seq) return
  sdkSession.inflight = undefined
  if (failure) {
    sdkSession.uid = ''
    return hbInitDialog('HB.init 失败', { ...failure, userIdentifier })
  }
  hbInitDialog('HB.init 成功', { userIdentifier, eventStream: sdk.isEventStreamReady?.().ready })
  sdk.openLog(true).catch(logAs('[Hushbox] openLog 失败：'))
  EventBus.emit('hushboxStarted', 'init-ok')
}
