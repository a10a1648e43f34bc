import { toRaw } from 'vue'

const keys = new WeakMap<object, symbol>()

/**
 * A `key` for records without an id. Their position wouldn't do: after deleting one, the next would get the state of its
 * controls.
 */
export function keyOf(record: object) {
  const raw = toRaw(record)
  if (!keys.has(raw)) keys.set(raw, Symbol())
  return keys.get(raw)
}
