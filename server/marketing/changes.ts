import { canDecide } from '@server/core/approvals'
import type { Collection } from '@server/core/database'
import type { Call } from '@server/core/serve'

/**
 * A record that its author may change after the approval. The change lies beside it, also while it is refused or
 * withdrawn, so that all other code reads what was approved.
 */
interface Changeable<T> {
  change?: Partial<T>
}

/** The record as its author works on it. */
export const withChange = <T extends Changeable<T>>(record: T): T => ({ ...record, ...record.change })

/** The record as this person reads it: with its change if he is the author, or is to decide about it. */
export const versionFor = <T extends Changeable<T>>(
  record: T,
  authorId: number,
  requestId: number | undefined,
  { member }: Pick<Call, 'member'>,
) => (authorId === member.id || canDecide(requestId, member) ? withChange(record) : record)

export const changesIn = <T extends Changeable<T>>(
  records: Collection<T>,
  isApproved: (record: T) => boolean,
) => ({
  /** Stores what the author writes, or what has become of it: beside an approved record, else in the record itself. */
  write(id: number, fields: Partial<T>) {
    const record = records.get(id)!
    const change = { ...record.change, ...fields }
    return records.update(id, isApproved(record) ? ({ change } as Partial<T>) : fields)
  },
  /** Takes the change over into the record, if there is one. */
  pass: (id: number, fields: Partial<T>) =>
    records.update(id, { ...records.get(id)!.change, ...fields, change: undefined } as Partial<T>),
})
