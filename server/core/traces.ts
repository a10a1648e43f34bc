import { groupBy, isEqual, omit, pick } from 'es-toolkit'
import { collectionOf, mayName, transaction, usedCollections, writtenSoFar } from './database'

/** What has been done to one record: its changed fields, or all of one that came or went. */
export interface Trace {
  kind: string
  id: number
  before?: Record<string, unknown>
  after?: Record<string, unknown>
}

/** What the transaction has changed so far. Writing a record as it stands changes nothing. */
export function traces(): Trace[] {
  const changes = groupBy(writtenSoFar(), ({ kind, id }) => `${kind} ${id}`)
  return Object.values(changes).flatMap(all => {
    const { kind, id } = all[0]
    const before: Trace['before'] = all[0].before && { ...all[0].before }
    const after: Trace['after'] = all.at(-1)!.after && { ...all.at(-1)!.after }
    if (!before || !after) return before || after ? [{ kind, id, before, after }] : []
    const names = Object.keys({ ...before, ...after }).filter(name => !isEqual(before[name], after[name]))
    return names.length ? [{ kind, id, before: pick(before, names), after: pick(after, names) }] : []
  })
}

/** Whether the record is as the trace says, at least in the changed fields. */
function isAs(fields: Trace['before'], { kind, id, before, after }: Trace) {
  const record = collectionOf(kind)?.get(id)
  if (!record || !fields) return !record && !fields
  const names = Object.keys({ ...before, ...after, ...(!(before && after) && record) })
  return names.every(name => isEqual(record[name] ?? null, fields[name] ?? null))
}

/** The field that tells how far a record has come, by its kind. */
export const stateFields = new Map<string, string>()

/**
 * Whether all is again as it was: a mark that was set and taken away, an entry that was made and deleted. Of what was moved
 * on, the state tells, though that may be at another time by now, or by somebody else.
 */
export function isUndone(did: Trace[]) {
  const moved = did.flatMap(({ kind, id, before, after }) => {
    const state = stateFields.get(kind)
    return before && after && state && state in before
      ? [collectionOf(kind)?.get(id)?.[state] === before[state]]
      : []
  })
  return moved.length ? moved.every(Boolean) : did.every(one => isAs(one.before, one))
}

function restore(did: Trace[]) {
  if (!did.every(trace => isAs(trace.after, trace))) return false
  for (const { kind, id, before, after } of did) {
    const records = collectionOf(kind)!
    const others = after && omit({ ...records.get(id) }, Object.keys(after))
    records.restore(id, before && { ...others, ...before })
  }
  return true
}

export const madeIn = (did: Trace[]) => did.filter(one => !one.before).map(one => one.id)

/** Whether a field such as `customerId` or `noteIds` holds one of the ids, at any depth. */
export const names = (value: unknown, ids: number[], field = ''): boolean =>
  typeof value === 'object'
    ? Object.entries(value ?? {}).some(([name, held]) =>
        names(held, ids, Array.isArray(value) ? field : name),
      )
    : ids.includes(Number(value)) && /(^i|I)d(s|[A-Z]|$)/.test(field)

const areNamed = (ids: number[], log: string) =>
  usedCollections().some(
    records => records.kind !== log && records.find(one => mayName(one, Math.min(...ids)) && names(one, ids)),
  )

/**
 * Undoes what transactions have done, the last one first, or nothing where somebody has gone on with any of it. He may
 * have left what was `made` as it is, and name it: a visit its customer. Only the `log` of what was done may do so.
 */
export function takeBack(transactions: Trace[][], made: number[], log: string) {
  const stays = new Error('somebody has gone on with it')
  try {
    transaction(() => {
      if (!transactions.every(restore) || (made.length && areNamed(made, log))) throw stays
    })
    return true
  } catch (error) {
    if (error === stays) return false
    throw error
  }
}
