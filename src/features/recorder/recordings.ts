// What the phone knows of recordings, by card and name, since two cards may use the same name.
import { omit, without } from 'es-toolkit'
import { stored } from '@/device/storage'
import type { Uploaded } from './bridge'
import { hbUpLog, hbUpWarning } from './diagnostics'
import { timeSince } from './waiting'

export interface Recording {
  sn: string
  name: string
}

/** The failed uploads of a recording. A suspended recording waits until the user moves it. */
interface Failures {
  error: string | number
  ts: number
  count: number
  suspended: boolean
}

const longestList = 2000
const failuresAllowed = 3
const restAfterFailures = 1_800_000

/** Recordings that the service has. */
const uploadedFiles = stored<string[]>('hushbox_uploaded_files', { of: 'phone' })
/** Uploaded recordings that their card still has to delete. */
const leftOnCards = stored<string[]>('hushbox_left_on_cards', { of: 'phone' })
const failedUploads = stored<Record<string, Failures>>('hushbox_upload_suspended', { of: 'phone' })

const keyOf = ({ sn, name }: Recording) => `${sn}/${name}`

const moving = new Map<string, Promise<unknown>>()

/** Keeps the sync and the page from moving the same recording at once. */
export async function oneAtATime<Outcome>(recording: Recording, work: () => Promise<Outcome>) {
  const key = keyOf(recording)
  while (moving.has(key)) await Promise.allSettled([moving.get(key)])
  const outcome = work().finally(() => moving.delete(key))
  moving.set(key, outcome)
  return outcome
}

export const isUploaded = (recording: Recording) => Boolean(uploadedFiles.get()?.includes(keyOf(recording)))

/** The service's answers to the uploads since the app's start. */
const arrivals = new Map<string, Uploaded>()
export const arrivalOf = (recording: Recording) => arrivals.get(keyOf(recording))

export function markUploaded(recording: Recording, arrival: Uploaded) {
  const key = keyOf(recording)
  arrivals.set(key, arrival)
  uploadedFiles.set([...new Set(uploadedFiles.get()).add(key)].slice(-longestList))
  failedUploads.set(omit(failedUploads.get() ?? {}, [key]))
}

export const isLeftOnCard = (recording: Recording) => Boolean(leftOnCards.get()?.includes(keyOf(recording)))

export function markLeftOnCard(recording: Recording, isLeft: boolean) {
  const others = without(leftOnCards.get() ?? [], keyOf(recording))
  leftOnCards.set(isLeft ? [...others, keyOf(recording)] : others)
}

/** The id of a recording's upload. It is the same each time, so that the service keeps the recording once. */
export const hbUploadUuidFor = keyOf

export function isSuspended(recording: Recording) {
  const failures = failedUploads.get()?.[keyOf(recording)]
  if (!failures) return false
  const { suspended, count, ts } = failures
  return suspended || (count >= failuresAllowed && timeSince(ts) < restAfterFailures)
}

/** Counts a failure. Automatic runs skip a `suspended` recording, and for half an hour one that has failed three times. */
export function hbSuspendUpload(recording: Recording, error: string | number, suspended: boolean) {
  const all = failedUploads.get() ?? {}
  const count = (all[keyOf(recording)]?.count ?? 0) + 1
  failedUploads.set({ ...all, [keyOf(recording)]: { error, ts: Date.now(), count, suspended } })
  const { name } = recording
  if (suspended)
    hbUpWarning(
      `已挂起 ${name}（确定性 4xx 拒绝：${error}）——自动同步不再重试，手动同步（设备页同步/重试入口）可恢复`,
    )
  else if (count >= failuresAllowed)
    hbUpWarning(`已暂缓 ${name}（暂态失败连续 ${count} 次：${error}）——半小时后自动重试，手动同步可立即恢复`)
  else hbUpLog(`上传暂态失败计数 ${name} → ${count}/3（未挂起，下轮自动重试）`)
}

export const hbClearAllUploadSuspended = failedUploads.remove

/** Forgets the last user's recordings, once another one has signed in. */
export function forgetRecordings() {
  arrivals.clear()
  for (const value of [uploadedFiles, leftOnCards, failedUploads]) value.remove()
}
