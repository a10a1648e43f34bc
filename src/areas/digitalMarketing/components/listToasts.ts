import { watch } from 'vue'
import type { PagedList } from '@/kit/list/usePagedList'
import { toast } from '@/runtime/feedback'
import { onPullDownRefresh, onReachBottom } from '@/runtime/lifecycle'

/** Says so when a pull has brought fresh rows. */
export function tellRefreshed(list: PagedList) {
  let pulled: { before: unknown } | undefined
  onPullDownRefresh(() => (pulled = { before: list.answer }))
  watch(
    () => list.status === 'loading' || list.status === 'refresh',
    isBusy => {
      if (isBusy) return
      if (pulled && list.answer && list.answer !== pulled.before) toast('数据刷新完毕')
      pulled = undefined
    },
  )
}

/** Says so when the user scrolls on at the end. */
export const tellEnd = (list: PagedList) =>
  onReachBottom(() => list.status === 'nomore' && toast('数据加载完毕'))
