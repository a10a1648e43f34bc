// How the recorder follows the SDK's events.
import { invert } from 'es-toolkit'
import {
  BindingState,
  BluetoothState,
  ConnectionState,
  RecordingState,
  UnbindingState,
} from '@/device/hushbox/constants'
import {
  cardsOf,
  serialOf,
  stateOf,
  type Hushbox,
  type RecordingSnapshot,
  type SdkEvents,
} from '@/device/hushbox/sdk'
import { log, warn } from '@/utils/logger'
import { boundCard, hbIsUnbound, hbMarkUnbound, hbUpdateDeviceBindingCache, persistBoundSn } from './cards'
import { hbEnqueue } from './commands'
import { hbLinkGateInfo } from './linkGate'
import { hbIdentityDialog, hbUpLog } from './diagnostics'
import { ignore, logAs, mapBleError } from './errors'
import { deviceSignatures, identity } from './identity'
import { clearLink, isReady, pushHostEvent, setReadyLink, sharedLink } from './link'
import { logLine } from './logLines/sdk'
import { takeDiscovered } from './scan'
import { hbUnbindDeviceOnServer, rememberUsersCard, setBindVerdict } from './serviceBinding'
import { startAudioSync, startSyncRetryTimer, stopSyncRetryTimer } from './sync'
import { oneTimer } from './waiting'

/**
 * In milliseconds, counted from `sharedLink.unbinding.at`. An unbinding begun 119 seconds ago
 * still takes events, one begun 120 seconds ago doesn't.
 */
const unbindLimit = 120_000
const syncAfterRecording = 1500

/**
 * What must be remembered between snapshots. `isActive` tells the end of a recording from a
 * STOPPED that follows none, `reported` is what the page was last told, and `stopTimer` holds the
 * sync that is due after a recording.
 */
const recording = {
  isActive: false,
  reported: undefined as RecordingSnapshot | undefined,
  stopTimer: oneTimer(),
}

/**
 * Drops a repeat of the same state and file name. `mode` isn't compared, so a change of mode alone
 * isn't reported.
 */
function reportRecording({ state = RecordingState.UNKNOWN, mode, fileName = '' }: RecordingSnapshot) {
  if (state === recording.reported?.state && fileName === recording.reported.fileName) return
  pushHostEvent('ble.recordingState', (recording.reported = { state, mode, fileName }))
}

/** Repeats the last report for a page that has just opened. */
export const repeatRecordingState = () =>
  recording.reported && pushHostEvent('ble.recordingState', recording.reported)

/**
 * Typed as `unknown[]` so that `includes` also accepts an undefined state.
 */
const ongoing: unknown[] = [RecordingState.RECORDING, RecordingState.PAUSED]

/**
 * Serves both the SDK's snapshots and the refresh after a connect. For example, RECORDING, PAUSED,
 * STOPPED sets one sync for 1500 ms after the stop; a second STOPPED finds `isActive` false and
 * sets none.
 */
function followRecording(snapshot: RecordingSnapshot, heading: string) {
  const { state, mode, fileName = '' } = snapshot
  sharedLink.recordingName = ongoing.includes(state) ? fileName : ''
  log(`${heading} state=${state} mode=${mode} file=${fileName}`)
  // Must come before `isActive` is updated below, since STOPPED itself clears it.
  if (state === RecordingState.STOPPED && recording.isActive) {
    log(`[HB-SYNC] E2 录音结束（file=${fileName}）→ ${syncAfterRecording}ms 后触发同步`)
    recording.stopTimer.set(syncAfterRecording, startAudioSync)
  }
  // A pause leaves the flag alone, so a recording that is stopped while paused still leads to a
  // sync.
  if (state !== RecordingState.PAUSED) recording.isActive = state === RecordingState.RECORDING
  reportRecording(snapshot)
}

/**
 * Reads the serial number before wiping it, and tells the page only if a card was connected, so a
 * second call sends nothing. Forgetting `reported` lets the first state after a reconnect through,
 * even if it is the same as before.
 */
export function linkLost(connectionState: number | undefined = ConnectionState.DISCONNECTED) {
  const sn = sharedLink.connectedId
  Object.assign(sharedLink, { connectedId: '', connectionState, recordingName: '' })
  Object.assign(recording, { isActive: false, reported: undefined }).stopTimer.clear()
  stopSyncRetryTimer()
  if (sn) pushHostEvent('ble.disconnected', { sn })
}

/**
 * Ends go to `linkLost`, and other states are only noted until READY. READY with a serial number
 * makes the link ready, asks for the recording state and starts a sync.
 */
