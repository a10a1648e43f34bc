// Reconnects the user's card without a tap: the SDK by itself, or after a while the app. Neither binds a card.
import { ConnectionState } from '@/device/hushbox/constants'
import { serialOf, stateOf, type Hushbox } from '@/device/hushbox/sdk'
import { BIND_MAX_ATTEMPTS, needsUser, runBindWithRetry } from './bind'
import {
  boundCard,
  clearPersistedBinding,
  cardNoBindingMark,
  hbMarkUnbound,
  hbUpdateDeviceBindingCache,
} from './cards'
import { hbAcquireLinkGate, hbLinkGateInfo } from './linkGate'
import { hbConnectDialog } from './diagnostics'
import { wordsOf } from './errors'
import { identity } from './identity'
import {
  autoConnect,
  getHushboxSafe,
  offAutoReconnectObserver,
  pushHostEvent,
  setReadyLink,
  sharedLink,
} from './link'
import { logLine } from './logLines/autoConnect'
import { finishScan } from './scan'
import { getBindVerdict, hbEnsureBindVerdict, hbUnbindDeviceOnServer } from './serviceBinding'
import { initHushbox, sdkSession } from './startup'
import { startAudioSync } from './sync'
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

interface Obstacle {
  /** For the log. */
  title: string
  tag: string
  facts?: () => object
  isThere: (sn: string) => unknown
  /** What happens in place of the connection. */
  next?: (sn: string, reason: string) => unknown
}

/** What keeps a card from connecting by itself. The first one that is there counts. */
const obstacles: Obstacle[] = [
  {
    title: '跳过：插件不可用',
    tag: 'no-plugin',
    facts: () => ({ HushboxModule: '未编入当前基座' }),
    isThere: () => !getHushboxSafe(),
  },
  {
    title: '跳过：已连接',
    tag: 'already-connected',
    isThere: () => sharedLink.connectedId,
    next: startAudioSync,
  },
  {
    title: '跳过：连接闸被占',
    tag: 'gate-held',
    facts() {
      const running = hbLinkGateInfo()
      return { holder: running?.sn, kind: running?.kind, ageMs: running && Date.now() - running.since }
    },
    isThere: () => autoConnect.stopWaiting || hbLinkGateInfo(),
    next: () =>
      hbLinkGateInfo()?.kind === 'manual' && scheduleAutoConnect('gate-yield-retry', waitForUsersConnect),
  },
  { title: '跳过：无 BOUND 锁存', tag: 'no-bound', isThere: sn => !sn },
  {
    title: '校验服务端裁决',
    tag: 'verdict-fetch',
    isThere: () => !getBindVerdict(),
    next: async (_, reason) =>
      (await hbEnsureBindVerdict(reason))
        ? scheduleAutoConnect(`${reason}-verdict`, 0)
        : logLine.noVerdict(reason),
  },
  {
    title: '跳过：服务端已解绑',
    tag: 'verdict-unbound',
    isThere: () => getBindVerdict()!.status === 'unbound',
    next(sn) {
      const { source, at } = getBindVerdict()!
      logLine.unbound(sn, source, at)
      hbMarkUnbound(sn)
      hbUpdateDeviceBindingCache('unbound')
      void hbUnbindDeviceOnServer(sn)
    },
  },
  {
    title: '跳过：台账指向另一台设备',
    tag: 'verdict-sn-mismatch',
    isThere: sn => !['', sn].includes(getBindVerdict()!.sn),
    next(sn) {
      logLine.otherCard(sn, getBindVerdict()!.sn)
      clearPersistedBinding()
    },
  },
  {
    title: '跳过：卡内无绑定',
    tag: 'card-no-binding',
    isThere: sn => cardNoBindingMark.get() === sn,
    next: logLine.cardNoBindingMark,
  },
  {
    title: '跳过：密钥未就绪',
    tag: 'identity-not-ready',
    isThere: () => !identity.ready,
    next: logLine.noKeyPair,
  },
  {
    title: '跳过：会话未初始化',
    tag: 'not-started',
    isThere: () => !sdkSession.uid,
    next(_, reason) {
      logLine.notStarted(reason)
      return initHushbox()
    },
  },
  {
    title: '跳过：已达重试上限',
    tag: 'tries-exhausted',
    isThere: () => autoConnect.tries >= AUTO_CONNECT_MAX_TRIES,
    next: (_, reason) => logLine.exhausted(AUTO_CONNECT_MAX_TRIES, reason),
  },
]

