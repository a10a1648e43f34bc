import type { Context as HttpContext, Handler } from 'hono'
import type { Method, Operation } from '@/api/operation'
import { sessionEnded, sessionOf, type Session } from './session'

/** Who calls, and how. The actor of every operation is this user, never a field of the request. */
export interface Call extends Session {
  http: HttpContext
  /** The address under which the app reaches a path of this back-end. */
  address: (path: string) => string
}

/** Values of a query or a path arrive as text. */
type Texts<Params> = { [Name in keyof Params]: Params[Name] extends string ? Params[Name] : string }
type Received<Params, M> = M extends 'get' | 'delete' ? Partial<Texts<Params>> : Params

export const routes = new Map<string, { method: Method; path: string; handler: Handler }>()

/** Answers any request that isn't a declared operation, such as an upload or a picture. */
export function route(method: Method, path: string, handler: Handler) {
  routes.set(`${method} ${path}`, { method, path, handler })
}

async function received({ req }: HttpContext, isForm?: boolean) {
  const inPath = req.param()
  if (req.method === 'GET' || req.method === 'DELETE') return { ...req.query(), ...inPath }
  if (isForm) return { ...(await req.parseBody()), ...inPath }
  const body = await req.json().catch(() => ({}))
  return Array.isArray(body) ? body : { ...body, ...inPath }
}

export function callOf(http: HttpContext): Call {
  const { origin } = new URL(http.req.url)
  return Object.assign(sessionOf(http.req.header('Authorization')), {
    http,
    address: (path: string) => `${origin}/shopApiPrefix/${path}`,
  })
}

/**
 * Gives an operation its handler: `serve(newVisitDetail)(({ id }, { user }) => …)`. Unless the operation is
 * declared with `login: false`, it needs a valid session.
 */
export const serve =
  <Params, Answer, M extends Method>(operation: Operation<Params, Answer, M>) =>
  (handler: (params: Received<Params, M>, call: Call) => Answer | Promise<Answer>) => {
    const { method, path, options } = operation
    route(method, path.replace(/\?.*/, ''), async http => {
      const call = callOf(http)
      if (options.login !== false && !call.token) throw sessionEnded()
      const answer = await handler((await received(http, options.form)) as Received<Params, M>, call)
      return answer === undefined ? http.body('') : http.json(answer as object)
    })
  }

/** One page of a list, as lists are asked for and answered nearly everywhere. */
export function pageOf<T>(
  records: T[],
  { pageNum = 1, pageSize = 20 }: { pageNum?: unknown; pageSize?: unknown },
) {
  const size = Math.max(1, Number(pageSize) || 20)
  const start = (Math.max(1, Number(pageNum) || 1) - 1) * size
  return { list: records.slice(start, start + size), total: records.length }
}
