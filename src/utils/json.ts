import { isPlainObject } from 'es-toolkit'

function parse(text: unknown): unknown {
  try {
    return JSON.parse(String(text))
  } catch {
    return undefined
  }
}

/** A record that travels as JSON text, in an address or in a field. A missing or broken one counts as empty. */
export function readRecord<Fields = Record<string, unknown>>(text: unknown): Partial<Fields> {
  const value = parse(text)
  return isPlainObject(value) ? (value as Partial<Fields>) : {}
}

/** The same for a list. */
export function readList<Item>(text: unknown): Item[] {
  const value = parse(text)
  return Array.isArray(value) ? value : []
}
