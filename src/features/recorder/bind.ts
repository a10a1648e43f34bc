// Connecting a card takes up to three attempts. Only a connect that the user has asked for may bind it.
import { delay } from 'es-toolkit'
import { BindingState, ConnectionState, ErrorCode } from '@/device/hushbox/constants'
import { serialOf, stateOf, type Card, type Hushbox } from '@/device/hushbox/sdk'
import type { HostEvents } from './bridge'
import { hbConnectDialog } from './diagnostics'
import { codeOf, ignore, logAs, mapBleError, unknownDevice } from './errors'
import {
  hbFetchUserKeyPairFromServer,
  identity,
  identityNeedsRefresh,
  readIdentityKeypair,
  signatureFor,
} from './identity'
import { hbEnqueue, hbReleaseLinkGate, isReady, pushHostEvent, type Gate } from './link'
import { cardNoBindingMark, latch } from './marks'
import { recentDevice, rescanForDevice } from './scan'
import { hbResetSessionGate, initHushbox } from './startup'
import { trail } from './trail/bind'
import { within } from './waiting'

export const BIND_MAX_ATTEMPTS = 3
const BIND_RETRY_DELAY_MS = 1500
const BIND_TOTAL_BUDGET_MS = 75_000
const hardGuard = BIND_TOTAL_BUDGET_MS + 15_000
const CONNECT_WAIT_MS = 20_000
const PREWARM_TOTAL_BUDGET_MS = 12_000

/** Errors after which the automatic connection stops silently, and the user has to connect. */
export const needsUser = (error: string) => ['auto_rebind_forbidden', 'device_not_bound'].includes(error)

/** The codes of the SDK's error events that end an attempt. */
const endingCodes: unknown[] = [
  ErrorCode.CONNECTION_BUSY,
  ErrorCode.IDENTITY_PROVIDER_UNAVAILABLE,
  ErrorCode.DEVICE_NOT_BOUND,
  ErrorCode.INVALID_CONFIGURATION,
  ErrorCode.STALE_DISCOVERY,
  ErrorCode.NOT_CONNECTED,
  ErrorCode.INVALID_DEVICE_RESPONSE,
  ErrorCode.OPERATION_BLOCKED,
  unknownDevice,
]

/** The error is "" when the card is connected. */
interface Outcome {
  error: string
  attempts: number
}

interface Connect extends Gate {
  sdk: Hushbox
  fastPathFailed: boolean
}

const hasLostGate = ({ hold }: Connect) => hold.signal.aborted

/** Sends a command, unless the gate is lost by the time of its turn. */
const send = (connect: Connect, command: () => Promise<unknown> | undefined) =>
  hbEnqueue(async () => (hasLostGate(connect) ? undefined : command()))

const isBound = (sn: string) => latch.state === BindingState.BOUND && (!latch.sn || latch.sn === sn)

const canReconnect = ({ sdk, sn, fastPathFailed }: Connect) =>
  isBound(sn) && !fastPathFailed && Boolean(sdk.reconnectLast)

const report = ({ sn }: Gate, fields: Omit<HostEvents['ble.bindState'], 'sn'>) =>
  pushHostEvent('ble.bindState', { sn, ...fields })

/** Connects the gate's card, and releases the gate. If another connect takes it, the error is "gate_taken". */
export async function runBindWithRetry(sdk: Hushbox, gate: Gate): Promise<Outcome> {
  try {
    return await within(hardGuard, attempts({ ...gate, sdk, fastPathFailed: false }), () => {
      trail.overdue(gate.sn, hardGuard)
      const error = 'orchestrator_timeout'
      report(gate, { state: 'failed', attempt: BIND_MAX_ATTEMPTS, error, final: true })
      return { error, attempts: BIND_MAX_ATTEMPTS }
    })
  } finally {
    hbReleaseLinkGate(gate)
  }
}

function withoutGate({ sn }: Gate, attempts: number): Outcome {
  trail.gateLost(sn)
  return { error: 'gate_taken', attempts }
}

