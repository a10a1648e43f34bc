import { watch } from 'vue'
import type { PagedList } from '@/kit/list/usePagedList'
import { onBackPress, onShow } from '@/runtime/lifecycle'
import { topPage } from '@/runtime/stack'

let needRefreshOrderList = true

/** For an order's detail: going back from it asks the list below not to load again. */
export const spareListOnBack = () => onBackPress(() => void (needRefreshOrderList = false))

/**
 * A list of orders that stays as it is loads again whenever it shows, unless a detail has asked it not to. That counts
 * only if the user has been at that one page.
 */
export function refreshOrdersOnShow(list: Pick<PagedList, 'status' | 'refresh'>) {
  let moves = 0
  watch(topPage, () => moves++, { flush: 'sync' })

  onShow(() => {
    const isSpared = !needRefreshOrderList && moves === 2 // there and back
    needRefreshOrderList = true
    moves = 0
    if (!isSpared && list.status !== 'refresh') void list.refresh() // after a submission it has begun by itself
  })
}
