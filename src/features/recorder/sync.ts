// Moves every recording of the connected card to the service.
import { uniqBy } from 'es-toolkit'
import { ErrorCode } from '@/device/hushbox/constants'
import type { CardFile, Hushbox } from '@/device/hushbox/sdk'
import { toast } from '@/runtime/feedback'
import { log } from '@/utils/logger'
import type { HostEvents } from './bridge'
import { hbDebugDialog, showAgain } from './diagnostics'
import { deleteOnCard, download, hbCleanLocalAudio, listModes, localCopy } from './download'
import { codeOf, failureOf, wordsOf } from './errors'
import { getHushboxSafe, hbEnqueue, isReady, pushHostEvent, sharedLink } from './link'
import { hbSuspendUpload, isSuspended, isUploaded, type Recording } from './recordings'
import { isDefinitive, sameSignIn } from './session'
import { uploadRecordingViaApi } from './upload'
import { oneTimer } from './waiting'

const SYNC_RETRY_INTERVAL = 60_000

type Listed = CardFile & Recording
type Result = Required<
  Pick<HostEvents['ble.syncResult'], 'done' | 'total' | 'skipped' | 'files' | 'failedFiles'>
>

interface Run {
  sdk: Hushbox
  sn: string
  /** False once its user has signed out: then it does and says nothing more. */
  isCurrent: () => boolean
}

/** The claim ends with the run, and with nothing else. */
let running: Run | undefined
const retryTimer = oneTimer()

export const stopSyncRetryTimer = retryTimer.clear

export function startSyncRetryTimer() {
  retryTimer.clear()
  if (!sharedLink.connectedId || running) return
  retryTimer.set(SYNC_RETRY_INTERVAL, () => (isReady() ? startAudioSync() : startSyncRetryTimer()))
}

function syncSkip(reason: HostEvents['ble.syncSkipped']['reason']) {
  log(`[HB-SYNC] skip: ${reason}`)
  pushHostEvent('ble.syncSkipped', { reason })
}

/** One run, unless one is going on. The next follows a minute after its end. */
export async function startAudioSync() {
  const sdk = getHushboxSafe()
  if (running) return syncSkip('sync_busy')
  if (!isReady()) return syncSkip('not_connected')
  if (!sdk) return syncSkip('sdk_unavailable')
  running = { sdk, sn: sharedLink.connectedId, isCurrent: sameSignIn() }
  showAgain(['sync-start', 'sync-list', 'sync-dl', 'sync-ul', 'sync-done', 'sync-empty'])
  hbDebugDialog('[SYNC] 开始上传', { sn: running.sn }, 'sync-start')
  pushHostEvent('ble.syncProgress', { phase: 'connecting' })
  try {
    await runAudioSync(running)
  } catch (cause) {
    const error = failureOf(cause).message || codeOf(cause) || 'sync_failed'
    pushHostEvent('ble.syncResult', { ok: false, phase: 'error', error })
    hbDebugDialog('[SYNC] 异常终止', { error }, 'sync-exception')
    toast('上传失败', { duration: 3000 })
  } finally {
    running = undefined
    startSyncRetryTimer()
  }
}

async function list({ sdk, sn }: Run): Promise<Listed[] | undefined> {
  try {
    const files: CardFile[] = []
    await hbEnqueue(async () => {
      for (const mode of listModes) {
        const answer = await sdk.files.list(mode)
        files.push(...(Array.isArray(answer) ? answer : (answer?.files ?? [])))
      }
    })
    return uniqBy(files, file => file.name)
      .map(file => ({ ...file, sn }))
      .filter(file => file.name && !isSuspended(file))
  } catch (cause) {
    const { code, message } = failureOf(cause)
    const error = code === ErrorCode.NOT_CONNECTED ? 'session_aborted' : message || code || 'list_failed'
    log(`[HB-SYNC] LIST failed: ${error}`)
    return void pushHostEvent('ble.syncResult', { ok: false, phase: 'listing', error })
  }
}