async function attempts(connect: Connect): Promise<Outcome> {
  const startedAt = Date.now()
  let error = 'bind_timeout'
  for (let attempt = 1; ; attempt++) {
    if (hasLostGate(connect)) return withoutGate(connect, attempt - 1)
    const isLate = Date.now() - startedAt > BIND_TOTAL_BUDGET_MS
    if (!isLate) error = await oneAttempt(connect, attempt)
    if (hasLostGate(connect)) return withoutGate(connect, attempt)
    if (!error) return { error, attempts: attempt }
    const isForUser = connect.kind === 'auto' && needsUser(error)
    if (isForUser && error === 'device_not_bound') trail.emptyCard()
    else if (isForUser) trail.hopeless(error, BIND_MAX_ATTEMPTS - attempt)
    // The automatic connection may only reconnect, and does so once a round.
    const hasReconnected = connect.kind === 'auto' && connect.fastPathFailed
    if (isForUser || isLate || hasReconnected || attempt === BIND_MAX_ATTEMPTS) {
      trail.givesUp(connect.sn, attempt, error)
      if (!isForUser) report(connect, { state: 'failed', attempt, error, final: true })
      return { error, attempts: attempt }
    }
    await delay(BIND_RETRY_DELAY_MS)
  }
}

async function oneAttempt(connect: Connect, attempt: number) {
  const phase = (phase: string, error?: string) =>
    hasLostGate(connect) ||
    pushHostEvent('ble.bindAttempt', { sn: connect.sn, attempt, max: BIND_MAX_ATTEMPTS, phase, error })
  phase('prepare')
  const device = await prepareBindDevice(connect, attempt)
  if (!device) {
    phase('device_missing', 'device_expired')
    return 'device_expired'
  }
  phase('connecting')
  await within(
    PREWARM_TOTAL_BUDGET_MS,
    prewarmIdentityForConnect(connect).catch(logAs('[ble.connect] 预注入异常（不阻断连接）:')),
    () => {
      trail.prewarmOverdue(PREWARM_TOTAL_BUDGET_MS)
      hbConnectDialog('预注入超时（不阻断）', { sn: connect.sn }, 'prewarm-timeout')
    },
  )
  const error = hasLostGate(connect) ? 'gate_taken' : await bindOnce(connect, device, attempt)
  if (hasLostGate(connect)) return error
  if (!error) {
    trail.bound(connect.sn, attempt, BIND_MAX_ATTEMPTS)
    report(connect, { state: 'ready', attempt })
  } else {
    trail.failed(connect.sn, attempt, BIND_MAX_ATTEMPTS, error)
    report(connect, { state: 'failed', attempt, error, retrying: attempt < BIND_MAX_ATTEMPTS })
    await resetBindSession(connect, error)
  }
  return error
}

/** Finds what the SDK needs to connect: for a new binding a scanned card, for a reconnect its serial number. */
async function prepareBindDevice(connect: Connect, attempt: number): Promise<Card | undefined> {
  const { sdk, sn, kind } = connect
  if (kind === 'auto' || canReconnect(connect)) return { serialNumber: sn }
  return (
    (attempt === 1 && recentDevice(sn)) ||
    rescanForDevice(sdk, sn, attempt, command => send(connect, command))
  )
}

/** Hands the SDK the signature and the keys for which the card will ask. */
async function prewarmIdentityForConnect(connect: Connect) {
  const { sdk, sn } = connect
  if (identityNeedsRefresh.get()) {
    if (await hbFetchUserKeyPairFromServer()) trail.freshKeys(identity.user, identity.keyId)
    else trail.oldKeys()
    identityNeedsRefresh.remove()
  }
  if (!sdk.prewarmIdentity) return trail.cannotPrewarm()
  const signature = await signatureFor(sn)
  const pair = readIdentityKeypair()
  const keys = pair?.userIdentifier === identity.user && {
    publicKey: pair.publicKey,
    privateKey: pair.privateKey,
  }
  if (pair && !keys) trail.foreignKeys(identity.user, pair.userIdentifier)
  if (hasLostGate(connect)) return
  if (!signature && !keys) return trail.nothingToPrewarm()
  const material = {
    userIdentifier: identity.user,
    ...(signature && { serialNumber: sn, signature }),
    ...keys,
  }
  await sdk
    .prewarmIdentity(material)
    .then(
      () => trail.prewarmed(sn, Boolean(signature), Boolean(keys)),
      logAs('[ble.connect] 身份预注入失败（回落事件往返）：'),
    )
}

