// The app's session with the sales assistant's service. Its refusals never end the app's own session.
import { ASSISTANT_SSO_CLIENT } from '@/config'
import { cookieIn, cookiesReceived } from '@/device/cookies'
import { http, textOf, type HttpRequest } from '@/device/http'
import { stored } from '@/device/storage'
import { assistantRoot, signInPages } from '@/services/assistantSite'
import { getSsoCode } from '@/services/ssoCode'
import { kept } from '@/store/stored'
import { readRecord } from '@/utils/json'
import { log, warn } from '@/utils/logger'
import { hbUpLog, hbUpWarning } from './diagnostics'
import { failureOf, logAs, wordsOf } from './errors'
import { within } from './waiting'

export interface Session {
  token: string
  csrf: string
  expiresAt: number
  userId: string
  serverUserId: string
}

const IDENTITY_API_TIMEOUT_MS = 10_000
const defaultLifetime = 20 * 3_600_000
const minLifetime = 60_000

const session = stored<Session>('hushbox_upload_session', { until: 'signOut' })
let exchanging: Promise<Session> | undefined
let signIn = 0

export const currentUserId = () => String(kept.userData.get()?.userId ?? '')

/** Returns a function that tells whether the same user is still signed in. */
export function sameSignIn() {
  const began = signIn
  return () => began === signIn
}
export const signedOut = { code: 'signed_out', message: '已退出登录' }

export const clearSession = session.remove

/** Drops the session, and whatever is under way for this user. */
export function endSession() {
  signIn++
  exchanging = undefined
  clearSession()
}

/** Replaced by tests. */
export const transport = { http }

/** Sends a request to the service, and returns the answer whatever its status. */
export async function askService<Body>(path: string, request: HttpRequest, networkError: string) {
  const isCurrent = sameSignIn()
  const answer = await transport
    .http(`${assistantRoot()}api${path}`, request)
    .then(async response => ({ response, text: await textOf(response) }))
    .catch(error => Promise.reject({ code: 'network', message: failureOf(error).message || networkError }))
  if (!isCurrent()) throw signedOut
  return {
    response: answer.response,
    statusCode: answer.response.status,
    body: readRecord<Body & { error: string; message: string }>(answer.text),
    excerpt: (length: number) => answer.text.slice(0, length) || '(空响应体)',
  }
}

export function getSession() {
  const record = session.get()
  if (!record?.token || !record.expiresAt) return undefined
  if (record.userId && currentUserId() && record.userId !== currentUserId()) {
    warn(
      `[HB-SES] 会话归属不匹配（session.uid=${record.userId} login.uid=${currentUserId()}）→ 判定切号，清旧会话`,
    )
    return void clearSession()
  }
  return record.expiresAt - Date.now() > minLifetime ? record : undefined
}

async function exchange(credential: string) {
  if (!credential)
    throw { code: 'sso_missing', message: 'exchangeSession 缺 ssoCode（App 启动初始化应先 getSsoCode）' }
  log(`[HB-SES] 换会话 POST ${assistantRoot()}api/auth/exchange code.len=${credential.length}`)
  const { response, statusCode, body } = await askService<{
    token: string
    expiresAt: string
    user: { userId?: number }
  }>(
    '/auth/exchange',
    {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ kind: 'sso', credential }),
      timeOut: 60_000,
    },
    'auth/exchange 网络失败',
  )
  if (!response.headers.has(cookiesReceived))
    warn(`[HB-SES] 响应头中未发现 Set-Cookie 键！header keys=${JSON.stringify([...response.headers.keys()])}`)
  const token = cookieIn(response, 'quorra_session') || body.token
  if (statusCode !== 200 || !token) {
    warn(`[HB-SES] 换会话失败 status=${statusCode}（code 一次性：code_expired 需重新取 code）`)
    const message = body.message || 'auth/exchange 失败（会话 cookie 未取到）'
    throw { code: body.error || 'exchange_failed', message, statusCode }
  }
  const record = {
    token,
    csrf: cookieIn(response, 'quorra_csrf'),
    expiresAt: new Date(body.expiresAt ?? NaN).getTime() || Date.now() + defaultLifetime,
    userId: currentUserId(),
    serverUserId: String(body.user?.userId ?? ''),
  }
  session.set(record)
  log(
    `[HB-SES] 会话就绪 login.uid=${record.userId} server.uid=${record.serverUserId} expiresAt=${body.expiresAt ?? '(缺省)'}（session.len=${token.length} csrf.len=${record.csrf.length}，csrf=0 即解析失败）`,
  )
  return record
}

