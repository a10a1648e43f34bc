// What the assistant's page may ask of the recorder.
import dayjs from 'dayjs'
import { ErrorCode, RecordMode } from '@/device/hushbox/constants'
import type { Hushbox } from '@/device/hushbox/sdk'
import { runBindWithRetry } from './bind'
import { CallRefused, type Handlers } from './bridge'
import { hbConnectDialog, hbDebugDialog, hbUpLog } from './diagnostics'
import { baseOf, deleteOnCard, download, hbCleanLocalAudio } from './download'
import { codeOf, failureOf, logAs, mapBleError, refuseWithCode, wordsOf } from './errors'
import { identity } from './identity'
import { noteUserBinding, hbBindDeviceOnServer } from './ledger'
import {
  emptyLink,
  endAutoConnect,
  getHushboxSafe,
  hbAcquireLinkGate,
  hbEnqueue,
  hbLinkGateInfo,
  hbReleaseLinkGate,
  holdLink,
  pushHostEvent,
  sharedLink,
} from './link'
import { hbClearAllUploadSuspended } from './recordings'
import { finishScan, startScan } from './scan'
import { linkLost } from './sdkEvents'
import { sameSignIn, signedOut } from './session'
import { recorderStatus } from './status'
import { startAudioSync, stopSyncRetryTimer } from './sync'
import { uploadRecordingViaApi } from './upload'
import { within } from './waiting'

/** Some cards never answer a query. */
const queryLimit = 12_000

function needSdk() {
  const sdk = getHushboxSafe()
  if (!sdk) throw new CallRefused('bluetooth_off')
  return sdk
}

function needCard() {
  const sdk = needSdk()
  if (!sharedLink.connectedId) throw new CallRefused('not_connected')
  return sdk
}

function command<Answer>(send: (sdk: Hushbox) => Promise<Answer>) {
  const sdk = needCard()
  return hbEnqueue(() => send(sdk)).catch(refuseWithCode)
}

const record = (action: 'start' | 'pause' | 'resume' | 'stop') => async () =>
  void (await command(({ recording }) => (action === 'start' ? recording.start({}) : recording[action]())))

/** Answers with the number of attempts. */
async function connectAnew(sdk: Hushbox, sn: string) {
  if (!identity.ready) {
    hbConnectDialog('拦截：密钥未就绪', { sn }, `ble-connect-nokey-${sn}`)
    throw new CallRefused('identity_not_ready')
  }
  finishScan('connected')
  const gate = hbAcquireLinkGate(sn, 'manual')!
  pushHostEvent('ble.bindState', { sn, state: 'connecting' })
  hbConnectDialog('受理连接（H5发起）', { sn }, `ble-connect-accepted-${sn}`)
  const { error, attempts } = await runBindWithRetry(sdk, gate).catch(cause => {
    hbConnectDialog('编排异常', { sn, error: wordsOf(cause) }, 'ble-connect-exception')
    throw new CallRefused('bind_failed')
  })
  hbConnectDialog(
    `连接${error ? '失败' : '成功'}（H5发起）`,
    { sn, attempts, error },
    `ble-connect-${error ? 'fail' : 'ok'}-${sn}`,
  )
  if (error) throw new CallRefused(error, { sn, attempts })
  return attempts
}

