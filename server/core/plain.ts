import { isPlainObject, omit } from 'es-toolkit'
import type { Context } from 'hono'

/**
 * `npm run check -- … --plain` tries the app with servers that know only what is agreed on. This back-end then neither takes
 * nor sends what `src/api` marks as an `@extra`, leaves out what is empty, and does again what comes again. A story that
 * looks into the records itself still gets whole answers.
 */
export const isPlain = ({ req }: Context) => Boolean(process.env.KORVEL_PLAIN) && !req.header('x-whole')

function without(value: any, [name, ...rest]: string[]): any {
  if (Array.isArray(value)) return value.map(one => without(one, [name, ...rest]))
  if (!isPlainObject(value)) return value
  return rest.length ? { ...value, [name]: without(value[name], rest) } : omit(value, [name])
}

/** The parameters or the answer of an operation, whose extras `shapePlugin.ts` has found. */
export const withoutExtras = <T>({ extras = [] }: { path: string; extras?: string[] }, value: T): T =>
  extras.reduce((left, place) => without(left, place.split('.')), value)

/** For `JSON.stringify`. */
export const withoutEmpty = (name: string, value: unknown) =>
  name && (value === null || (Array.isArray(value) && !value.length)) ? undefined : value
