import { toRaw } from 'vue'

const keys = new WeakMap<object, symbol>()

/**
 * The `key` of a record that has no id yet. With its position as the key, deleting a record would hand what its
 * controls hold, such as a photo on its way, to the next.
 */
export function keyOf(record: object) {
  const raw = toRaw(record)
  if (!keys.has(raw)) keys.set(raw, Symbol())
  return keys.get(raw)
}
