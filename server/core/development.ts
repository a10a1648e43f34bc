import type { HttpBindings } from '@hono/node-server'
import type { Context, Handler } from 'hono'
import { html, htmlPage } from './html'
import { Refusal, refuseUnless } from './refusal'
import { route } from './serve'
import type { Method } from '@/api/operation'

/** The address of the caller. Tests call without a connection, and count as this machine. */
export const callerAddress = ({ env }: Context<{ Bindings: Partial<HttpBindings> }>) =>
  env?.incoming ? (env.incoming.socket.remoteAddress ?? '') : '::1'

/** Whether the caller sits at this machine. Behind a proxy he may be anywhere. */
const isFromThisMachine = (http: Context) =>
  !http.req.header('X-Forwarded-For') && /^(::1$|127\.|::ffff:127\.)/.test(callerAddress(http))

/** Refuses callers on other machines, for routes that let their caller act as anybody. */
export function refuseOtherMachines(http: Context) {
  refuseUnless(isFromThisMachine(http), '请在运行后端的电脑上打开', 403)
}

/**
 * Serves `development/…`, for what otherwise only a user's phone or another company sees. Only this machine may open
 * it. A refusal shows as a page that leads back.
 */
export function developmentRoute(path: string, handler: Handler, method: Method = 'get') {
  route(method, `development/${path}`, async (http, next) => {
    refuseOtherMachines(http)
    try {
      return await handler(http, next)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return http.html(htmlPage(error.message, html`<a href="">返回</a>`), error.status)
    }
  })
}
