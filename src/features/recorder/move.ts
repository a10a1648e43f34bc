/*
 * Carries one recording from the card over the phone to the service, and removes it from both
 * devices only after the upload has succeeded. `move` reuses a copy on the phone or downloads one,
 * checks it, uploads it and then cleans up, telling the page about each phase. The caller shares
 * one `Result` across recordings: `move` adds to its lists of uploads and failed uploads but only
 * reads `done` and `total`, so the caller has to advance the count. Failed downloads and uploads
 * are handled here and not thrown.
 */
import type { CardFile, Hushbox } from '@/device/hushbox/sdk'
import { log, warn } from '@/utils/logger'
import type { HostEvents } from './bridge'
import { hbDebugDialog } from './diagnostics'
import { deleteOnCard, download, hbCleanLocalAudio, localCopy } from './download'
import { codeOf, failureOf, wordsOf } from './errors'
import { pushHostEvent } from './link'
import { hbSuspendUpload, type Recording } from './recordings'
import { isDefinitive } from './session'
import { uploadRecordingViaApi } from './upload'

export type Listed = CardFile & Recording
/**
 * `Required` removes any optional marks, so `move` can push to the lists without checking that
 * they exist.
 */
export type Result = Required<
  Pick<HostEvents['ble.syncResult'], 'done' | 'total' | 'skipped' | 'files' | 'failedFiles'>
>

export interface Run {
  sdk: Hushbox
  sn: string
  /** Returns false once the user has signed out: then the run stops silently. */
  isCurrent: () => boolean
}

/** Moves a recording to the phone and to the service, and then deletes it on the card and the phone. */
export async function move({ sdk, isCurrent }: Run, file: Listed, result: Result) {
  const { name } = file
  // Reads `result.done` at the time of each call, so an event carries the count as it stands then.
  const report = (phase: string, error?: string | number) =>
    pushHostEvent('ble.syncProgress', {
      phase,
      currentFile: name,
      done: result.done,
      total: result.total,
      error,
    })

  report('downloading')
  // `done` counts the recordings before this one, hence the 1: with 2 done of 5 this is "3/5".
  const position = `${result.done + 1}/${result.total}`
  log(`[HB-SYNC] phase=DOWNLOAD ${name} (${position})`)
  // Only a null or undefined local copy leads to a download. A failed download is reported in the
  // handler, which returns nothing, so `copy` is then undefined.
  const copy =
    (await localCopy(sdk, file, file.size)) ??
    (await download(sdk, file).catch(cause => {
      const error = codeOf(cause) ?? failureOf(cause).message ?? 'download_failed'
      warn(`[HB-SYNC] DOWNLOAD failed: ${name} ${error}`)
      report('downloading', error)
      hbDebugDialog('[SYNC] ②下载失败', { name, error }, 'sync-dl-fail')
    }))
  // Stops after a failed download, which has been reported already, or after a sign-out, which
  // stays silent. The recording remains on the card.
  if (!copy || !isCurrent()) return
  if (!copy.path) return warn(`[HB-SYNC] DOWNLOAD returned no path, skip: ${name}`)
  if (!copy.size) return warn(`[HB-SYNC] DOWNLOAD size=0, skip upload: ${name}`)
  hbDebugDialog('[SYNC] ②下载落盘（设备→App）', { name, ...copy, position }, 'sync-dl')

  report('uploading')
  log(`[HB-SYNC] phase=UPLOAD ${name}`)
  try {
    const { id: visitId, ...uploaded } = await uploadRecordingViaApi(copy.path, file)
    result.files.push({ name, visitId, ...uploaded })
    log(`[HB-SYNC] UPLOAD done: ${name} visitId=${visitId}`)
    hbDebugDialog('[SYNC] ③上传云端（App→1030 visits/audio）', { name, visitId }, 'sync-ul')
  } catch (cause) {
    // After a sign-out the failure is dropped: nothing is reported, and the recording isn't
    // suspended on behalf of a user who has left.
    if (!isCurrent()) return
    const { code, statusCode = 0 } = failureOf(cause)
    // `||` is needed because a missing status has become 0. Without a code, 503 gives 503, and 0
    // gives "upload_failed".
    const error = code || statusCode || 'upload_failed'
    warn(`[HB-SYNC] UPLOAD failed: ${name} ${error}`)
    report('uploading', error)
    hbDebugDialog(
      '[SYNC] ③上传失败（App→1030 visits/audio）',
      { name, message: wordsOf(cause).slice(0, 300) },
      'sync-ul-fail',
    )
    result.failedFiles.push({ name, error, statusCode })
    if (code === 'file_missing') await hbCleanLocalAudio(sdk, name, copy.path) // the next run fetches it again
    // Returning here keeps a failed upload away from the deletion below, so the card still holds
    // the recording.
    return hbSuspendUpload(file, error, isDefinitive(cause))
  }
  // The card's file goes first. If that throws, the phone's copy is still there, as its cleaning
  // comes after.
  await deleteOnCard(sdk, file)
  const isGone = await hbCleanLocalAudio(sdk, name, copy.path)
  log(`[HB-SYNC] local cleaned: ${name} ${isGone ? 'ok' : 'kept (cache)'}`)
}
