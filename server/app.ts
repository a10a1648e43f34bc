import { sortBy } from 'es-toolkit'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { proxy } from 'hono/proxy'
import { installControl } from './core/control'
import { seedAll } from './core/database'
import { translated } from './core/english'
import { Refusal } from './core/refusal'
import './core/samples'
import { routes } from './core/serve'
import { finishDueWork } from './core/slowWork'

export { acceptSocket } from './core/sockets'

// All modules of the subjects are loaded, which adds their handlers.
import.meta.glob(['./*/**/*.ts', '!./core/**', '!**/*.test.ts', '!**/{testing,*randomWork}.ts'], {
  eager: true,
})

/** Servers of other makers, each with the beginning of the paths for which it is asked: see `npm start -- --help`. */
const otherServers = () => (process.env.KORVEL_SERVERS?.split(' ') ?? []).map(one => one.split('='))

/** The local back-end: it answers for every server that the app talks to. */
export function createBackend({ withControl = false } = {}) {
  const app = new Hono()
  app.use(compress())
  if (withControl) installControl(app)
  else seedAll() // a test seeds only what it uses
  app.use((_, next) => finishDueWork().then(next))

  for (const [start, address] of otherServers())
    app.all(`/${start}/*`, ({ req }) => {
      const { pathname, search } = new URL(req.url)
      const headers = { ...req.header(), host: undefined, connection: undefined }
      return proxy(new URL(`.${pathname}${search}`, address), { raw: req.raw, headers })
    })

  // Paths with parameters come last, or they would match requests for fixed paths.
  for (const { method, path, handler } of sortBy([...routes.values()], [one => one.path.includes('{')]))
    app.on(method.toUpperCase(), `/${path.replace(/\{(\w+)\}/g, ':$1')}`, handler)

  app.notFound(context =>
    context.json({ code: 501, message: `${context.req.method} ${context.req.path} has no handler` }, 501),
  )
  app.onError((error, context) => {
    if (error instanceof Refusal) {
      const message = translated(context, error.message)
      return context.json({ ...error.body, message, causeMessage: message }, error.status)
    }
    console.error(error)
    return context.json({ code: 500, message: translated(context, '服务器开小差了，请稍后再试') }, 500)
  })
  return app
}
