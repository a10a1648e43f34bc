import dayjs from 'dayjs'
import { cookieHeader } from '@/device/cookies'
import { readAudio } from '@/device/hushbox/adapter'
import { assistantRoot, sessionCookies } from '@/services/assistantSite'
import { hbUpLog, hbUpWarning } from './diagnostics'
import { codeOf, failureOf, wordsOf } from './errors'
import { hbUploadUuidFor, markUploaded, type Recording } from './recordings'
import { askService, dropSession, hbExchangeSession, sameSignIn, signedOut, type Session } from './session'

/** A card names a file by the time when it began: 20261216093005.opus. */
export function recordedAtFromName(name: string) {
  const [, ...parts] = /(\d{4})(\d\d)(\d\d)\D?(\d\d)(\d\d)(\d\d)/.exec(name) ?? []
  const written = `${parts.slice(0, 3).join('-')} ${parts.slice(3).join(':')}`
  return dayjs(written).format('YYYY-MM-DD HH:mm:ss') === written ? dayjs(written).toISOString() : ''
}

async function uploadOnce(file: File, recording: Recording, session: Session) {
  const uuid = hbUploadUuidFor(recording)
  const recordedAt = recordedAtFromName(recording.name)
  const form = new FormData()
  form.set('file', file)
  form.set('id', uuid)
  if (recordedAt) form.set('recordedAt', recordedAt)
  hbUpLog(
    `B-2 提交 POST ${assistantRoot()}api/visits/audio file=${recording.name} uuid(id)=${uuid} recordedAt=${recordedAt || '(缺省：无法从文件名反推)'} filePath=${file.name}`,
  )
  const headers = { ...cookieHeader(sessionCookies(session)), 'X-CSRF-Token': session.csrf }
  const { response, statusCode, body, excerpt } = await askService<
    { id: number; status: string } & Record<'url' | 'audioUrl' | 'fileUrl', string>
  >('/visits/audio', { method: 'POST', headers, body: form, timeOut: 600_000 }, '上传网络失败')
  hbUpLog(`B-2 回执 status=${statusCode} body=${excerpt(300)}`)
  if (statusCode === 401) {
    dropSession(session)
    const message = '会话过期（401）：由 uploadRecordingViaApi 自愈（现取新 ssoCode 重换后单次重试）'
    throw { code: 'unauthorized', statusCode, message }
  }
  if (!response.ok || !body.id) {
    const hint =
      '（疑似 CSRF 校验失败：检查上方 B-1 日志 csrf.len 是否为 0，或 Cookie 头是否被端侧网络栈改写）'
    const message = `HTTP ${statusCode}${statusCode === 403 ? hint : ''} body=${excerpt(200)}`
    throw { code: body.error || 'upload_failed', statusCode, message }
  }
  const arrival = { id: body.id, status: body.status ?? '', uuid }
  markUploaded(recording, arrival)
  return { ...arrival, url: body.url || body.audioUrl || body.fileUrl || '' }
}

/** Sends a local copy to the service. A refused session is renewed once. */
export async function uploadRecordingViaApi(path: string, recording: Recording) {
  if (!path) throw { code: 'file_missing', message: '本地落盘路径为空（下载回执缺 path）' }
  const isCurrent = sameSignIn()
  const file = await readAudio(path).catch(error =>
    Promise.reject({ code: 'file_missing', message: wordsOf(error) }),
  )
  if (!isCurrent()) throw signedOut
  const session = await hbExchangeSession()
  try {
    return await uploadOnce(file, recording, session)
  } catch (refusal) {
    if (codeOf(refusal) !== 'unauthorized') throw refusal
    hbUpWarning('B-2 401 会话失效 → 自愈：清持久会话 + 现取新 ssoCode 重换（单次重试）')
    const healed = { ...failureOf(refusal), selfhealed: true }
    const renewed = await hbExchangeSession().catch(error => {
      hbUpWarning(`自愈失败（现取 code / 重换会话未成）：${wordsOf(error)}——按暂态失败上抛，等下一触发源`)
      throw healed
    })
    return uploadOnce(file, recording, renewed).catch(error => {
      throw codeOf(error) === 'unauthorized' ? healed : error
    })
  }
}
