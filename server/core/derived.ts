import { perDataSet } from './dataSet'
import { frozen, type Rows } from './rows'

/** Each with the count of its changes at the time. */
type Reads = Map<Rows<any>, number>

/** Of what `derived` is working out. */
let reads: Reads | undefined

/** For the collections: remembers that these are read. */
export function noted<T extends object>(rows: Rows<T>) {
  if (reads && !reads.has(rows)) reads.set(rows, rows.changes)
  return rows
}

function noting<T>(from: Reads, work: () => T) {
  const outer = reads
  reads = from
  try {
    return work()
  } finally {
    reads = outer
  }
}

/**
 * What follows from records alone, worked out once until one of the collections changes that it has read:
 * `derived('holds', () => …)`.
 */
export function derived<T>(name: string, workOut: () => T) {
  const known = perDataSet(`derived ${name}`, () => ({}) as { value: T; from?: Reads })
  const isCurrent = (from?: Reads) => from && [...from].every(([rows, changes]) => rows.changes === changes)
  return () => {
    const kept = known()
    while (!isCurrent(kept.from)) {
      const from: Reads = new Map()
      const value = frozen(noting(from, workOut)) // which may make demo records
      Object.assign(kept, { value, from })
    }
    for (const rows of kept.from!.keys()) noted(rows)
    return kept.value
  }
}
