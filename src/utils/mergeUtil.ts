/**
 * Returns a new record with the values from the server, and the page's defaults for missing ones and null. Objects and lists
 * are merged entry by entry.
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
