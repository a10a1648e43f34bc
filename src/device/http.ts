import { CapacitorHttp } from '@capacitor/core'
import { decodeBase64 } from './base64'
import { cookiesReceived } from './cookies'
import { onPhone } from './platform'
import { sendForm } from './upload'

export interface HttpRequest {
  method: string
  headers: Record<string, string>
  body?: string | FormData
  /** Milliseconds. */
  timeOut: number
  /** The answer is a file, not a text. */
  binary?: boolean
  /** Told again and again how much of a form has been sent, from 0 to 1. */
  onProgress?: (share: number) => void
}
export type Http = (url: string, request: HttpRequest) => Promise<Response>

const browserHttp: Http = (url, { timeOut, ...request }) =>
  fetch(url, { ...request, signal: AbortSignal.timeout(timeOut) })

/** The native client: the web view's own refuses servers that send no CORS headers. */
const phoneHttp: Http = async (url, { method, headers, body, timeOut, binary }) => {
  const answer = await CapacitorHttp.request({
    url,
    method,
    headers,
    data: body,
    connectTimeout: timeOut,
    readTimeout: timeOut,
    responseType: binary ? 'arraybuffer' : undefined,
  })
  if (binary && answer.status === 200) return new Response(decodeBase64(answer.data))
  const text = typeof answer.data === 'string' ? answer.data : JSON.stringify(answer.data)
  const cookies = Object.entries(answer.headers).filter(([name]) => name.toLowerCase() === 'set-cookie')
  return new Response([204, 205, 304].includes(answer.status) ? null : text, {
    status: answer.status,
    headers: { ...answer.headers, [cookiesReceived]: cookies.map(([, value]) => value).join() },
  })
}

const send = onPhone ? phoneHttp : browserHttp

export const http: Http = (url, request) =>
  request.body instanceof FormData ? sendForm(url, request.body, request) : send(url, request)