/** A card may report "busy" because it is already connected, which is no error. */
function errorOf(failure: unknown, sn: string) {
  if (codeOf(failure) !== ErrorCode.CONNECTION_BUSY) return mapBleError(failure)
  if (!isReady(sn)) return 'connection_busy_1005'
  trail.readyAlready(sn)
  return ''
}

/** Returns the error, or "" when the card is ready. */
async function bindOnce(connect: Connect, device: Card, attempt: number) {
  const { sdk, sn, kind, hold } = connect
  const isFast = canReconnect(connect)
  if (!isFast && kind === 'auto') {
    trail.mayNotBind(sn, isBound(sn), connect.fastPathFailed, Boolean(sdk.reconnectLast))
    hbConnectDialog('拦截：自动路径不得装卡', { sn }, `auto-rebind-forbidden-${attempt}`)
    return 'auto_rebind_forbidden'
  }
  if (isFast) {
    trail.reconnects()
    hbConnectDialog('命令：reconnectLast', { sn }, `cmd-reconnectlast-${attempt}`)
  } else if (connect.fastPathFailed) {
    trail.bindsAnew()
    hbConnectDialog('命令：connect(device)', { sn }, `cmd-connect-${attempt}`)
  }

  let stops: (() => void)[] = []
  const outcome = new Promise<string>(settle => {
    // After a queue timeout the events below may still tell the real error.
    const fail = (error: unknown) => codeOf(error) === 'queue_timeout' || settle(errorOf(error, sn))
    hold.signal.addEventListener('abort', () => settle('gate_taken'))
    stops = [
      sdk.on('connectionState', change => {
        if ((serialOf(change) || sn) !== sn) return
        if (stateOf(change) === ConnectionState.READY) settle('')
        if (stateOf(change) === ConnectionState.FAILED) settle('connect_failed')
      }),
      sdk.on('bindingState', change => {
        const state = stateOf(change)
        if (state === undefined || state === null || (serialOf(change) || sn) !== sn) return
        Object.assign(latch, { state, sn })
        if (state === BindingState.FAILED) settle('identity_failed')
      }),
      sdk.on(
        'error',
        event => endingCodes.includes(codeOf(event.error ?? event)) && fail(event.error ?? event),
      ),
    ]
    send(connect, () => (isFast ? sdk.reconnectLast!() : sdk.connect(device))).catch(fail)
  })
  const error = await within(CONNECT_WAIT_MS, outcome, () => 'connect_timeout')
  for (const stop of stops) stop()

  if (error && isFast) {
    connect.fastPathFailed = true
    trail.fastPathFailed(error)
  }
  if (error === 'device_not_bound') {
    if (kind === 'auto') cardNoBindingMark.set({ sn, at: Date.now() })
    else latch.state = BindingState.IDLE
  }
  trail.ended(sn, error)
  hbConnectDialog(
    `bindOnce：${error ? '失败' : '成功'}`,
    { sn, error },
    `bindonce-${attempt}-${error ? `fail-${error}` : 'ok'}`,
  )
  return error
}

async function resetBindSession(connect: Connect, error: string) {
  const { sdk } = connect
  await send(connect, () => sdk.stopScan()).catch(ignore)
  await send(connect, () => sdk.disconnect()).catch(ignore)
  if (!['connect_failed', 'identity_failed'].includes(error)) return
  trail.restarts(error)
  let isClosed = false
  await send(connect, () => ((isClosed = true), sdk.close?.())).catch(ignore)
  if (!isClosed) return
  hbResetSessionGate()
  await initHushbox()
}
