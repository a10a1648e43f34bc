import { perDataSet } from './dataSet'
import { frozen, type Rows } from './rows'

/** The collections that were read, each with the count of its changes at that time. */
type Reads = Map<Rows<any>, number>

/** What has been read for the value that `derived` is working out. */
let reads: Reads | undefined

/** Notes that records are read. Collections call this each time. */
export function trackRead<T extends object>(rows: Rows<T>) {
  if (reads && !reads.has(rows)) reads.set(rows, rows.changeCount)
  return rows
}

/** Runs the work, and notes in `into` which collections it reads. */
function noteReads<T>(into: Reads, work: () => T) {
  const outer = reads
  reads = into
  try {
    return work()
  } finally {
    reads = outer
  }
}

/**
 * A value that follows from records alone, kept until one of the collections that it was worked out from changes:
 * `derived('holds', () => …)`.
 */
export function derived<T>(name: string, workOut: () => T) {
  const known = perDataSet(`derived ${name}`, () => ({}) as { value: T; from?: Reads })
  const isCurrent = (from?: Reads) =>
    from && [...from].every(([rows, changes]) => rows.changeCount === changes)
  return () => {
    const kept = known()
    while (!isCurrent(kept.from)) {
      const from: Reads = new Map()
      const value = frozen(noteReads(from, workOut)) // may make demo records, which changes the collections again
      Object.assign(kept, { value, from })
    }
    for (const rows of kept.from!.keys()) trackRead(rows)
    return kept.value
  }
}