export const recorderCalls: Handlers<'ble'> = {
  'ble.startScan': ({ timeout }) => startScan(needSdk(), Number(timeout) || 30),
  'ble.stopScan': () => finishScan('stopped'),

  async 'ble.connect'({ deviceId: sn }) {
    if (!sn) throw new CallRefused('缺少 deviceId')
    const [sdk, gate] = [needSdk(), hbLinkGateInfo()]
    if (gate?.kind === 'manual') {
      hbConnectDialog('拦截：闸被占→busy', { sn, pendingSn: gate.sn }, `ble-connect-busy-${sn}`)
      throw new CallRefused('busy', { pendingSn: gate.sn })
    }
    // A card refuses a second connect.
    const attempts = sharedLink.connectedId === sn ? 0 : await connectAnew(sdk, sn)
    if (!attempts) {
      hbConnectDialog('拦截：已连接同一台', { sn }, `ble-connect-idem-${sn}`)
      pushHostEvent('ble.bindState', { sn, state: 'ready', attempt: 0 })
    }
    holdLink(sn)
    noteUserBinding(sn, 'manual-bind')
    hbBindDeviceOnServer().catch(logAs('[ID] 服务端绑定失败：')) // the home page repeats it
    void startAudioSync()
    return { sn, attempts }
  },

  async 'ble.disconnect'() {
    const sdk = needSdk()
    endAutoConnect()
    hbReleaseLinkGate()
    await hbEnqueue(() => sdk.disconnect()).catch(refuseWithCode)
    linkLost()
    emptyLink()
  },

  async 'ble.unbind'() {
    const [sdk, sn] = [needSdk(), sharedLink.connectedId]
    if (!sn) {
      hbDebugDialog('[UNBIND] 未连接，解绑未下发', {}, 'unbind-gate')
      throw new CallRefused('not_connected')
    }
    sharedLink.unbinding = { sn, at: Date.now() }
    hbReleaseLinkGate()
    await hbEnqueue(() => sdk.unbind()).catch(error => {
      sharedLink.unbinding = undefined
      hbDebugDialog('[UNBIND] 解绑失败', { code: codeOf(error), error: mapBleError(error) })
      refuseWithCode(error)
    })
    hbDebugDialog('[UNBIND] 解绑命令已受理', { sn }, 'unbind-ok')
    // All else stays until the card has said how it ended.
    if (!sharedLink.unbinding) return
    sharedLink.connectedId = ''
    stopSyncRetryTimer()
  },

  'ble.syncFiles'() {
    hbDebugDialog('[SYNC] 收到手动同步指令', { sn: sharedLink.connectedId || '(空)' })
    hbClearAllUploadSuspended()
    setTimeout(startAudioSync) // after the reply
  },

  'ble.status': recorderStatus,
  'ble.checkState': () =>
    sharedLink.blePowerOn === false
      ? { enabled: false, reason: sharedLink.blePowerReason ?? 'off' }
      : { enabled: true },

  'ble.recordStart': record('start'),
  'ble.recordPause': record('pause'),
  'ble.recordResume': record('resume'),
  'ble.recordStop': record('stop'),

  'ble.filesList': async ({ mode = RecordMode.NOTE }) => (await command(sdk => sdk.files.list(mode))) ?? {},

  async 'ble.fileDownload'({ name, dest, deleteSource: wish = true }) {
    const [sdk, isCurrent, deleteSource] = [needCard(), sameSignIn(), Boolean(wish)]
    if (!name) throw new CallRefused('missing_name', { code: ErrorCode.BRIDGE_NOT_CACHED })
    const recording = { sn: sharedLink.connectedId, name }
    const localName = dest?.split(/[\\/]/).pop() || `${baseOf(name)}-${dayjs().format('HHmmss-SSS')}.ogg`
    const copy = await download(sdk, recording, localName).catch(error => {
      const code = codeOf(error)
      hbUpLog(`下载失败 code=${code} msg=${wordsOf(error)}`)
      if (code === ErrorCode.BRIDGE_NOT_CACHED) throw new CallRefused('file_not_cached', { code })
      return refuseWithCode(error)
    })
    const downloaded = { name, ...copy, deleteSource }
    try {
      if (!isCurrent()) throw signedOut
      const { id, status, uuid } = await uploadRecordingViaApi(copy.path, recording)
      if (deleteSource) await deleteOnCard(sdk, recording)
      return {
        ...downloaded,
        uploaded: { id, status, uuid },
        localDeleted: await hbCleanLocalAudio(sdk, name, copy.path),
      }
    } catch (error) {
      const { code = 'upload_failed', statusCode = null, message = '' } = failureOf(error)
      hbUpLog(`②上传失败（APP 本地文件保留待查）: ${name} code=${code} status=${statusCode} msg=${message}`)
      return {
        ...downloaded,
        uploaded: null,
        uploadError: code,
        uploadStatus: statusCode,
        uploadMessage: message,
      }
    }
  },

  async 'ble.deviceSettings'({ setting = '' }) {
    const answer = await within(
      queryLimit,
      command(sdk => sdk.deviceSettings.query(setting)),
      () => {
        throw new CallRefused('query_timeout')
      },
    )
    return answer ?? {}
  },
}
