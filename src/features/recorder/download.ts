import { audioPath, deleteAppLocalFile } from '@/device/hushbox/adapter'
import { ErrorCode, RecordMode, TransferTransport } from '@/device/hushbox/constants'
import type { Hushbox } from '@/device/hushbox/sdk'
import { log, warn } from '@/utils/logger'
import { hbEnqueue } from './commands'
import { hbUpLog, hbUpWarning } from './diagnostics'
import { codeOf, failureOf, ignore, logAs, wordsOf } from './errors'
import { sharedLink } from './link'
import { markLeftOnCard, type Recording } from './recordings'

const transferLimit = 300_000
/** A transfer without any bytes for this long has stopped. */
const longestSilence = 60_000
export const listModes = [RecordMode.NOTE, RecordMode.CALL]

/** The card's copy is deleted only after the upload. */
const options = { transport: TransferTransport.BLUETOOTH, deleteSource: false }

export const baseOf = (name: string) => name.replace(/\.[^.]*$/, '')

const needsResume = (error: unknown) =>
  wordsOf(error).includes('explicitResumeRequired') ||
  failureOf(error).explicitResumeRequired ||
  codeOf(error) === ErrorCode.OPERATION_BLOCKED

/** Runs a command only while the recording's card is connected, since cards may use the same names. */
const whileConnected =
  <Answer>({ sn }: Recording, command: () => Promise<Answer>) =>
  () =>
    sharedLink.connectedId === sn ? command() : Promise.reject({ code: ErrorCode.NOT_CONNECTED })

/** Copies a file from the card to the phone. Where the plugin is known to fail at first, it tries another way. */
async function hbDlFile({ files }: Hushbox, name: string, localName: string) {
  const toPath = async () => files.download(name, await audioPath(localName), options)
  const toStorage = (more = {}) => files.downloadToStorage!(name, { ...options, ...more })
  if (!files.downloadToStorage) return toPath()
  try {
    return await toStorage()
  } catch (error) {
    if (needsResume(error)) {
      warn(`[hbDlFile] 托管目录存在未完成续传元数据（explicitResumeRequired）→ resume:true 续传: ${name}`)
      hbUpWarning(
        `downloadToStorage 命中断点元数据 → resume:true 续传 name=${name}（上次传输被中断的残留，续传不重传已收字节）`,
      )
      return toStorage({ resume: true }).catch(async again => {
        if (!needsResume(again)) throw again
        warn(
          `[hbDlFile] resume:true 仍报续传被拒（元数据疑似损坏） → hbCleanLocalAudio 清托管数据后全量重下: ${name}`,
        )
        hbUpWarning(`续传仍被拒 → hbCleanLocalAudio 清理后全量重下 name=${name}`)
        await files.deleteLocalAudio?.({ name }).catch(ignore)
        return toStorage()
      })
    }
    if (codeOf(error) === 'NO_METHOD') {
      warn(`[hbDlFile] 原生无 downloadToStorage，改用指定路径下载: ${name}`)
      return toPath()
    }
    if (codeOf(error) !== ErrorCode.BRIDGE_NOT_CACHED) throw error
    warn(`[hbDlFile] 原生 name 缓存未命中(-3)，自动补拉清单后重试一次: ${name}`)
    for (const mode of listModes) await files.list(mode).catch(ignore) // the plugin finds only names that it has listed
    log('[hbDlFile] 清单补拉完成（note+call），原生 name 缓存已刷新')
    return toStorage()
  }
}

/** Copies a recording to the phone. `localName` is used only where the plugin has no storage of its own. */
export async function download(
  sdk: Hushbox,
  recording: Recording,
  localName = `${baseOf(recording.name)}.ogg`,
) {
  sharedLink.transfers++
  try {
    const answer = await hbEnqueue(
      whileConnected(recording, () =>
        recording.name === sharedLink.recordingName
          ? Promise.reject({ code: ErrorCode.OPERATION_BLOCKED }) // it is still being recorded
          : hbDlFile(sdk, recording.name, localName),
      ),
      transferLimit,
      () => Date.now() - sharedLink.receivedAt < longestSilence,
    )
    return { path: answer?.path || answer?.data?.path || '', size: answer?.oggBytes ?? answer?.size ?? 0 }
  } finally {
    sharedLink.transfers--
  }
}

/** Finds a complete copy on the phone, left by an earlier run. */
export async function localCopy({ files }: Hushbox, { name }: Recording, sizeOnCard: number) {
  const { found, audio } = (await hbEnqueue(async () => files.findLocalAudio?.({ name })).catch(ignore)) ?? {}
  if (!found || !audio?.path || audio.rawBytes !== sizeOnCard) return undefined
  log(`[HB-SYNC] local cache hit, skip transfer: ${name}`)
  return { path: audio.path, size: audio.oggBytes ?? audio.rawBytes }
}

/** Deletes an uploaded recording on its card, or marks it to be deleted at the next connect. */
export async function deleteOnCard({ files }: Hushbox, recording: Recording) {
  markLeftOnCard(recording, true)
  try {
    await hbEnqueue(whileConnected(recording, () => files.delete(recording.name)))
    markLeftOnCard(recording, false)
    log(`[HB-SYNC] source deleted on device: ${recording.name}`)
  } catch (error) {
    warn(`[HB-SYNC] delete source failed: ${wordsOf(error)}`)
  }
}

/** Returns whether the phone's copy was deleted. */
export async function hbCleanLocalAudio({ files }: Hushbox, name: string, path: string) {
  const cleaned = await hbEnqueue(async () => files.deleteLocalAudio?.({ name }).then(() => true)).catch(
    logAs(`[HB-UP] ③ deleteLocalAudio 失败: ${name}`),
  )
  if (cleaned) hbUpLog(`③ 托管本地音频已清理: ${name}`)
  return cleaned ?? deleteCopy(path)
}

async function deleteCopy(path: string) {
  try {
    const wasThere = await deleteAppLocalFile(path)
    if (wasThere) hbUpLog(`③ APP 本地源文件已删除: ${path}`)
    return wasThere
  } catch (error) {
    hbUpWarning(`③ 本地删除失败: ${path} err=${wordsOf(error).slice(0, 120)}`)
    return false
  }
}
