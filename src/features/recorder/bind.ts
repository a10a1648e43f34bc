// Connecting a card takes up to three attempts. Only a connect that the user has asked for may bind it.
import { delay } from 'es-toolkit'
import { BindingState, ConnectionState, ErrorCode } from '@/device/hushbox/constants'
import { serialOf, stateOf, type Card, type Hushbox } from '@/device/hushbox/sdk'
import type { HostEvents } from './bridge'
import { boundCard, cardNoBindingMark } from './cards'
import { hbEnqueue } from './commands'
import { hbReleaseLinkGate, type Connect } from './linkGate'
import { hbConnectDialog } from './diagnostics'
import { codeOf, ignore, logAs, mapBleError, unknownDevice } from './errors'
import {
  hbFetchUserKeyPairFromServer,
  identity,
  identityNeedsRefresh,
  readIdentityKeypair,
  signatureFor,
} from './identity'
import { isReady, pushHostEvent } from './link'
import { logLine } from './logLines/bind'
import { recentDevice, rescanForDevice } from './scan'
import { hbResetSessionGate, initHushbox } from './startup'
import { within } from './waiting'

export const BIND_MAX_ATTEMPTS = 3
const BIND_RETRY_DELAY_MS = 1500
const BIND_TOTAL_BUDGET_MS = 75_000
const hardGuard = BIND_TOTAL_BUDGET_MS + 15_000
const CONNECT_WAIT_MS = 20_000
const PREWARM_TOTAL_BUDGET_MS = 12_000

/** Returns whether only the user can connect the card after this error. */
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

interface BindingConnect extends Connect {
  sdk: Hushbox
  /** The SDK couldn't reconnect the card, which then has to be bound anew. */
  reconnectFailed: boolean
}

const hasEnded = ({ end }: Connect) => end.signal.aborted

/** Sends a command, unless the connect has ended by the time of its turn. */
const send = (connect: Connect, command: () => Promise<unknown> | undefined) =>
  hbEnqueue(async () => (hasEnded(connect) ? undefined : command()))

/** Tells the page how the connect goes, until it has ended. */
const report = <Type extends 'ble.bindState' | 'ble.bindAttempt'>(
  connect: Connect,
  type: Type,
  fields: Omit<HostEvents[Type], 'sn'>,
) => hasEnded(connect) || pushHostEvent(type, { sn: connect.sn, ...fields } as HostEvents[Type])

const canReconnect = ({ sdk, sn, reconnectFailed }: BindingConnect) =>
  boundCard.get() === sn && !reconnectFailed && Boolean(sdk.reconnectLast)

/** Connects the card in up to three attempts. If another connect takes its place meanwhile, the error is "gate_taken". */
export async function runBindWithRetry(sdk: Hushbox, connect: Connect): Promise<Outcome> {
  try {
    return await within(hardGuard, attempts({ ...connect, sdk, reconnectFailed: false }), () => {
      logLine.overdue(connect.sn, hardGuard)
      const error = 'orchestrator_timeout'
      report(connect, 'ble.bindState', { state: 'failed', attempt: BIND_MAX_ATTEMPTS, error, final: true })
      return { error, attempts: BIND_MAX_ATTEMPTS }
    })
  } finally {
    hbReleaseLinkGate(connect)
  }
}

async function attempts(connect: BindingConnect): Promise<Outcome> {
  const startedAt = Date.now()
  let attempt = 1
  let error = 'bind_timeout'
  for (; !hasEnded(connect); attempt++) {
    const isLate = Date.now() - startedAt > BIND_TOTAL_BUDGET_MS
    if (!isLate) error = await oneAttempt(connect, attempt)
    if (hasEnded(connect)) continue
    if (!error) return { error, attempts: attempt }
    const isForUser = connect.kind === 'auto' && needsUser(error)
    if (isForUser && error === 'device_not_bound') logLine.cardNoBindingMark()
    else if (isForUser) logLine.hopeless(error, BIND_MAX_ATTEMPTS - attempt)
    // The automatic connection may only reconnect, and does so once a round.
    const hasReconnected = connect.kind === 'auto' && connect.reconnectFailed
    if (isForUser || isLate || hasReconnected || attempt === BIND_MAX_ATTEMPTS) {
      logLine.givesUp(connect.sn, attempt, error)
      if (!isForUser) report(connect, 'ble.bindState', { state: 'failed', attempt, error, final: true })
      return { error, attempts: attempt }
    }
    await delay(BIND_RETRY_DELAY_MS)
  }
  logLine.connectEnded(connect.sn)
  return { error: 'gate_taken', attempts: attempt - 1 }
}

/** Returns the error, or "" when the card is ready. */
async function oneAttempt(connect: BindingConnect, attempt: number) {
  const phase = (phase: string, error?: string) =>
    report(connect, 'ble.bindAttempt', { attempt, max: BIND_MAX_ATTEMPTS, phase, error })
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
      logLine.prewarmOverdue(PREWARM_TOTAL_BUDGET_MS)
      hbConnectDialog('预注入超时（不阻断）', { sn: connect.sn }, 'prewarm-timeout')
    },
  )
  const error = await bindOnce(connect, device, attempt)
  if (hasEnded(connect)) return error
  if (!error) {
    logLine.bound(connect.sn, attempt, BIND_MAX_ATTEMPTS)
    report(connect, 'ble.bindState', { state: 'ready', attempt })
  } else {
    const retrying = attempt < BIND_MAX_ATTEMPTS
    logLine.failed(connect.sn, attempt, BIND_MAX_ATTEMPTS, error)
    report(connect, 'ble.bindState', { state: 'failed', attempt, error, retrying })
    await resetBindSession(connect, error)
  }
  return error
}

