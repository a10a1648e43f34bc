import { orderBy, partition, sortBy } from 'es-toolkit'
import { asRead, containsText } from '@/utils/format'

/** One page of a list. `shown` makes a record into a row. */
export function pageOf<T, Row = T>(
  records: readonly T[],
  { pageNum, pageSize }: { pageNum?: number | string; pageSize?: number | string },
  shown = (record: T) => record as unknown as Row,
) {
  const size = Math.max(1, Number(pageSize) || 20)
  const start = (Math.max(1, Number(pageNum) || 1) - 1) * size
  return { list: records.slice(start, start + size).map(record => shown(record)), total: records.length }
}

/** Whether a search finds its keyword in one of the texts. No keyword finds everything. */
export const finds = (keyword: string | null | undefined, ...texts: (string | null | undefined)[]) =>
  !asRead(keyword ?? '') || texts.some(text => text && containsText(text, keyword!))

/**
 * For `sort`: the latest first, by a field with a time. Of two with the same time, the one stored later comes first.
 */
export const latestBy =
  <Field extends string>(field: Field) =>
  (a: { id: number } & Record<Field, string>, b: { id: number } & Record<Field, string>) =>
    b[field].localeCompare(a[field]) || b.id - a.id
export const latestFirst = latestBy('createTime')

/** Records that wait come first, the earliest `due` on top. The others follow, those that `ended` last on top. */
export function dueFirst<Record extends { id: number }>(
  records: readonly Record[],
  waits: (record: Record) => boolean,
  due: (record: Record) => string | number,
  ended = due,
) {
  const [waiting, rest] = partition(records, waits)
  return [...sortBy(waiting, [due, 'id']), ...orderBy(rest, [ended, 'id'], ['desc', 'desc'])]
}
