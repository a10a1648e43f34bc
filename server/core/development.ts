import type { HttpBindings } from '@hono/node-server'
import type { Context, Handler } from 'hono'
import { refuseUnless } from './refusal'
import { route } from './serve'
import type { Method } from '@/api/operation'

/** Whence a request comes; tests call without a connection, as if from here. */
export const callerAddress = ({ env }: Context<{ Bindings: Partial<HttpBindings> }>) =>
  env?.incoming ? (env.incoming.socket.remoteAddress ?? '') : '::1'

/** A forwarded request only seems to come from here. */
const isFromThisMachine = (http: Context) =>
  !http.req.header('X-Forwarded-For') && /^(::1$|127\.|::ffff:127\.)/.test(callerAddress(http))

/** For whatever lets its caller be anybody. */
export function refuseOtherMachines(http: Context) {
  refuseUnless(isFromThisMachine(http), '请在运行后端的电脑上打开', 403)
}

/**
 * Answers `development/…`, which shows what otherwise only a user's phone or another company sees. Nobody but
 * this machine gets an answer.
 */
export function developmentRoute(path: string, handler: Handler, method: Method = 'get') {
  route(method, `development/${path}`, (http, next) => {
    refuseOtherMachines(http)
    return handler(http, next)
  })
}
