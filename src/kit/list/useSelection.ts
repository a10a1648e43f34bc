import { computed, reactive, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import type { PagedList } from './usePagedList'

/**
 * The rows that the user has ticked in a list, in the order of ticking. Rows that a search hides stay ticked. A row that no
 * longer exists, or can't be ticked any more, is removed when the list loads again.
 */
export function useSelection<Row extends object>(
  list: MaybeRefOrGetter<PagedList<Row> | undefined>,
  key: keyof Row,
  canBeTicked: (row: Row) => boolean = () => true,
) {
  const ticked = shallowRef<Row[]>([])
  const has = (row: Row) => ticked.value.some(one => one[key] === row[key])
  const toggle = (row: Row) =>
    (ticked.value = has(row) ? ticked.value.filter(one => one[key] !== row[key]) : [...ticked.value, row])

  const offered = () => toValue(list)?.rows.filter(canBeTicked) ?? []
  /** For a checkbox "全选": whether all visible rows are ticked. Hidden rows aren't changed. */
  const all = computed({
    get: () => offered().length > 0 && offered().every(has),
    set: isTicked =>
      offered()
        .filter(row => has(row) !== isTicked)
        .forEach(toggle),
  })

  /** The position of each row when the list was last loaded. A new search clears them. */
  const places = new Map<unknown, number>()

  watch(
    () => [toValue(list)?.answer, toValue(list)?.rows.length],
    () => {
      const { rows, answer, status } = toValue(list)!
      if (!answer) return places.clear()
      const now = new Map(rows.map(row => [row[key], row]))
      // A reload may load fewer pages, so a row that lay further down may still exist.
      const reach = status === 'nomore' ? Infinity : rows.length
      const isGone = (row: Row) => !now.has(row[key]) && (places.get(row[key]) ?? Infinity) < reach
      ticked.value = ticked.value
        .filter(row => !isGone(row))
        .map(row => now.get(row[key]) ?? row)
        .filter(canBeTicked)
      rows.forEach((row, place) => places.set(row[key], place))
    },
  )
  return reactive({ rows: ticked, has, toggle, all })
}
