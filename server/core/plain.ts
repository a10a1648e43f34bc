import { isPlainObject, omit } from 'es-toolkit'
import type { Context } from 'hono'
import type { Operation } from '@/api/operation'

/**
 * With `npm run check -- … --plain`, this back-end plays a server that knows only what is agreed on: it neither takes
 * nor sends the fields marked `@extra` in `src/api`, and lacks the operations with this mark. It leaves out empty
 * values, writes numbers as texts, puts an answer under `data` where that may be, and runs a repeated request again. A
 * story that looks into the records itself still gets whole answers.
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

/** A plain server puts an answer that may come in any wrapping under `data`, and of a page only its rows. */
export function wrapped({ declaration, lists = [] }: Operation<any, any>, answer: any) {
  if (!declaration.anyWrapping || answer === undefined) return answer
  if (!lists.includes('list')) return { data: answer }
  const { list: data, ...fields } = answer
  return { ...fields, data }
}

/** For `JSON.stringify`: leaves out null and empty lists, and writes numbers as texts. */
export function written(name: string, value: unknown) {
  if (typeof value === 'number') return `${value}`
  return name && (value === null || (Array.isArray(value) && !value.length)) ? undefined : value
}
