import { CapacitorHttp, type HttpResponse } from '@capacitor/core'
import { mapKeys, pick } from 'es-toolkit'
import { cookiesReceived } from './cookies'
import { onPhone, platform } from './platform'

export interface HttpRequest {
  method: string
  headers: Record<string, string>
  body?: string | FormData
  /** For a phone's client: the body is the Base64 of what it sends. */
  isBase64?: boolean
  /** Milliseconds. A form may take longer while the line goes on carrying it. */
  timeOut: number
  /** Told again and again how much of a form has been sent, from 0 to 1. */
  onProgress?: (share: number) => void
}
export type Http = (url: string, request: HttpRequest) => Promise<Response>

const browserHttp: Http = (url, { timeOut, ...request }) =>
  fetch(url, { ...request, signal: AbortSignal.timeout(timeOut) })

/** Android's client fails on an answer that is a number alone, and too large for it. Its error quotes the number. */
function numberIn(error: { code?: string; message: string }): HttpResponse {
  const number = error.code === 'NumberFormatException' && /-?\d+/.exec(error.message)
  if (!number) throw error
  return { data: number[0], status: 200, headers: {}, url: '' }
}

/** The client parses what is typed as JSON, whatever it is asked for. This is the text again. */
function jsonOf(data: unknown, length?: string) {
  // In place of an empty text, an iPhone gives the words of an error.
  if (data === '' || length === '0') return ''
  // Android only takes off the quotes of a text.
  return typeof data === 'string' && platform() === 'android' ? `"${data}"` : JSON.stringify(data)
}

/** The native client: the web view's own refuses servers that send no CORS headers. */
const phoneHttp: Http = async (url, { method, headers, body, isBase64, timeOut }) => {
  const answer = await CapacitorHttp.request({
    url,
    method,
    headers,
    data: body,
    dataType: isBase64 ? 'file' : undefined,
    connectTimeout: timeOut,
    readTimeout: timeOut,
  }).catch(numberIn)
  const received = mapKeys(answer.headers, (_, name) => name.toLowerCase())
  const isJson = received['content-type']?.includes('application/json')
  const text = isJson ? jsonOf(answer.data, received['content-length']) : answer.data
  return new Response([204, 205, 304].includes(answer.status) ? null : text, {
    status: answer.status,
    // A web view refuses some of the others, such as a file's Chinese name.
    headers: { [cookiesReceived]: received['set-cookie'] ?? '', ...pick(received, ['changed-nothing']) },
  })
}

const send = onPhone ? phoneHttp : browserHttp

/** What sends forms comes with the first of them. */
export const http: Http = async (url, request) => {
  const { body } = request
  if (!(body instanceof FormData)) return send(url, request)
  const { sendForm } = await import('./upload')
  return sendForm(url, body, request)
}

/**
 * What the server says. A network that doesn't let the phone in yet answers in its place, and so does a proxy, with any
 * status: that counts as no answer.
 */
export async function textOf(answer: Response) {
  const text = await answer.text()
  if (text.trimStart().startsWith('<')) throw new TypeError('a page in place of an answer')
  return text
}