/** Finds what the SDK needs to connect: for a new binding a scanned card, for a reconnect its serial number. */
async function prepareBindDevice(connect: BindingConnect, attempt: number): Promise<Card | undefined> {
  const { sdk, sn, kind } = connect
  if (kind === 'auto' || canReconnect(connect)) return { serialNumber: sn }
  return (
    (attempt === 1 && recentDevice(sn)) ||
    rescanForDevice(sdk, sn, attempt, command => send(connect, command))
  )
}

/** Hands the SDK the signature and the keys for which the card will ask. */
async function prewarmIdentityForConnect(connect: BindingConnect) {
  const { sdk, sn } = connect
  if (identityNeedsRefresh.get()) {
    if (await hbFetchUserKeyPairFromServer()) logLine.freshKeys(identity.user, identity.keyId)
    else logLine.oldKeys()
    identityNeedsRefresh.remove()
  }
  if (!sdk.prewarmIdentity) return logLine.cannotPrewarm()
  const signature = await signatureFor(sn)
  const pair = readIdentityKeypair()
  const keys = pair?.userIdentifier === identity.user && {
    publicKey: pair.publicKey,
    privateKey: pair.privateKey,
  }
  if (pair && !keys) logLine.foreignKeys(identity.user, pair.userIdentifier)
  if (hasEnded(connect)) return
  if (!signature && !keys) return logLine.nothingToPrewarm()
  const material = {
    userIdentifier: identity.user,
    ...(signature && { serialNumber: sn, signature }),
    ...keys,
  }
  await sdk
    .prewarmIdentity(material)
    .then(
      () => logLine.prewarmed(sn, Boolean(signature), Boolean(keys)),
      logAs('[ble.connect] 身份预注入失败（回落事件往返）：'),
    )
}

/** A card may report "busy" because it is already connected, which is no error. */
function errorOf(failure: unknown, sn: string) {
  if (codeOf(failure) !== ErrorCode.CONNECTION_BUSY) return mapBleError(failure)
  if (!isReady(sn)) return 'connection_busy_1005'
  logLine.readyAlready(sn)
  return ''
}

/** Sends the command that reconnects the card or binds it, and waits for the outcome: an error, or "" when it is ready. */
async function bindOnce(connect: BindingConnect, device: Card, attempt: number) {
  if (hasEnded(connect)) return 'gate_taken'
  const { sdk, sn, kind, end } = connect
  const isBound = boundCard.get() === sn
  const reconnects = canReconnect(connect)
  if (!reconnects && kind === 'auto') {
    logLine.mayNotBind(sn, isBound, connect.reconnectFailed, Boolean(sdk.reconnectLast))
    hbConnectDialog('拦截：自动路径不得装卡', { sn }, `auto-rebind-forbidden-${attempt}`)
    return 'auto_rebind_forbidden'
  }
  if (reconnects) {
    logLine.reconnects()
    hbConnectDialog('命令：reconnectLast', { sn }, `cmd-reconnectlast-${attempt}`)
  } else if (connect.reconnectFailed) {
    logLine.bindsAnew()
    hbConnectDialog('命令：connect(device)', { sn }, `cmd-connect-${attempt}`)
  }

  let stops: (() => void)[] = []
  const outcome = new Promise<string>(settle => {
    // After a queue timeout the events below may still tell the real error.
    const fail = (error: unknown) => codeOf(error) === 'queue_timeout' || settle(errorOf(error, sn))
    end.signal.addEventListener('abort', () => settle('gate_taken'))
    stops = [
      sdk.on('connectionState', change => {
        if ((serialOf(change) || sn) !== sn) return
        if (stateOf(change) === ConnectionState.READY) settle('')
        if (stateOf(change) === ConnectionState.FAILED) settle('connect_failed')
      }),
      sdk.on('bindingState', change => {
        if (stateOf(change) === BindingState.FAILED && (serialOf(change) || sn) === sn)
          settle('identity_failed')
      }),
      sdk.on(
        'error',
        event => endingCodes.includes(codeOf(event.error ?? event)) && fail(event.error ?? event),
      ),
    ]
    send(connect, () => (reconnects ? sdk.reconnectLast!() : sdk.connect(device))).catch(fail)
  })
  const error = await within(CONNECT_WAIT_MS, outcome, () => 'connect_timeout')
  for (const stop of stops) stop()

  if (error && reconnects) {
    connect.reconnectFailed = true
    logLine.reconnectFailed(error)
  }
  if (error === 'device_not_bound') {
    if (kind === 'auto') cardNoBindingMark.set(sn)
    else boundCard.remove()
  }
  logLine.attemptEnded(sn, error)
  hbConnectDialog(
    `bindOnce：${error ? '失败' : '成功'}`,
    { sn, error },
    `bindonce-${attempt}-${error ? `fail-${error}` : 'ok'}`,
  )
  return error
}

/** Makes the SDK ready for the next attempt. */
async function resetBindSession(connect: BindingConnect, error: string) {
  const { sdk } = connect
  await send(connect, () => sdk.stopScan()).catch(ignore)
  await send(connect, () => sdk.disconnect()).catch(ignore)
  if (!['connect_failed', 'identity_failed'].includes(error)) return
  logLine.restarts(error)
  let isClosed = false
  await send(connect, () => ((isClosed = true), sdk.close?.())).catch(ignore)
  if (!isClosed) return
  hbResetSessionGate()
  await initHushbox()
}