async function runAudioSync(run: Run) {
  const listed = await list(run)
  if (!listed || !run.isCurrent()) return
  const total = listed.length
  pushHostEvent('ble.syncProgress', { phase: 'listing', count: total })
  const names = listed.slice(0, 10).map(({ name, size }) => `${name} (${size}B)`)
  hbDebugDialog(
    '[SYNC] ①设备清单（设备→App）',
    { total, files: `${names}${total > 10 ? `…等共 ${total} 个` : ''}` },
    'sync-list',
  )
  if (!total) {
    pushHostEvent('ble.syncResult', { ok: true, done: 0, total })
    return hbDebugDialog('[SYNC] 设备无录音文件', {}, 'sync-empty')
  }

  const fresh = listed.filter(file => !isUploaded(file))
  if (fresh.length) toast(`有 ${total} 个录音文件`)
  const result: Result = { done: 0, total, skipped: 0, files: [], failedFiles: [] }
  for (const file of listed) {
    pushHostEvent('ble.syncProgress', { phase: 'start', currentFile: file.name, done: result.done, total })
    if (isUploaded(file)) result.skipped++
    else {
      if (file === fresh[0]) toast(`共 ${fresh.length} 条录音正在上传`)
      if (sharedLink.connectedId !== run.sn) {
        log(`[HB-SYNC] disconnected mid-loop, abort remaining ${total - result.done} files`)
        break
      }
      await move(run, file, result)
      if (!run.isCurrent()) return
    }
    result.done++
  }

  const [uploaded, firstError] = [result.files.length, result.failedFiles.at(0)?.error]
  pushHostEvent('ble.syncResult', { ok: true, ...result, uploaded, firstError })
  hbDebugDialog(
    '[SYNC] ④同步结束',
    { total, uploaded, skipped: result.skipped, firstError, first: result.files.at(0)?.name },
    'sync-done',
  )
  if (total > result.skipped + uploaded) toast('上传失败', { duration: 3000 })
  else if (uploaded) toast('全部录音上传成功', { duration: 3000 })
}

/** One recording's way: to the phone, to the service, and only then off the card and the phone. */
async function move({ sdk, isCurrent }: Run, file: Listed, result: Result) {
  const { name } = file
  const report = (phase: string, error?: string | number) =>
    pushHostEvent('ble.syncProgress', {
      phase,
      currentFile: name,
      done: result.done,
      total: result.total,
      error,
    })

  report('downloading')
  const copy =
    (await localCopy(sdk, file, file.size)) ??
    (await download(sdk, file).catch(cause => {
      const error = codeOf(cause) ?? failureOf(cause).message ?? 'download_failed'
      report('downloading', error)
      hbDebugDialog('[SYNC] ②下载失败', { name, error }, 'sync-dl-fail')
    }))
  if (!copy || !isCurrent()) return
  if (!copy.path) return log(`[HB-SYNC] DOWNLOAD returned no path, skip: ${name}`)
  if (!copy.size) return log(`[HB-SYNC] DOWNLOAD size=0, skip upload: ${name}`)
  hbDebugDialog('[SYNC] ②下载落盘（设备→App）', { name, ...copy }, 'sync-dl')

  report('uploading')
  try {
    const { id: visitId, ...uploaded } = await uploadRecordingViaApi(copy.path, file)
    result.files.push({ name, visitId, ...uploaded })
    hbDebugDialog('[SYNC] ③上传云端（App→1030 visits/audio）', { name, visitId }, 'sync-ul')
  } catch (cause) {
    if (!isCurrent()) return
    const { code, statusCode = 0 } = failureOf(cause)
    const error = code || statusCode || 'upload_failed'
    report('uploading', error)
    hbDebugDialog(
      '[SYNC] ③上传失败（App→1030 visits/audio）',
      { name, message: wordsOf(cause).slice(0, 300) },
      'sync-ul-fail',
    )
    result.failedFiles.push({ name, error, statusCode })
    return hbSuspendUpload(file, error, isDefinitive(cause))
  }
  await deleteOnCard(sdk, file)
  await hbCleanLocalAudio(sdk, name, copy.path)
}
