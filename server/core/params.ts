import type { Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type { Declaration, Method } from '@/api/operation'
import { isDay } from './clock'
import { isPlain, withShortIds } from './plain'
import { Refusal } from './refusal'
import { fit, Misfit, type Shape } from './shape'

interface Declared {
  method: Method
  path: string
  declaration: Declaration
  /** See `shapePlugin.ts`. */
  shape?: string
}

export function shapeOf({ path, shape }: Pick<Declared, 'path' | 'shape'>): Shape {
  if (!shape) throw new Error(`${path} must be declared in src/api`)
  return JSON.parse(shape)
}

/** The limit for a body with a file. */
const mostMegabytes = 51

export function limitBody(http: Context, megabytes = mostMegabytes) {
  const onError = () => {
    throw new Refusal(`请求内容不能超过${megabytes}MB`, 413)
  }
  return bodyLimit({ maxSize: megabytes * 1024 * 1024, onError })(http, async () => {})
}

/**
 * Puts `root` before the paths of this back-end's files and pages, in place of any origin. Records keep them without
 * one. In answers, `root` is the address under which the app reaches this back-end.
 */
export const withRoot = (text: string, root = '/shopApiPrefix/') =>
  text.replace(/(https?:\/\/[^/\s"\\]+)?\/shopApiPrefix\//g, () => root)

/**
 * The body of a request. `allText` is true for queries and forms, which hold nothing but texts and files. A form is a
 * text that begins like "name=".
 */
async function bodyOf({ req }: Context): Promise<{ body: unknown; allText: boolean }> {
  if (req.header('Content-Type')?.startsWith('multipart/'))
    return { body: await req.parseBody(), allText: true }
  const text = req.method === 'GET' ? '' : await req.text()
  return /^([^\s{["=]+=|$)/.test(text)
    ? { body: Object.fromEntries(new URLSearchParams(text)), allText: true }
    : { body: JSON.parse(withRoot(text)), allText: false }
}

/** A limit for the values of some fields, by their names. Empty values are the handler's to refuse. */
interface Limit {
  fields: RegExp
  fits: (text: string) => boolean
  complaint: string
}
/** The tags of formatted text count, too. */
const length: Limit = { fields: /^/, fits: text => text.length <= 20_000, complaint: '内容不能超过20000字' }
/** A text that looks like a day, or like a day with a time, has to be in the calendar. */
const day: Limit = {
  fields: /^/,
  fits: text => !/^\d{4}-\d\d-\d\d([ T]\d\d:\d\d.{0,15})?$/.test(text) || isDay(text),
  complaint: '日期不正确',
}
const figure: Limit = {
  fields: /(amount|price|money|fee|cost|quantity)$/i,
  fits: text => !(Math.abs(Number(text)) >= 100_000_000_000),
  complaint: '数值过大',
}
const mileage: Limit = {
  fields: /[mM]ileage$/,
  fits: text => !(Number(text) >= 10_000_000),
  complaint: '里程数过大',
}
/**
 * Allows numbers with an extension, from abroad, or masked as "138****8000". Those pasted from a phone's contacts have
 * invisible marks around them. A field like `nameOrPhone` is for searching, and takes any text.
 */
const phone: Limit = {
  fields: /^(phone|tel|telephone)$|[a-z](?<!Or)(Phone|Tel)(Num|\d)?$/,
  fits: text => /^[-+*.()（）#/,，、;；转\s\p{Cf}\d]{3,40}$/u.test(text),
  complaint: '请输入正确的电话号码',
}

const limitsOf = ({ method, declaration: { megabytes, anyPhone } }: Declared) => [
  day,
  figure,
  mileage,
  ...(megabytes ? [] : [length]), // a file travels as text
  ...(anyPhone || method === 'get' ? [] : [phone]),
]

function checkValues(value: unknown, limits: Limit[], name = '') {
  if (typeof value === 'object' && value) {
    for (const [key, one] of Object.entries(value))
      checkValues(one, limits, Array.isArray(value) ? name : key)
  } else if (value || value === 0) {
    const broken = limits.find(({ fields, fits }) => fields.test(name) && !fits(String(value)))
    if (broken) throw new Refusal(broken.complaint)
  }
}

/**
 * The parameters from a request's query, body and path. A request that doesn't fit the declared types or the limits is
 * refused.
 */
export async function paramsOf(http: Context, operation: Declared) {
  const shape = shapeOf(operation)
  const { megabytes = /:"file"/.test(operation.shape!) ? mostMegabytes : 1 } = operation.declaration
  await limitBody(http, megabytes)
  const { body, allText } = await bodyOf(http).catch(() => {
    throw new Refusal('请求内容无法解析')
  })
  let sent: any = body
  if (typeof body === 'object' && !Array.isArray(body)) {
    sent = { ...http.req.query(), ...body, ...http.req.param() }
    const [pageNum, pageSize] = operation.declaration.paging ?? []
    if (pageNum && pageSize) Object.assign(sent, { pageNum: sent[pageNum], pageSize: sent[pageSize] })
  }
  const params = fit(shape, isPlain(http) ? withShortIds(sent) : sent, allText)
  if (params instanceof Misfit) throw new Refusal(params.message)
  checkValues(params, limitsOf(operation))
  return params
}
