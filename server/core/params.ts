import type { Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type { Declaration } from '@/api/operation'
import { Refusal } from './refusal'
import { fit, Misfit, type Shape } from './shape'

interface Declared {
  path: string
  declaration: Declaration
  /** See `shapePlugin.ts`. */
  shape?: string
}

export function shapeOf({ path, shape }: Declared): Shape {
  if (!shape) throw new Error(`${path} must be declared in src/api`)
  return JSON.parse(shape)
}

function limitBody(http: Context, { declaration, shape }: Declared) {
  const { megabytes = /:"file"/.test(shape!) ? 51 : 1 } = declaration
  const onError = () => {
    throw new Refusal(`请求内容不能超过${megabytes}MB`, 413, 413)
  }
  return bodyLimit({ maxSize: megabytes * 1024 * 1024, onError })(http, async () => {})
}

/** Queries and forms hold nothing but texts and files. */
async function bodyOf({ req }: Context): Promise<{ body: unknown; allText: boolean }> {
  if (req.header('Content-Type')?.startsWith('multipart/'))
    return { body: await req.parseBody(), allText: true }
  const text = req.method === 'GET' ? '' : await req.text()
  return /^([^\s{["=]+=|$)/.test(text)
    ? { body: Object.fromEntries(new URLSearchParams(text)), allText: true }
    : { body: JSON.parse(text), allText: false }
}

/** What a request says in its query, its body and its path, as the operation declares it. Or it is refused. */
export async function paramsOf(http: Context, operation: Declared) {
  const shape = shapeOf(operation)
  await limitBody(http, operation)
  const { body, allText } = await bodyOf(http).catch(() => {
    throw new Refusal('请求内容无法解析')
  })
  let sent: any = body
  if (typeof body === 'object' && !Array.isArray(body)) {
    sent = { ...http.req.query(), ...body, ...http.req.param() }
    const [pageNum, pageSize] = operation.declaration.paging ?? []
    if (pageNum && pageSize) Object.assign(sent, { pageNum: sent[pageNum], pageSize: sent[pageSize] })
  }
  const params = fit(shape, sent, allText)
  if (params instanceof Misfit) throw new Refusal(params.message)
  return params
}
