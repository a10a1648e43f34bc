// Moves every recording of the connected card to the service.
import { partition, uniqBy } from 'es-toolkit'
import { ErrorCode } from '@/device/hushbox/constants'
import type { CardFile } from '@/device/hushbox/sdk'
import { EventBus } from '@/runtime/emitter'
import { toast } from '@/runtime/feedback'
import { log, warn } from '@/utils/logger'
import type { HostEvents } from './bridge'
import { hbEnqueue } from './commands'
import { hbDebugDialog, showAgain } from './diagnostics'
import { deleteOnCard, listModes } from './download'
import { codeOf, failureOf } from './errors'
import { getHushboxSafe, isReady, pushHostEvent, sharedLink } from './link'
import { move, type Listed, type Result, type Run } from './move'
import { oneAtATime, isLeftOnCard, isSuspended, isUploaded } from './recordings'
import { sameSignIn } from './session'
import { oneTimer } from './waiting'

declare module '@/runtime/emitter' {
  interface AppEvents {
    /** The card can't be reached, though the SDK has reported no disconnect. */
    hushboxLinkDied: void
  }
}

const SYNC_RETRY_INTERVAL = 60_000

let running: Run | undefined
const retryTimer = oneTimer()

/** The recordings that a toast has announced, so that the next run doesn't repeat it. */
let announced = ''
export const announceAgain = () => void (announced = '')

export const isSyncing = () => Boolean(running)
export const stopSyncRetryTimer = retryTimer.clear

export function startSyncRetryTimer() {
  retryTimer.clear()
  if (!sharedLink.connectedId || running) return
  log(`[HB-SYNC] retry timer started, interval=${SYNC_RETRY_INTERVAL}ms`)
  retryTimer.set(SYNC_RETRY_INTERVAL, () => {
    log('[HB-SYNC] retry timer fired')
    return isReady() ? startAudioSync() : startSyncRetryTimer()
  })
}

function syncSkip(reason: HostEvents['ble.syncSkipped']['reason'], words: string) {
  log(`[HB-SYNC] ${words}`)
  pushHostEvent('ble.syncSkipped', { reason })
}

/** Starts a run, unless one is going on. The next one follows a minute after its end. */
export async function startAudioSync() {
  const sdk = getHushboxSafe()
  log(`[HB-SYNC] enter, connected=${Boolean(sharedLink.connectedId)}`)
  if (running) return syncSkip('sync_busy', 'skip: another sync is in progress')
  if (!isReady()) return syncSkip('not_connected', `skip: not READY, state=${sharedLink.connectionState}`)
  if (!sdk) return syncSkip('sdk_unavailable', 'abort: Hushbox SDK unavailable')
  running = { sdk, sn: sharedLink.connectedId, isCurrent: sameSignIn() }
  showAgain(['sync-start', 'sync-list', 'sync-dl', 'sync-ul', 'sync-done', 'sync-empty'])
  hbDebugDialog('[SYNC] 开始上传', { sn: running.sn }, 'sync-start')
  pushHostEvent('ble.syncProgress', { phase: 'connecting' })
  try {
    await runAudioSync(running)
  } catch (cause) {
    const error = failureOf(cause).message || codeOf(cause) || 'sync_failed'
    warn(`[HB-SYNC] 未捕获异常：${error}`)
    pushHostEvent('ble.syncResult', { ok: false, phase: 'error', error })
    hbDebugDialog('[SYNC] 异常终止', { error }, 'sync-exception')
    toast('上传失败', { duration: 3000 })
  } finally {
    running = undefined
    log('[HB-SYNC] exit')
    startSyncRetryTimer()
  }
}

async function list({ sdk, sn }: Run): Promise<Listed[] | undefined> {
  try {
    const files: CardFile[] = []
    await hbEnqueue(async () => {
      for (const mode of listModes) {
        log(`[HB-SYNC] phase=LIST, mode=${mode}`)
        const answer = await sdk.files.list(mode)
        files.push(...(Array.isArray(answer) ? answer : (answer?.files ?? [])))
      }
    })
    const named = uniqBy(files, file => file.name)
      .filter(({ name }) => name && name !== sharedLink.recordingName)
      .map(file => ({ ...file, sn }))
    const [suspended, others] = partition(named, isSuspended)
    log(`[HB-SYNC] LIST got ${named.length} files`)
    const names = suspended.map(file => file.name).join('、')
    if (names) log(`[HB-SYNC] 跳过挂起文件 ${suspended.length} 个（${names}；手动同步可恢复）`)
    return others
  } catch (cause) {
    const { code, message } = failureOf(cause)
    const error = code === ErrorCode.NOT_CONNECTED ? 'session_aborted' : message || code || 'list_failed'
    warn(`[HB-SYNC] LIST failed: ${error}`)
    if (code === ErrorCode.NOT_CONNECTED && isReady(sn)) EventBus.emit('hushboxLinkDied')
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
    log('[HB-SYNC] empty list, done')
    pushHostEvent('ble.syncResult', { ok: true, done: 0, total })
    return hbDebugDialog('[SYNC] 设备无录音文件', {}, 'sync-empty')
  }

  const fresh = listed.filter(file => !isUploaded(file))
  const waiting = fresh.map(file => file.name).join()
  const isNews = waiting !== announced
  announced = waiting
  if (fresh.length && isNews) toast(`有 ${total} 个录音文件`)
  const result: Result = { done: 0, total, skipped: 0, files: [], failedFiles: [] }
  async function skip(file: Listed) {
    log(`[HB-SYNC] skip (already uploaded): ${file.name}`)
    result.skipped++
    if (isLeftOnCard(file)) await deleteOnCard(run.sdk, file)
  }
  for (const file of listed) {
    pushHostEvent('ble.syncProgress', { phase: 'start', currentFile: file.name, done: result.done, total })
    if (isUploaded(file)) await skip(file)
    else {
      if (file === fresh[0] && isNews) toast(`共 ${fresh.length} 条录音正在上传`)
      if (sharedLink.connectedId !== run.sn) {
        warn(`[HB-SYNC] disconnected mid-loop, abort remaining ${total - result.done} files`)
        break
      }
      await oneAtATime(file, async () => (isUploaded(file) ? skip(file) : move(run, file, result)))
    }
    if (!run.isCurrent()) return
    result.done++
  }
  conclude(result, isNews)
}

function conclude(result: Result, isNews: boolean) {
  const { done, total, skipped, files, failedFiles } = result
  const uploaded = files.length
  const firstError = failedFiles.at(0)?.error
  log(`[HB-SYNC] done, ${done}/${total} files（跳过已上传 ${skipped}，失败 ${failedFiles.length}）`)
  pushHostEvent('ble.syncResult', { ok: true, ...result, uploaded, firstError })
  const first = files.slice(0, 1).map(({ name, url }) => `${name} ${url.split('?')[0]}`)
  const note = '全部被跳过=文件都在 uploadedSet 里，清 storage hushbox_uploaded_files 可重传'
  hbDebugDialog('[SYNC] ④同步结束', { total, uploaded, skipped, firstError, first, note }, 'sync-done')
  const isFailed = total > skipped + uploaded
  if (isFailed && isNews) toast('上传失败', { duration: 3000 })
  else if (!isFailed && uploaded) toast('全部录音上传成功', { duration: 3000 })
}
