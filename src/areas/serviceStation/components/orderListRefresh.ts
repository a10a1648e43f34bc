import { watch } from 'vue'
import { lastSubmission } from '@/kit/page/sending'
import { onBackPress, onHide, onShow } from '@/runtime/lifecycle'
import { topPage } from '@/runtime/stack'
import { shared } from '@/store/shared'

/** For an order's detail: going back from it asks the list below not to load again. */
export const spareListOnBack = () => onBackPress(() => void (shared.needRefreshOrderList = false))

/**
 * A list of orders loads again whenever it shows, unless a detail has asked it not to. That counts only if the user
 * has just looked: at that one page, and without sending anything.
 */
export function refreshOrdersOnShow(refresh: () => unknown) {
  let moves = 0
  let sentBefore = lastSubmission()
  watch(topPage, () => moves++, { flush: 'sync' })
  onHide(() => (sentBefore = lastSubmission()))

  onShow(() => {
    const hasSent = lastSubmission() !== sentBefore
    const isSpared = !shared.needRefreshOrderList && !hasSent && moves === 2 // there and back
    shared.needRefreshOrderList = true
    moves = 0
    if (!isSpared) refresh()
  })
}
