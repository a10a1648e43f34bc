import dayjs from 'dayjs'
import { ErrorCode } from '@/device/hushbox/constants'
import type { Hushbox } from '@/device/hushbox/sdk'
import { CallRefused, type HostCalls } from './bridge'
import { hbUpLog, hbUpWarning } from './diagnostics'
import { baseOf, deleteOnCard, download, hbCleanLocalAudio } from './download'
import { codeOf, failureOf, mapBleError, wordsOf } from './errors'
import { sharedLink } from './link'
import type { Run } from './move'
import { arrivalOf, oneAtATime } from './recordings'
import { sameSignIn, signedOut } from './session'
import { logLine } from './logLines/calls'
import { uploadRecordingViaApi } from './upload'

type Download = HostCalls['ble.fileDownload']

function refuse(failure: unknown): never {
  const code = codeOf(failure) ?? null
  const error = code === ErrorCode.BRIDGE_NOT_CACHED ? 'file_not_cached' : mapBleError(failure)
  hbUpWarning(
    `下载失败 code=${code} err=${error} msg=${wordsOf(failure)}（SDK 帧级日志详见 Documents/HushboxSDK/sdk.log）`,
  )
  throw new CallRefused(error, { code })
}

/** Moves a recording for the page. A failed upload is part of the reply, and doesn't refuse the call. */
export async function moveForPage(sdk: Hushbox, params: Partial<Download['params']>) {
  const { name, dest, deleteSource = true } = params
  if (!name) {
    logLine.nameless(params)
    throw new CallRefused('missing_name', { code: ErrorCode.BRIDGE_NOT_CACHED })
  }
  const run = { sdk, sn: sharedLink.connectedId, isCurrent: sameSignIn() }
  const localName = dest?.split(/[\\/]/).pop() || `${baseOf(name)}-${dayjs().format('HHmmss-SSS')}.ogg`
  return oneAtATime({ sn: run.sn, name }, () =>
    downloadAndUpload(run, name, localName, Boolean(deleteSource)),
  )
}

async function downloadAndUpload(
  { sdk, sn, isCurrent }: Run,
  name: string,
  localName: string,
  deleteSource: boolean,
): Promise<Download['data']> {
  const recording = { sn, name }
  const target = sdk.files.downloadToStorage ? 'mode=downloadToStorage(SDK托管)' : `dest=${localName}`
  hbUpLog(`提交下载 name=${name} ${target} deleteSource=${deleteSource}`)
  sharedLink.mirrorsSdkLog = true
  const copy = await download(sdk, recording, localName)
    .catch(failure => {
      const arrival = arrivalOf(recording)
      return arrival && codeOf(failure) === ErrorCode.BRIDGE_NOT_CACHED ? { arrival } : refuse(failure)
    })
    .finally(() => (sharedLink.mirrorsSdkLog = false))
  // The sync has already moved this recording.
  if ('arrival' in copy)
    return { name, path: '', size: 0, deleteSource, uploaded: copy.arrival, localDeleted: true }
  const { path, size } = copy
  hbUpLog(`①下载落盘完成 name=${name} path=${path} size=${size} deleteSource=${deleteSource}`)

  const downloaded = { name, path, size, deleteSource }
  try {
    if (!isCurrent()) throw signedOut
    const { id, status, uuid } = await uploadRecordingViaApi(path, recording)
    if (deleteSource) await deleteOnCard(sdk, recording)
    const localDeleted = await hbCleanLocalAudio(sdk, name, path)
    hbUpLog(
      `③全链路完成 name=${name} visitId=${id} status=${status} 本地源文件${localDeleted ? '已删除' : '删除失败（保留）'}`,
    )
    return { ...downloaded, uploaded: { id, status, uuid }, localDeleted }
  } catch (error) {
    const { code = 'upload_failed', statusCode = null, message = '' } = failureOf(error)
    hbUpWarning(`②上传失败（APP 本地文件保留待查）: ${name} code=${code} status=${statusCode} msg=${message}`)
    return {
      ...downloaded,
      uploaded: null,
      uploadError: code,
      uploadStatus: statusCode,
      uploadMessage: message,
    }
  }
}
