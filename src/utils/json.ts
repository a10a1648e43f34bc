import { isPlainObject } from 'es-toolkit'

function parse(text: unknown): unknown {
  try {
    return JSON.parse(String(text))
  } catch {
    return undefined
  }
}

/** Reads an object from JSON text. Returns an empty one if it is missing or invalid. */
export function readRecord<Fields = Record<string, unknown>>(text: unknown): Partial<Fields> {
  const value = parse(text)
  return isPlainObject(value) ? (value as Partial<Fields>) : {}
}

/** Reads a list from JSON text. Returns an empty one if it is missing or invalid. */
export function readList<Item>(text: unknown): Item[] {
  const value = parse(text)
  return Array.isArray(value) ? value : []
}
