import { isPlainObject, mapValues, pickBy } from 'es-toolkit'
import { isSame } from './merging'

// Identity numbers are never stored on the phone. In a draft, a number that the user has changed is "", and has to be typed
// again. An unchanged one is left out, and comes from the record again.

const isSecret = (field: string) => /idCard|^idNo$/i.test(field)

/** What was typed, for a draft. */
export function withoutSecrets(typed: any, loaded: any = typed): any {
  if (Array.isArray(typed)) return typed.map(entry => withoutSecrets(entry))
  if (!isPlainObject(typed)) return typed
  return mapValues({ ...loaded, ...typed }, (_, field: string) => {
    const [now, before] = [typed[field], loaded?.[field]]
    if (!isSecret(field)) return withoutSecrets(now, before)
    return isSame(now, before) ? undefined : ''
  })
}

/** What a draft holds, with the identity numbers of the record. */
export function withSecrets(kept: any, record: any): any {
  if (!isPlainObject(kept) || !isPlainObject(record)) return kept
  const missing = pickBy(record, (_, field) => isSecret(field) && kept[field] === undefined)
  return { ...mapValues(kept, (value, field) => withSecrets(value, record[field])), ...missing }
}