function followConnection(change: SdkEvents['connectionState'], sdk: Hushbox) {
  const state = stateOf(change)
  // An event may lack the serial number. Then the connected card comes first, next the card that a
  // running connect is for, and last the bound one.
  const sn = serialOf(change) || sharedLink.connectedId || hbLinkGateInfo()?.sn || boundCard.get()
  const isOver = state === ConnectionState.DISCONNECTED || state === ConnectionState.FAILED
  // Without this, a late end of card A would make `linkLost` wipe the link of card B.
  if (isOver && isReady() && sn !== sharedLink.connectedId) return // another card was connected meanwhile
  if (isOver) return linkLost(state)
  sharedLink.connectionState = state
  // The state has been noted, but a card that was unbound must not become the ready link again.
  if (hbIsUnbound(sn))
    return warn(`[Hushbox] connectionState 指向已解绑设备（墓碑期）→ 丢弃该 sn，state=${state}`)
  if (state !== ConnectionState.READY || !sn) return
  setReadyLink(sn)
  // A connect of the app reports its own outcome. Without one, the SDK has reconnected.
  if (!hbLinkGateInfo()) pushHostEvent('ble.bindState', { sn, state: 'ready', attempt: 0 })
  // Finds a recording that was already running before the connect. An answer without a state is
  // skipped, because `followRecording` would clear `isActive` for it.
  hbEnqueue(() => sdk.recording.refresh()).then(
    now => now?.state !== undefined && followRecording(now, '[HB-REC] 连接后主动刷新录音状态'),
    logAs('[HB-REC] 连接后刷新录音状态失败：'),
  )
  void startAudioSync()
}

function followBinding(change: SdkEvents['bindingState']) {
  const state = stateOf(change) ?? BindingState.IDLE
  const connect = hbLinkGateInfo()
  // Here a running connect goes before the connected card, unlike in `followConnection`: while A
  // is connected and B is being connected, an event without a serial number counts for B.
  const sn = serialOf(change) || connect?.sn || sharedLink.connectedId || boundCard.get() || ''
  log(`[Hushbox] bindingState: ${state} sn=${sn}`)
  if (state === BindingState.BOUND) {
    // Only a card that the user connects by hand may lose its unbound mark and be queued for
    // reporting to the service, which `rememberUsersCard` does. Other cards are just stored.
    if (connect?.kind === 'manual' && connect.sn === sn) rememberUsersCard(sn, 'bind-event')
    else persistBoundSn(sn)
    hbUpdateDeviceBindingCache('bound', sn)
  }
  // Turns the number back into its name, so the page gets `bound` for BOUND, and `unknown` for a
  // number without a name.
  const names: Record<number, string> = invert(BindingState)
  pushHostEvent('ble.bindState', { sn, state: names[state]?.toLowerCase() ?? 'unknown' })
}

/**
 * The keys are also the states that the page receives; the words are for the log.
 */
const unbindWords = { unbinding: '端侧解绑中…', completed: '端侧解绑成功', failed: '端侧解绑失败' }

function reportUnbinding(sn: string, state: keyof typeof unbindWords, reason = '') {
  log(`[Hushbox] ${unbindWords[state]}`)
  pushHostEvent('ble.unbindState', { sn, state, reason })
}

/**
 * Acts only on an unbinding that `sharedLink.unbinding` marks as under way. A failure keeps the
 * binding, completion forgets the card here and at the service, and other states are just passed
 * on.
 */
function followUnbinding(change: SdkEvents['unbindingState'], sdk: Hushbox) {
  const { unbinding } = sharedLink
  const state = stateOf(change)
  // A late or repeated COMPLETED would otherwise drop a card that may have been bound again since.
  if (!unbinding || Date.now() - unbinding.at >= unbindLimit) {
    sharedLink.unbinding = undefined
    return warn(`[Hushbox] unbindingState 无在途解绑（迟到/快照/超时残留），忽略 state=${state}`)
  }
  const sn = serialOf(change) || unbinding.sn
  log(`[Hushbox] unbindingState: ${state} sn=${sn}`)
  if (state === UnbindingState.FAILED) {
    // The app keeps the binding: the card still has its old key, and a new one would lock it.
    sharedLink.unbinding = undefined
    // The link becomes ready again only if the connection has lasted, whereas the retry timer
    // starts either way.
    if (sharedLink.connectionState === ConnectionState.READY) setReadyLink(sn)
    startSyncRetryTimer()
    // Takes the first field that is given; `??` also keeps a code of 0. With none, the reason
    // stays empty.
    const cause = change.code ?? change.error ?? change.message
    const reason = cause === undefined ? '' : mapBleError({ code: cause })
    logLine.unbindFailed(cause, reason)
    reportUnbinding(sn, 'failed', reason)
    return logLine.keepsBinding()
  }
  const isCompleted = state === UnbindingState.COMPLETED
  reportUnbinding(sn, isCompleted ? 'completed' : 'unbinding')
  if (!isCompleted) return
  sharedLink.unbinding = undefined
  // Must come before the service is told: `hbUnbindDeviceOnServer` takes a missing mark to mean
  // that the user has bound the card again.
  hbMarkUnbound(sn)
  setBindVerdict('unbound', '', 'unbind-completed')
  hbUpdateDeviceBindingCache('unbound')
  clearLink()
  deviceSignatures.delete(sn)
  logLine.unbound(sn)
  hbEnqueue(() => sdk.disconnect()).catch(ignore)
  void hbUnbindDeviceOnServer(sn)
  pushHostEvent('ble.identityState', { sn, state: 'unbound', userIdentifier: identity.user })
}

