import { computed, shallowRef } from 'vue'
import type { PagedList } from './usePagedList'

/** The one row that the user has ticked in a list. It doesn't count while a search hides it: that is for another row. */
export function useChoice<Row extends object>(list: Pick<PagedList<Row>, 'rows'>, key: keyof Row) {
  const ticked = shallowRef<Row>()
  return computed({
    get: () => ticked.value && list.rows.find(row => row[key] === ticked.value![key]),
    set: (row?: Row) => (ticked.value = row),
  })
}
