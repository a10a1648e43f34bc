import { isPlainObject, mapValues, omit } from 'es-toolkit'
import type { Context } from 'hono'
import type { Declaration, Operation } from '@/api/operation'

/**
 * With `npm run check -- … --plain`, this back-end plays a server that knows only what is agreed on: it neither takes
 * nor sends the fields marked `@extra` in `src/api`, and lacks the operations with this mark. It leaves out empty
 * values, writes numbers as texts, has ids of 19 digits, puts all answers into an envelope, refuses with HTTP 200, and
 * runs a repeated request again. A story that looks into the records itself still gets whole answers.
 */
export const isPlain = ({ req }: Context) => Boolean(process.env.KORVEL_PLAIN) && !req.header('x-whole')

function without(value: any, [name, ...rest]: string[]): any {
  if (Array.isArray(value)) return value.map(one => without(one, [name, ...rest]))
  if (!isPlainObject(value)) return value
  return rest.length ? { ...value, [name]: without(value[name], rest) } : omit(value, [name])
}

/** Whether a plain server lacks the whole operation. */
export const isMissing = ({ path, missingIn = [] }: { path: string; missingIn?: string[] }) =>
  missingIn.some(place => path.replace(/^\//, '').startsWith(place))

/** The parameters or the answer of an operation without its extras, which `shapePlugin.ts` has found. */
export const withoutExtras = <T>({ extras = [] }: { path: string; extras?: string[] }, value: T): T =>
  extras.reduce((left, place) => without(left, place.split('.')), value)

/** Of a page that may come in any wrapping, a plain server puts only the rows under `data`. */
const isSpread = ({ declaration, lists = [] }: Operation<any, any>) =>
  declaration.anyWrapping && lists.includes('list')

/** A plain server puts each answer into an envelope, also where none is agreed on, and so refuses with HTTP 200. */
export function envelopeOf(operation: Operation<any, any>): Declaration {
  const { declaration, traits = [] } = operation
  if (declaration.okCode !== undefined) return declaration
  const flat = isSpread(operation) || traits.includes('envelope') || undefined
  return { ...declaration, okCode: 200, flat }
}

/** What a plain server puts into the envelope. */
export function wrapped(operation: Operation<any, any>, answer: any) {
  if (typeof answer === 'number') return longId(answer) // a new record's
  if (!isSpread(operation)) return answer
  const { list: data, ...fields } = answer
  return { ...fields, data }
}

const longIdStart = '18765432100000'
/** This back-end's records have ids of five digits. Others are codes that the app knows, such as a city's. */
const longId = (id: unknown) => (/^[1-9]\d{4}$/.test(String(id)) ? longIdStart + id : id)

/** For `JSON.stringify`: a plain server's ids have 19 digits. */
export function withLongIds(name: string, value: unknown) {
  if (!/(^i|I)ds?$/.test(name)) return value
  return Array.isArray(value) ? value.map(longId) : longId(value)
}

/** Gives ids that have come back their five digits again. */
export function withShortIds(value: any): any {
  if (typeof value === 'string') return value.replaceAll(longIdStart, '')
  if (Array.isArray(value)) return value.map(withShortIds)
  return isPlainObject(value) ? mapValues(value, withShortIds) : value
}

/** For `JSON.stringify`: leaves out null and empty lists, and writes numbers as texts, with long ids. */
export function written(name: string, given: unknown) {
  const value = withLongIds(name, given)
  if (typeof value === 'number') return `${value}`
  return name && (value === null || (Array.isArray(value) && !value.length)) ? undefined : value
}