/** Exchanges a code for a session. Only one exchange runs at a time. */
export async function exchangeSession(code: string, force = false) {
  const valid = !force && getSession()
  if (valid) return valid
  const running = (exchanging ??= exchange(code))
  return running.finally(() => exchanging === running && (exchanging = undefined))
}

/** Fetches a new code. The one in the assistant page's address works only once, for the page itself. */
export async function hbFetchSsoCode() {
  const isCurrent = sameSignIn()
  if (!kept.token.get()) throw signedOut
  const answer = await getSsoCode(ASSISTANT_SSO_CLIENT)
  if (!isCurrent()) throw signedOut
  if (!answer?.ssoCode) throw { code: 'sso_fetch_failed', message: '现取 ssoCode 失败（uaa 响应异常）' }
  return answer.ssoCode
}

/**
 * Returns the session, or makes one. Its failure has no `statusCode`, which would count as a refusal of the card or
 * recording that needed the session.
 */
export const hbExchangeSession = () =>
  anySession().catch(error => Promise.reject({ ...failureOf(error), statusCode: undefined }))

async function anySession() {
  const known = getSession() ?? exchanging
  if (known) return known
  const code = await hbFetchSsoCode().catch(error => {
    hbUpWarning(`B-1 兜底现取 ssoCode 失败：${wordsOf(error)}`)
    throw error === signedOut
      ? error
      : { code: 'sso_missing', message: `无法获取鉴权材料：${wordsOf(error)}` }
  })
  hbUpLog(`B-1 兜底：已现取新 ssoCode（len=${code.length}）`)
  return exchangeSession(code)
}

/** Forgets a session after a 401, unless a new one has replaced it. */
export function dropSession({ token }: Session) {
  if (session.get()?.token === token) clearSession()
}

/** Sends a request about the user's keys or his bound card. */
export async function hbIdentityApi<Body>(path: string, method = 'GET', sent?: object) {
  const used = await hbExchangeSession()
  const pending = askService<Body>(
    path,
    {
      method,
      headers: { Authorization: `Bearer ${used.token}`, 'Content-Type': 'application/json' },
      body: sent && JSON.stringify(sent),
      timeOut: IDENTITY_API_TIMEOUT_MS,
    },
    `identity ${path} 网络失败`,
  )
  const { response, statusCode, body, excerpt } = await within(IDENTITY_API_TIMEOUT_MS, pending, () => {
    throw { code: 'network_timeout', message: `identity ${path} 请求超时（${IDENTITY_API_TIMEOUT_MS}ms）` }
  })
  if (response.ok) return body
  if (statusCode === 401) {
    dropSession(used)
    throw {
      code: 'unauthorized',
      statusCode,
      message: `身份接口 401（${path}）：会话过期，ssoCode 一次性，需重新进 H5 页面`,
    }
  }
  const message = `${method} ${path} → HTTP ${statusCode} body=${excerpt(200)}`
  throw { code: body.error || 'identity_api_failed', statusCode, message }
}

/** Expired session, timeout, too many requests. */
const passing = [401, 408, 429]

/** Returns whether the service would refuse the same request again. */
export function isDefinitive(error: unknown) {
  const { statusCode = 0 } = failureOf(error)
  return statusCode >= 400 && statusCode < 500 && !passing.includes(statusCode)
}

/** Signs the assistant's pages in. Returns whether that worked. */
export async function injectCookies() {
  const valid = getSession()
  if (!valid) warn('[HB-SES] 无有效会话，跳过 cookie 注入')
  return Boolean(valid && (await signInPages(valid).catch(logAs('[HB-SES] cookie 注入异常：'))))
}
