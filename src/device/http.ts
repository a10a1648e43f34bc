import { CapacitorHttp, type HttpResponse } from '@capacitor/core'
import { mapKeys } from 'es-toolkit'
import { cookiesReceived } from './cookies'
import { onPhone, platform } from './platform'

export interface HttpRequest {
  method: string
  headers: Record<string, string>
  body?: string | FormData
  /** Milliseconds. For a form, this is the longest time without progress. */
  timeOut: number
  /** Called repeatedly with the share of a form that has been sent, from 0 to 1. */
  onProgress?: (share: number) => void
}
export type Http = (url: string, request: HttpRequest) => Promise<Response>

const browserHttp: Http = (url, { timeOut, ...request }) =>
  fetch(url, { ...request, signal: AbortSignal.timeout(timeOut) })

/** Android's client fails if an answer is a large number. Returns that number, which the error quotes. */
function numberIn(error: { code?: string; message: string }): HttpResponse {
  const number = error.code === 'NumberFormatException' && /-?\d+/.exec(error.message)
  if (!number) throw error
  return { data: number[0], status: 200, headers: {}, url: '' }
}

/** Turns an answer back into JSON text, since the phone's client has parsed it. */
function jsonOf(data: unknown, length?: string) {
  // For an empty text, an iPhone returns an error message.
  if (data === '' || length === '0') return ''
  // Android only removes the quotes of a text.
  return typeof data === 'string' && platform() === 'android' ? `"${data}"` : JSON.stringify(data)
}

/** The phone's own HTTP client. The web view refuses servers without CORS headers. */
const phoneHttp: Http = async (url, { method, headers, body, timeOut }) => {
  const answer = await CapacitorHttp.request({
    url,
    method,
    headers,
    data: body,
    connectTimeout: timeOut,
    readTimeout: timeOut,
  }).catch(numberIn)
  const received = mapKeys(answer.headers, (_, name) => name.toLowerCase())
  const isJson = received['content-type']?.includes('application/json')
  const text = isJson ? jsonOf(answer.data, received['content-length']) : answer.data
  return new Response([204, 205, 304].includes(answer.status) ? null : text, {
    status: answer.status,
    // Only the cookies, since a web view refuses some headers, such as a Chinese file name.
    headers: { [cookiesReceived]: received['set-cookie'] ?? '' },
  })
}

const send = onPhone ? phoneHttp : browserHttp

/** The code that sends forms loads with the first form. */
export const http: Http = async (url, request) => {
  const { body } = request
  if (!(body instanceof FormData)) return send(url, request)
  const { sendForm } = await import('./upload')
  return sendForm(url, body, request)
}

/**
 * The text of an answer. An HTML page comes from a proxy, or from a network that wants a sign-in, and counts as no answer.
 */
export async function textOf(answer: Response) {
  const text = await answer.text()
  if (text.trimStart().startsWith('<')) throw new TypeError('a page in place of an answer')
  return text
}
