import { isPlainObject, sortKeys } from 'es-toolkit'
import { isTooLarge, tooLargeTexts, type ServerError } from '@/api/operation'
import { textOf } from '@/device/http'
import { say } from '@/runtime/say'

const givenFields = (params: unknown) =>
  Object.entries(params ?? {}).filter(([, value]) => value !== undefined && value !== null)

/** A record as a query or a form's body, without its empty fields. */
export const encodeParams = (params: unknown) =>
  new URLSearchParams(givenFields(params).map(([key, value]) => [key, String(value)])).toString()

/** A restored form may hold its fields in another order. Sorted, what is sent again has the same text. */
const withSortedFields = (_: string, value: unknown) => (isPlainObject(value) ? sortKeys(value) : value)

/** The body of a request, with its type. Files make it a multipart form, whose type the HTTP client sets. */
export function pack(params: unknown, form?: boolean): { type?: string; body: string | FormData } {
  if (form) return { type: 'application/x-www-form-urlencoded', body: encodeParams(params) }
  const fields = givenFields(params)
  if (!fields.some(([, value]) => value instanceof Blob))
    return { type: 'application/json', body: JSON.stringify(params ?? {}, withSortedFields) }
  if (fields.some(([, value]) => value instanceof Blob && isTooLarge(value)))
    throw { message: say(...tooLargeTexts) } satisfies ServerError
  const body = new FormData()
  for (const [name, value] of fields) body.append(name, value)
  return { body }
}

/** Servers write null for a missing value, or leave the field out. Callers get it left out. */
function withoutNull(this: unknown, _name: string, value: unknown) {
  return value !== null || Array.isArray(this) ? value : undefined
}

export async function readBody(response: Response) {
  const text = await textOf(response)
  try {
    return text ? JSON.parse(text, text.includes('null') ? withoutNull : undefined) : undefined
  } catch {
    return text
  }
}
