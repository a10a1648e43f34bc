import type { HttpBindings } from '@hono/node-server'
import type { Context, Handler } from 'hono'
import { Refusal } from './refusal'
import { route } from './serve'
import type { Method } from '@/api/operation'

/** A forwarded request only seems to come from here. */
function isFromThisMachine({ env, req }: Context<{ Bindings: Partial<HttpBindings> }>) {
  if (req.header('X-Forwarded-For')) return false
  // Tests call without a connection.
  return !env?.incoming || /^(::1$|127\.|::ffff:127\.)/.test(env.incoming.socket.remoteAddress ?? '')
}

/** For whatever lets its caller be anybody. */
export function refuseOtherMachines(http: Context) {
  if (!isFromThisMachine(http)) throw new Refusal('请在运行后端的电脑上打开', 403, 403)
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
