// Reconnects the user's card by itself: first the SDK gets time to do so, then the app connects. It never binds.
import { BindingState, ConnectionState } from '@/device/hushbox/constants'
import { serialOf, stateOf, type Hushbox } from '@/device/hushbox/sdk'
import { BIND_MAX_ATTEMPTS, needsUser, runBindWithRetry } from './bind'
import { hbConnectDialog } from './diagnostics'
import { wordsOf } from './errors'
import { identity } from './identity'
import { getBindVerdict, hbEnsureBindVerdict, hbUnbindDeviceOnServer } from './ledger'
import {
  autoConnect,
  emptyLink,
  getHushboxSafe,
  hbAcquireLinkGate,
  hbLinkGateInfo,
  holdLink,
  offAutoReconnectObserver,
  pushHostEvent,
  sharedLink,
} from './link'
import {
  cardNoBindingMark,
  clearPersistedBinding,
  hbIsUnbound,
  hbMarkUnbound,
  hbUpdateDeviceBindingCache,
  latch,
} from './marks'
import { finishScan } from './scan'
import { initHushbox, sdkSession } from './startup'
import { startAudioSync } from './sync'
import { oneTimer } from './waiting'

const AUTO_CONNECT_MAX_TRIES = 3
const AUTO_CONNECT_RETRY_MS = 4000
const AUTO_CONNECT_DELAY_MS = 1200
const AUTO_CONNECT_SDK_WAIT_MS = 7500
const handshakeGrace = 3500
const afterUsersConnect = 3000

const handshake: unknown[] = [ConnectionState.CONNECTING, ConnectionState.DISCOVERING_SERVICES]

export const scheduleAutoConnect = (reason: string, wait = AUTO_CONNECT_DELAY_MS) =>
  autoConnect.next.set(wait, () => tryAutoConnect(reason))

function tryAutoConnect(reason: string): unknown {
  const [sdk, gate, verdict, { sn }] = [getHushboxSafe(), hbLinkGateInfo(), getBindVerdict(), latch]
  const skip = (why: string, tag: string) => hbConnectDialog(`跳过：${why}`, { sn, reason }, tag)

  if (!sdk) return skip('插件不可用', 'no-plugin')
  if (hbIsUnbound(sharedLink.connectedId)) emptyLink()
  if (hbIsUnbound(sn)) {
    clearPersistedBinding()
    return skip('设备已解绑（墓碑期）', 'unbound-tombstone')
  }
  if (sharedLink.connectedId) {
    void startAudioSync()
    return skip('已连接', 'already-connected')
  }
  if (autoConnect.isRunning || gate) {
    if (gate?.kind === 'manual') scheduleAutoConnect('gate-yield-retry', afterUsersConnect)
    return skip('连接闸被占', 'gate-held')
  }
  if (latch.state !== BindingState.BOUND || !sn) return skip('无 BOUND 锁存', 'no-bound')
  if (!verdict) {
    hbConnectDialog('校验服务端裁决', { sn, reason }, 'verdict-fetch')
    return hbEnsureBindVerdict(reason).then(fetched => fetched && scheduleAutoConnect(`${reason}-verdict`, 0))
  }
  if (verdict.status === 'unbound') {
    hbMarkUnbound(sn)
    hbUpdateDeviceBindingCache('unbound')
    void hbUnbindDeviceOnServer(sn)
    return skip('服务端已解绑', 'verdict-unbound')
  }
  if (verdict.sn && verdict.sn !== sn) {
    clearPersistedBinding()
    return skip('台账指向另一台设备', 'verdict-sn-mismatch')
  }
  if (cardNoBindingMark.get()?.sn === sn) return skip('卡内无绑定', 'card-no-binding')
  if (!identity.ready) return skip('密钥未就绪', 'identity-not-ready')
  if (!sdkSession.uid) return initHushbox()
  if (autoConnect.tries >= AUTO_CONNECT_MAX_TRIES) return skip('已达重试上限', 'tries-exhausted')

  autoConnect.isRunning = true
  const attempt = ++autoConnect.tries
  hbConnectDialog('发起自动连接', { sn, attempt, reason })
  pushHostEvent('ble.bindState', { sn, state: 'connecting' })
  return trySdkAutoReconnect(sdk, sn, attempt)
}

function succeed(sn: string, attempt: number) {
  holdLink(sn)
  pushHostEvent('ble.bindState', { sn, state: 'ready', attempt })
  void startAudioSync()
}

function trySdkAutoReconnect(sdk: Hushbox, sn: string, attempt: number) {
  const patience = oneTimer()
  const stop = sdk.on('connectionState', change => {
    if (stateOf(change) !== ConnectionState.READY || (serialOf(change) || sn) !== sn) return
    offAutoReconnectObserver()
    hbConnectDialog('第1级命中：连接成功', { sn, attempt }, 'l1-hit')
    succeed(sn, attempt)
  })
  autoConnect.stopWaiting = () => (stop(), patience.clear())

  function giveUp() {
    offAutoReconnectObserver()
    hbConnectDialog('第1级超时→降级', { sn, attempt }, `l1-timeout-${attempt}`)
    void runAutoConnectFallback(sdk, sn, attempt)
  }
  hbConnectDialog('第1级：等SDK自主重连', { sn, attempt }, `l1-wait-${attempt}`)
  patience.set(AUTO_CONNECT_SDK_WAIT_MS, () =>
    handshake.includes(sharedLink.connectionState) ? patience.set(handshakeGrace, giveUp) : giveUp(),
  )
}

/** From here on the gate keeps other attempts away. */
async function runAutoConnectFallback(sdk: Hushbox, sn: string, attempt: number) {
  if (sharedLink.connectedId) return startAudioSync()
  const gate = hbAcquireLinkGate(sn, 'auto')
  if (!gate) return hbConnectDialog('降级取消：闸被占', { sn }, 'fallback-gate-held')
  finishScan('connected')
  pushHostEvent('ble.bindAttempt', { sn, attempt, max: BIND_MAX_ATTEMPTS, phase: 'connecting' })
  try {
    const { error, attempts } = await runBindWithRetry(sdk, gate)
    if (!error) {
      hbConnectDialog('主动编排连接成功', { sn, attempts }, 'fallback-ok')
      return succeed(sn, attempts)
    }
    hbConnectDialog('主动编排连接失败', { sn, error }, `fallback-fail-${attempt}`)
    if (error === 'gate_taken') return hbConnectDialog('编排被抢占（正常）', { sn }, 'fallback-preempted')
    if (needsUser(error))
      return hbConnectDialog('自动路径收口：不做重新装卡', { sn, error }, `auto-no-rebind-${error}`)
    pushHostEvent('ble.bindState', { sn, state: 'failed', attempt, error, final: true })
  } catch (error) {
    hbConnectDialog('降级编排异常', { sn, error: wordsOf(error) }, `fallback-exception-${attempt}`)
  }
  if (autoConnect.tries < AUTO_CONNECT_MAX_TRIES)
    scheduleAutoConnect('retry', AUTO_CONNECT_RETRY_MS * autoConnect.tries)
}
