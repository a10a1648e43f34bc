export type Method = 'get' | 'post' | 'put' | 'delete'

export interface CallOptions {
  /** The call needs a signed-in session. True unless said otherwise. */
  login?: boolean
  headers?: Record<string, string>
  /** Milliseconds, for this call alone. */
  timeOut?: number
  /** Sends the fields as a form instead of JSON. Fields with a file among them always travel as one. */
  form?: boolean
  /** Told again and again how much of a file has been sent, from 0 to 1. */
  onProgress?: (share: number) => void
}

/** What a server answers to a call that fails. */
export interface ServerError {
  code?: number
  message?: string
  msg?: string
  causeMessage?: string
  /** Whoever asked has signed out since. The next user is told nothing. */
  askerHasLeft?: true
}

/** What the server says about a failed call, or the page's own text where it says nothing. */
export const messageOf = (error: unknown, otherwise = '') =>
  (error as ServerError)?.askerHasLeft ? '' : (error as ServerError)?.message || otherwise

/** Which page of a list is asked for, from 1. */
export interface Paging {
  pageNum: number
  pageSize: number
}

export type Transport = (method: Method, path: string, params: unknown, options: CallOptions) => Promise<any>

let transport: Transport = () => Promise.reject(new Error('no request layer yet'))

/** The request layer hands itself over at start; nothing here knows it. */
export const setTransport = (handed: Transport) => void (transport = handed)

export interface Operation<Params, Answer, M extends Method = Method> {
  (...params: undefined extends Params ? [Params?, CallOptions?] : [Params, CallOptions?]): Promise<Answer>
  method: M
  path: string
  options: CallOptions
}

interface Declaration extends CallOptions {
  /** Parameters that every call sends, whatever the caller says. */
  always?: Record<string, string>
}

const declare =
  <M extends Method>(method: M) =>
  <Params = void, Answer = void>(path: string, { always, ...options }: Declaration = {}) => {
    const call = async (params?: Params, callOptions?: CallOptions) =>
      transport(method, fillPath(path, params), always ? { ...params, ...always } : params, {
        ...options,
        ...callOptions,
      })
    return Object.assign(call, { method, path, options }) as Operation<Params, Answer, M>
  }

/** Puts the parameters into the gaps of a path, each as one segment. */
function fillPath(path: string, params: unknown) {
  return path.replace(/\{(\w+)\}/g, (_, name: string) => {
    const segment = String((params as Record<string, unknown>)[name] ?? '')
    if (/^\.{0,2}$/.test(segment)) throw new Error(`no value for "${name}" in ${path}`)
    return encodeURIComponent(segment)
  })
}

/** A server operation, declared once for the app and the local back-end: `get<Parameters, Answer>('api/…')`. */
export const get = declare('get')
export const post = declare('post')
export const put = declare('put')
export const del = declare('delete')