/**
 * The fields that `startScan` checks. The reason is set to undefined explicitly, because
 * `Object.assign` would keep the old one if the key were absent. A state without an entry changes
 * nothing.
 */
const power: Record<number, Partial<typeof sharedLink>> = {
  [BluetoothState.POWERED_ON]: { blePowerOn: true, blePowerReason: undefined },
  [BluetoothState.UNAUTHORIZED]: { blePowerOn: false, blePowerReason: 'unauthorized' },
  [BluetoothState.UNSUPPORTED]: { blePowerOn: false, blePowerReason: 'unsupported' },
  [BluetoothState.POWERED_OFF]: { blePowerOn: false, blePowerReason: 'off' },
}

/** Returns a function that unsubscribes. */
export function subscribeHushbox(sdk: Hushbox) {
  const stops = [
    sdk.on('discoveredDevices', batch => takeDiscovered(cardsOf(batch))),
    sdk.on('connectionState', change => followConnection(change, sdk)),
    sdk.on('bindingState', followBinding),
    sdk.on('unbindingState', change => followUnbinding(change, sdk)),
    sdk.on('identityFetchUserKeyPair', ({ requestId, userIdentifier }) => {
      // This event and the signature event below are only logged and shown; nothing goes back to
      // the SDK from here.
      log(`[identity][事件] fetchUserKeyPair ${requestId} uid=${userIdentifier}`)
      hbIdentityDialog('原生来取密钥对 ✅链路通', { requestId, userIdentifier }, 'idp-kp')
    }),
    sdk.on('identityFetchDeviceSignature', ({ requestId, serialNumber, userIdentifier }) => {
      log(`[identity][事件] fetchDeviceSignature ${requestId} sn=${serialNumber} uid=${userIdentifier}`)
      hbIdentityDialog('原生来取设备签名 ✅链路通', { requestId, serialNumber, userIdentifier }, 'idp-sig')
    }),
    sdk.on('identityCheck', ({ serialNumber: sn = '', verdict, userIdentifier = '' }) => {
      log(`[Hushbox] identityCheck sn=${sn} verdict=${verdict} user=${userIdentifier}`)
      pushHostEvent('ble.identityCheck', { sn, verdict, userIdentifier })
    }),
    sdk.on('identityState', ({ serialNumber: sn = '', userIdentifier = '', ...change }) => {
      log(`[Hushbox] identityState: ${stateOf(change)} sn=${sn}`)
      pushHostEvent('ble.identityState', { sn, state: stateOf(change), userIdentifier })
    }),
    sdk.on('connectionStage', ({ state, stage = state }) => {
      log(`[Hushbox] connectionStage: ${stage}`)
      // During a connect the link has no new serial number yet, so the one that the connect is for
      // goes first.
      pushHostEvent('ble.connectStage', { sn: hbLinkGateInfo()?.sn ?? sharedLink.connectedId, stage })
    }),
    sdk.on('bluetoothState', change => {
      log(`[Hushbox] bluetoothState: ${stateOf(change)} ${JSON.stringify(change)}`)
      Object.assign(sharedLink, power[stateOf(change) ?? BluetoothState.UNKNOWN])
    }),
    sdk.on('recordingSnapshot', snapshot => followRecording(snapshot, '[Hushbox] recordingSnapshot:')),
    sdk.on('transferProgress', ({ operationID, file = operationID, receivedBytes, totalBytes }) => {
      sharedLink.receivedAt = Date.now()
      // A total of 0 gives `-` instead of a division by zero; 512 of 2048 bytes gives 25.0%.
      log(
        `[Hushbox] transferProgress: ${file} ${totalBytes > 0 ? `${((receivedBytes / totalBytes) * 100).toFixed(1)}%` : '-'}`,
      )
    }),
    sdk.on('sdkLog', ({ line }) =>
      line && sharedLink.mirrorsSdkLog ? hbUpLog(`[SDK] ${line}`) : log(`[HB-SDK] ${line}`),
    ),
  ]
  // Subscribing again without calling this would handle each event twice.
  return () => stops.forEach(stop => stop())
}
