/*
 * Registers the pages for choosing, viewing and rating a station under one prefix. Views load on
 * demand, and the success page takes no query.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/serviceStand', {
  detail: {
    title: '服务站详情',
    view: () => import('./detail.vue'),
    query: query<{
      /**
       * All values are optional strings, so callers convert ids. The names shared with the index
       * page's query have to keep the same spelling in both.
       */
      id?: string
      typeUrl?: string
      isFalg?: string
      subFranchiseeId?: string
      stationType?: string
      franchiseeType?: string
    }>(),
  },
  evaluate: { title: '服务评价', view: () => import('./evaluate.vue'), query: query<{ id?: string }>() },
  evaluateList: {
    title: '评价列表',
    view: () => import('./evaluateList.vue'),
    query: query<{ stationId?: string }>(),
  },
  index: {
    title: '选择服务站',
    view: () => import('./index.vue'),
    query: query<{ franchiseeType?: string; typeUrl?: string; isFalg?: string }>(),
  },
  success: { title: '预约成功', view: () => import('./success.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
