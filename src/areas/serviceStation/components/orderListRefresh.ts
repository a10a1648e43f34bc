import { watch } from 'vue'
import type { PagedList } from '@/kit/list/usePagedList'
import { onBackPress, onShow } from '@/runtime/lifecycle'
import { topPage } from '@/runtime/stack'

let needRefreshOrderList = true

/** For an order's detail: going back from it leaves the list below as it is. */
export const spareListOnBack = () => onBackPress(() => void (needRefreshOrderList = false))

/** Loads a list of orders again whenever it shows, unless the user comes straight back from a detail that spares it. */
export function refreshOrdersOnShow(list: Pick<PagedList, 'status' | 'refresh'>) {
  let moves = 0
  watch(topPage, () => moves++, { flush: 'sync' })

  onShow(() => {
    const isSpared = !needRefreshOrderList && moves === 2 // there and back
    needRefreshOrderList = true
    moves = 0
    if (!isSpared && list.status !== 'refresh') void list.refresh() // a submission has begun to load it already
  })
}
