import { orderBy, partition, sortBy } from 'es-toolkit'
import { asRead, containsText } from '@/utils/format'

/** One page of a list. `shown` makes the rows of those records that are on it. */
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

/** For `sort`: the latest first, by the field that says when. Of two at the same time, the one that was stored later. */
export const latestBy =
  <Field extends string>(field: Field) =>
  (a: { id: number } & Record<Field, string>, b: { id: number } & Record<Field, string>) =>
    b[field].localeCompare(a[field]) || b.id - a.id
export const latestFirst = latestBy('createTime')

/** What waits comes first, in the order in which it is due; of the rest, the latest. */
export function dueFirst<Record extends { id: number }>(
  records: readonly Record[],
  waits: (record: Record) => boolean,
  due: (record: Record) => string | number,
  over = due,
) {
  const [waiting, rest] = partition(records, waits)
  return [...sortBy(waiting, [due, 'id']), ...orderBy(rest, [over, 'id'], ['desc', 'desc'])]
}
