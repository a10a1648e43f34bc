/**
 * Lays a record from the server over a page's defaults, as a new record. Null takes the default; records and
 * lists are merged entry by entry; keys that only the server knows come last.
 */
export function mergeData<T>(record: unknown, defaults: T): T
export function mergeData(record: any, defaults: any) {
  if (record === null) return defaults
  if (typeof record !== 'object') return record
  const known = Object(defaults) === defaults ? defaults : {}
  const merged: any = Array.isArray(record) ? [] : {}
  for (const key of Object.keys(known)) {
    merged[key] = Object.hasOwn(record, key) ? mergeData(record[key], known[key]) : known[key]
  }
  for (const key of Object.keys(record)) {
    if (!Object.hasOwn(merged, key)) merged[key] = record[key]
  }
  return merged
}
