// The calls of the assistant's page to the recorder.
import { RecordMode } from '@/device/hushbox/constants'
import type { Hushbox } from '@/device/hushbox/sdk'
import { log, warn } from '@/utils/logger'
import { runBindWithRetry } from './bind'
import { CallRefused, type Handlers } from './bridge'
import { hbEnqueue } from './commands'
import { hbAcquireLinkGate, hbReleaseLinkGate, hbLinkGateInfo } from './linkGate'
import { hbConnectDialog, hbDebugDialog } from './diagnostics'
import { codeOf, ignore, logAs, mapBleError, refuseWithCode, wordsOf } from './errors'
import { identity } from './identity'
import { endAutoConnect, getHushboxSafe, pushHostEvent, setReadyLink, sharedLink } from './link'
import { logLine } from './logLines/calls'
import { moveForPage } from './pageDownload'
import { hbClearAllUploadSuspended } from './recordings'
import { finishScan, startScan } from './scan'
import { linkLost } from './sdkEvents'
import { hbBindDeviceOnServer, rememberUsersCard } from './serviceBinding'
import { recorderAvailability } from './status'
import { isSyncing, startAudioSync, stopSyncRetryTimer, announceAgain } from './sync'
import { within } from './waiting'

/** Some cards never reply to a query. */
const queryLimit = 12_000

/**
 * Throws instead of returning nothing, so a handler can use the result unchecked and the page gets
 * `bluetooth_off` as its answer.
 */
function needSdk() {
  const sdk = getHushboxSafe()
  if (!sdk) throw new CallRefused('bluetooth_off')
  return sdk
}

function needConnectedSdk() {
  const sdk = needSdk()
  if (!sharedLink.connectedId) throw new CallRefused('not_connected')
  return sdk
}

/**
 * Checks the link before queueing, so without a card the page is refused at once instead of
 * waiting for its turn. That refusal is thrown, not returned as a rejected promise, so callers
 * should be async functions. A failure in the queue passes through `refuseWithCode`: a command
 * that outlasts the queue's 20 seconds, for example, reaches the page as `sdk_error` with the code
 * `queue_timeout`.
 */
function command<Answer>(heading: string, send: (sdk: Hushbox) => Promise<Answer>) {
  const sdk = needConnectedSdk()
  return hbEnqueue(() => send(sdk)).catch(refuseWithCode(heading))
}

/** Disconnects at once even during a transfer, which resumes after the next connect. */
const disconnect = (sdk: Hushbox) =>
  sharedLink.transfers ? within(queryLimit, sdk.disconnect(), ignore) : hbEnqueue(() => sdk.disconnect())

const record = (action: 'start' | 'pause' | 'resume' | 'stop') => async () => {
  if (!sharedLink.connectedId) logLine.recordWithoutLink()
  await command(`[ble.record] ${action}`, ({ recording }) =>
    action === 'start' ? recording.start({}) : recording[action](),
  )
}

/**
 * A legend for the dialog, not a lookup: all three entries are spread into its facts whichever
 * code came back. Being integer keys, they are listed before `code` and `error`.
 */
const unbindCodes = {
  1008: '解绑需连接态READY（先 disconnect 必中）',
  1009: '云端解绑失败',
  1011: '解绑操作冲突',
}

/** Returns how many attempts the connect has taken. */
async function connectAnew(sdk: Hushbox, sn: string) {
  // This comes before the scan is ended and the gate taken, so a refusal here leaves both as they
  // were.
  if (!identity.ready) {
    logLine.connectWithoutKeys()
    hbConnectDialog('拦截：密钥未就绪', { sn }, `ble-connect-nokey-${sn}`)
    throw new CallRefused('identity_not_ready')
  }
  finishScan('connected')
  // Read before the gate changes hands, to log whose attempt gives way. It can't be a manual one,
  // since `ble.connect` has just refused in that case, with no await in between.
  const overtaken = hbLinkGateInfo()
  const connect = hbAcquireLinkGate(sn, 'manual')!
  if (overtaken) logLine.preempted(overtaken.sn)
  pushHostEvent('ble.bindState', { sn, state: 'connecting' })
  hbConnectDialog('受理连接（H5发起）', { sn }, `ble-connect-accepted-${sn}`)
  // A queued command would otherwise have to wait behind the running transfer. If the disconnect
  // fails, the connect is tried anyway.
  if (sharedLink.transfers) await disconnect(sdk).catch(ignore)
  // An ordinary failure comes back as `error` together with the attempts made, and both reach the
  // page. Only an unexpected exception lands in the catch and becomes `bind_failed`.
  const { error, attempts } = await runBindWithRetry(sdk, connect).catch(cause => {
    warn(`[ble.connect] 编排异常 sn=${sn}：${wordsOf(cause)}`)
    hbConnectDialog('编排异常', { sn, error: wordsOf(cause) }, 'ble-connect-exception')
    throw new CallRefused('bind_failed')
  })
  const remark = error === 'gate_taken' ? '（编排被抢占，属正常）' : '（H5 会退避重试）'
  hbConnectDialog(
    `连接${error ? '失败' : '成功'}（H5发起）`,
    { sn, attempts, error: error && error + remark },
    `ble-connect-${error ? 'fail' : 'ok'}-${sn}`,
  )
  if (error) throw new CallRefused(error, { sn, attempts })
  return attempts
}

