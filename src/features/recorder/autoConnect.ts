// Reconnects the user's card without a tap: first the SDK gets time for it, then the app does. Neither binds.
import { BindingState, ConnectionState } from '@/device/hushbox/constants'
import { serialOf, stateOf, type Hushbox } from '@/device/hushbox/sdk'
import { BIND_MAX_ATTEMPTS, needsUser, runBindWithRetry } from './bind'
import { hbConnectDialog } from './diagnostics'
import { wordsOf } from './errors'
import { identity } from './identity'
import { getBindVerdict, hbEnsureBindVerdict, hbUnbindDeviceOnServer } from './ledger'
import {
  autoConnect,
  clearLink,
  getHushboxSafe,
  hbAcquireLinkGate,
  hbLinkGateInfo,
  offAutoReconnectObserver,
  pushHostEvent,
  setReadyLink,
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
import { trail } from './trail/autoConnect'
import { oneTimer } from './waiting'

const AUTO_CONNECT_MAX_TRIES = 3
const AUTO_CONNECT_RETRY_MS = 4000
const AUTO_CONNECT_DELAY_MS = 1200
const AUTO_CONNECT_SDK_WAIT_MS = 7500
const handshakeGrace = 3500
const waitForUsersConnect = 3000

const handshake: unknown[] = [ConnectionState.CONNECTING, ConnectionState.DISCOVERING_SERVICES]

export const scheduleAutoConnect = (reason: string, wait = AUTO_CONNECT_DELAY_MS) =>
  autoConnect.next.set(wait, () => tryAutoConnect(reason))

function tryAutoConnect(reason: string): unknown {
  const sdk = getHushboxSafe()
  const gate = hbLinkGateInfo()
  const verdict = getBindVerdict()
  const { sn } = latch
  const skip = (why: string, tag: string, facts = {}) =>
    hbConnectDialog(`跳过：${why}`, { sn, reason, ...facts }, tag)

  if (!sdk) return skip('插件不可用', 'no-plugin', { HushboxModule: '未编入当前基座' })
  if (hbIsUnbound(sharedLink.connectedId)) clearLink()
  if (hbIsUnbound(sn)) {
    trail.tombstoned(sn, reason)
    clearPersistedBinding()
    return skip('设备已解绑（墓碑期）', 'unbound-tombstone')
  }
  if (sharedLink.connectedId) {
    void startAudioSync()
    return skip('已连接', 'already-connected')
  }
  if (autoConnect.stopWaiting || gate) {
    if (gate?.kind === 'manual') scheduleAutoConnect('gate-yield-retry', waitForUsersConnect)
    return skip('连接闸被占', 'gate-held', {
      holder: gate?.sn,
      kind: gate?.kind,
      ageMs: gate && Date.now() - gate.at,
    })
  }
  if (latch.state !== BindingState.BOUND || !sn) return skip('无 BOUND 锁存', 'no-bound')
  if (!verdict) {
    hbConnectDialog('校验服务端裁决', { sn, reason }, 'verdict-fetch')
    return hbEnsureBindVerdict(reason).then(fetched =>
      fetched ? scheduleAutoConnect(`${reason}-verdict`, 0) : trail.noVerdict(reason),
    )
  }
  if (verdict.status === 'unbound') {
    trail.unbound(sn, verdict.source, verdict.at)
    hbMarkUnbound(sn)
    hbUpdateDeviceBindingCache('unbound')
    void hbUnbindDeviceOnServer(sn)
    return skip('服务端已解绑', 'verdict-unbound')
  }
  if (verdict.sn && verdict.sn !== sn) {
    trail.otherCard(sn, verdict.sn)
    clearPersistedBinding()
    return skip('台账指向另一台设备', 'verdict-sn-mismatch')
  }
  if (cardNoBindingMark.get()?.sn === sn) {
    trail.emptyCard(sn)
    return skip('卡内无绑定', 'card-no-binding')
  }
  if (!identity.ready) {
    trail.noKeyPair(reason)
    return skip('密钥未就绪', 'identity-not-ready')
  }
  if (!sdkSession.uid) {
    trail.notStarted(reason)
    return initHushbox()
  }
  if (autoConnect.tries >= AUTO_CONNECT_MAX_TRIES) {
    trail.exhausted(AUTO_CONNECT_MAX_TRIES, reason)
    return skip('已达重试上限', 'tries-exhausted')
  }

  const attempt = ++autoConnect.tries
  trail.begins(sn, attempt, AUTO_CONNECT_MAX_TRIES, reason)
  hbConnectDialog('发起自动连接', { sn, attempt, reason })
  pushHostEvent('ble.bindState', { sn, state: 'connecting' })
  return trySdkAutoReconnect(sdk, sn, attempt)
}

function succeed(sn: string, attempt: number) {
  setReadyLink(sn)
  pushHostEvent('ble.bindState', { sn, state: 'ready', attempt })
  void startAudioSync()
}

function trySdkAutoReconnect(sdk: Hushbox, sn: string, attempt: number) {
  const timer = oneTimer()
  const stop = sdk.on('connectionState', change => {
    if (stateOf(change) !== ConnectionState.READY || (serialOf(change) || sn) !== sn) return
    offAutoReconnectObserver()
    trail.hit(sn, attempt)
    hbConnectDialog('第1级命中：连接成功', { sn, attempt }, 'l1-hit')
    succeed(sn, attempt)
  })
  autoConnect.stopWaiting = () => (stop(), timer.clear())

  function giveUp() {
    offAutoReconnectObserver()
    void runAutoConnectFallback(sdk, sn, attempt)
  }
  trail.waits(AUTO_CONNECT_SDK_WAIT_MS)
  hbConnectDialog('第1级：等SDK自主重连', { sn, attempt }, `l1-wait-${attempt}`)
  timer.set(AUTO_CONNECT_SDK_WAIT_MS, () => {
    if (handshake.includes(sharedLink.connectionState)) {
      trail.grace(sharedLink.connectionState)
      return timer.set(handshakeGrace, () => (trail.graceOver(), giveUp()))
    }
    trail.missed(AUTO_CONNECT_SDK_WAIT_MS)
    hbConnectDialog('第1级超时→降级', { sn, attempt }, `l1-timeout-${attempt}`)
    giveUp()
  })
}

/** Connects by the app's own commands. The gate keeps other attempts away. */
async function runAutoConnectFallback(sdk: Hushbox, sn: string, attempt: number) {
  if (sharedLink.connectedId) {
    trail.connectedMeanwhile()
    return startAudioSync()
  }
  const gate = hbAcquireLinkGate(sn, 'auto')
  if (!gate) {
    trail.gateHeld(hbLinkGateInfo()?.sn)
    return hbConnectDialog('降级取消：闸被占', { sn }, 'fallback-gate-held')
  }
  finishScan('connected')
  pushHostEvent('ble.bindAttempt', { sn, attempt, max: BIND_MAX_ATTEMPTS, phase: 'connecting' })
  try {
    const { error, attempts } = await runBindWithRetry(sdk, gate)
    if (!error) {
      trail.connected(sn, attempt, attempts)
      hbConnectDialog('主动编排连接成功', { sn, attempts }, 'fallback-ok')
      return succeed(sn, attempts)
    }
    trail.failed(sn, attempt, AUTO_CONNECT_MAX_TRIES, error)
    hbConnectDialog('主动编排连接失败', { sn, error }, `fallback-fail-${attempt}`)
    if (error === 'gate_taken') {
      trail.overtaken()
      return hbConnectDialog('编排被抢占（正常）', { sn }, 'fallback-preempted')
    }
    if (needsUser(error)) {
      trail.leftToUser(sn, error)
      return hbConnectDialog('自动路径收口：不做重新装卡', { sn, error }, `auto-no-rebind-${error}`)
    }
    pushHostEvent('ble.bindState', { sn, state: 'failed', attempt, error, final: true })
    scheduleAutoConnectRetry(error)
  } catch (error) {
    trail.threw(wordsOf(error))
    hbConnectDialog('降级编排异常', { sn, error: wordsOf(error) }, `fallback-exception-${attempt}`)
    scheduleAutoConnectRetry('exception')
  }
}

function scheduleAutoConnectRetry(error: string) {
  if (autoConnect.tries >= AUTO_CONNECT_MAX_TRIES) return trail.givesUp(autoConnect.tries, error)
  const wait = AUTO_CONNECT_RETRY_MS * autoConnect.tries
  trail.retries(wait, error)
  scheduleAutoConnect('retry', wait)
}