function tryAutoConnect(reason: string) {
  const sn = boundCard.get() ?? ''
  const obstacle = obstacles.find(({ isThere }) => isThere(sn))
  if (obstacle) {
    const { title, tag, facts, next } = obstacle
    hbConnectDialog(title, { sn, reason, ...facts?.() }, tag)
    return next?.(sn, reason)
  }
  const attempt = ++autoConnect.tries
  logLine.begins(sn, attempt, AUTO_CONNECT_MAX_TRIES, reason)
  hbConnectDialog('发起自动连接', { sn, attempt, reason })
  pushHostEvent('ble.bindState', { sn, state: 'connecting' })
  return trySdkAutoReconnect(getHushboxSafe()!, sn, attempt)
}

function succeed(sn: string, attempt: number) {
  setReadyLink(sn)
  pushHostEvent('ble.bindState', { sn, state: 'ready', attempt })
  void startAudioSync()
}

/** Sends nothing, but gives the SDK time to reconnect by itself. Then the fallback connects. */
function trySdkAutoReconnect(sdk: Hushbox, sn: string, attempt: number) {
  const timer = oneTimer()
  const stop = sdk.on('connectionState', change => {
    if (stateOf(change) !== ConnectionState.READY || (serialOf(change) || sn) !== sn) return
    offAutoReconnectObserver()
    logLine.sdkReconnected(sn, attempt)
    hbConnectDialog('第1级命中：连接成功', { sn, attempt }, 'l1-hit')
    succeed(sn, attempt)
  })
  autoConnect.stopWaiting = () => (stop(), timer.clear())

  function giveUp() {
    offAutoReconnectObserver()
    void runAutoConnectFallback(sdk, sn, attempt)
  }
  logLine.waitsForSdk(AUTO_CONNECT_SDK_WAIT_MS)
  hbConnectDialog('第1级：等SDK自主重连', { sn, attempt }, `l1-wait-${attempt}`)
  timer.set(AUTO_CONNECT_SDK_WAIT_MS, () => {
    if (handshake.includes(sharedLink.connectionState)) {
      logLine.waitsForHandshake(sharedLink.connectionState)
      return timer.set(handshakeGrace, () => (logLine.handshakeFailed(), giveUp()))
    }
    logLine.sdkFailed(AUTO_CONNECT_SDK_WAIT_MS)
    hbConnectDialog('第1级超时→降级', { sn, attempt }, `l1-timeout-${attempt}`)
    giveUp()
  })
}

/** Connects by the app's own command, where the SDK hasn't reconnected by itself. */
async function runAutoConnectFallback(sdk: Hushbox, sn: string, attempt: number) {
  if (sharedLink.connectedId) {
    logLine.connectedMeanwhile()
    return startAudioSync()
  }
  const connect = hbAcquireLinkGate(sn, 'auto')
  if (!connect) {
    logLine.otherConnect(hbLinkGateInfo()?.sn)
    return hbConnectDialog('降级取消：闸被占', { sn }, 'fallback-gate-held')
  }
  finishScan('connected')
  pushHostEvent('ble.bindAttempt', { sn, attempt, max: BIND_MAX_ATTEMPTS, phase: 'connecting' })
  try {
    const { error, attempts } = await runBindWithRetry(sdk, connect)
    if (!error) {
      logLine.connected(sn, attempt, attempts)
      hbConnectDialog('主动编排连接成功', { sn, attempts }, 'fallback-ok')
      return succeed(sn, attempts)
    }
    logLine.failed(sn, attempt, AUTO_CONNECT_MAX_TRIES, error)
    hbConnectDialog('主动编排连接失败', { sn, error }, `fallback-fail-${attempt}`)
    if (error === 'gate_taken') {
      logLine.userConnects()
      return hbConnectDialog('编排被抢占（正常）', { sn }, 'fallback-preempted')
    }
    if (needsUser(error)) {
      logLine.leftToUser(sn, error)
      return hbConnectDialog('自动路径收口：不做重新装卡', { sn, error }, `auto-no-rebind-${error}`)
    }
    pushHostEvent('ble.bindState', { sn, state: 'failed', attempt, error, final: true })
    scheduleAutoConnectRetry(error)
  } catch (error) {
    logLine.threw(wordsOf(error))
    hbConnectDialog('降级编排异常', { sn, error: wordsOf(error) }, `fallback-exception-${attempt}`)
    scheduleAutoConnectRetry('exception')
  }
}

function scheduleAutoConnectRetry(error: string) {
  if (autoConnect.tries >= AUTO_CONNECT_MAX_TRIES) return logLine.givesUp(autoConnect.tries, error)
  const wait = AUTO_CONNECT_RETRY_MS * autoConnect.tries
  logLine.retries(wait, error)
  scheduleAutoConnect('retry', wait)
}