/**
 * The type demands a handler for each `ble.` method of `HostCalls`, so a call added there without
 * one here doesn't compile.
 */
export const recorderCalls: Handlers<'ble'> = {
  'ble.startScan': ({ timeout }) => startScan(needSdk(), Number(timeout) || 30),
  'ble.stopScan': () => finishScan('stopped'),

  async 'ble.connect'({ deviceId: sn }) {
    if (!sn) throw new CallRefused('缺少 deviceId')
    const sdk = needSdk()
    const running = hbLinkGateInfo()
    // Only another manual connect blocks this one, even if it is for the same card. An attempt of
    // any other kind is overtaken in `connectAnew`.
    if (running?.kind === 'manual') {
      const pendingSn = running.sn
      logLine.busy(pendingSn, Date.now() - running.since)
      hbConnectDialog('拦截：闸被占→busy', { sn, pendingSn }, `ble-connect-busy-${sn}`)
      throw new CallRefused('busy', { pendingSn })
    }
    // A card refuses a second connect.
    const attempts = sharedLink.connectedId === sn ? 0 : await connectAnew(sdk, sn)
    // Zero attempts means that this card was connected already. The page still gets its `ready`
    // event, and the steps below run as after a new connect.
    if (!attempts) {
      logLine.sameCard(sn)
      hbConnectDialog('拦截：已连接同一台', { sn }, `ble-connect-idem-${sn}`)
      pushHostEvent('ble.bindState', { sn, state: 'ready', attempt: 0 })
    }
    setReadyLink(sn)
    rememberUsersCard(sn, 'manual-bind')
    hbBindDeviceOnServer().catch(logAs('[ID] 服务端绑定失败：')) // the home page tries again
    void startAudioSync()
    return { sn, attempts }
  },

  async 'ble.disconnect'() {
    const sdk = needSdk()
    endAutoConnect()
    hbReleaseLinkGate()
    // If this is refused, `linkLost` doesn't run and the link still counts as connected. During a
    // transfer, a disconnect without an answer for 12 seconds counts as done.
    await disconnect(sdk).catch(refuseWithCode('[ble.disconnect]'))
    linkLost()
  },

  async 'ble.unbind'() {
    const sdk = needSdk()
    const sn = sharedLink.connectedId
    if (!sn) {
      logLine.unbindWithoutLink()
      hbDebugDialog('[UNBIND] 未连接，解绑未下发', {}, 'unbind-gate')
      throw new CallRefused('not_connected')
    }
    // Set before the command is queued, because the outcome may be reported while the command is
    // still awaited. The check after the await relies on this: once the mark is gone,
    // `connectedId` must be left alone.
    sharedLink.unbinding = { sn, at: Date.now() }
    hbReleaseLinkGate()
    await hbEnqueue(() => sdk.unbind()).catch(error => {
      sharedLink.unbinding = undefined
      hbDebugDialog('[UNBIND] 解绑失败', { code: codeOf(error), error: mapBleError(error), ...unbindCodes })
      refuseWithCode('[ble.unbind]')(error)
    })
    logLine.unbindAccepted(sn)
    hbDebugDialog('[UNBIND] 解绑命令已受理', { sn }, 'unbind-ok')
    // The card stays remembered until the SDK reports the outcome.
    if (!sharedLink.unbinding) return
    sharedLink.connectedId = ''
    stopSyncRetryTimer()
  },

  'ble.syncFiles'() {
    log('[HB-SYNC] manual sync requested by H5')
    hbDebugDialog('[SYNC] 收到手动同步指令', {
      sn: sharedLink.connectedId || '(空)',
      syncing: isSyncing(),
      note: '连接态为空 → 同步会被拦下（不会静默）',
    })
    hbClearAllUploadSuspended()
    announceAgain()
    setTimeout(startAudioSync) // after the reply
  },

  'ble.status': recorderAvailability,
  'ble.checkState'() {
    // Only a known `false` counts as off. While the state is still `null`, the page is told
    // `enabled: true` and the log says `known=false`.
    const { blePowerOn, blePowerReason = 'off' } = sharedLink
    const enabled = blePowerOn !== false
    log(
      `[ble.checkState] enabled=${enabled}${enabled ? '' : ` reason=${blePowerReason}`} (known=${blePowerOn !== null})`,
    )
    return enabled ? { enabled } : { enabled, reason: blePowerReason }
  },

  'ble.recordStart': record('start'),
  'ble.recordPause': record('pause'),
  'ble.recordResume': record('resume'),
  'ble.recordStop': record('stop'),

  'ble.filesList': async ({ mode = RecordMode.NOTE }) =>
    (await command('[ble.filesList]', sdk => sdk.files.list(mode))) ?? {},

  'ble.fileDownload': async params => moveForPage(needConnectedSdk(), params),

  async 'ble.deviceSettings'({ setting = '' }) {
    // This limit is shorter than the queue's 20 seconds and includes the wait for a turn. Reaching
    // it only ends the page's wait: the query stays in the queue and may still be sent afterwards.
    const answer = await within(
      queryLimit,
      command('[ble.deviceSettings]', sdk => sdk.deviceSettings.query(setting)),
      () => {
        logLine.queryUnanswered()
        throw new CallRefused('query_timeout')
      },
    )
    return answer ?? {}
  },
}
