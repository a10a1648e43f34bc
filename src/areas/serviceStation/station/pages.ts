/*
 * Declares the detail and index pages under /serviceStation/station, each with a view that is
 * imported on demand and the type of its query. The default export carries these definitions, and
 * the module augmentation merges their addresses into the runtime's Addresses interface.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/station', {
  detail: {
    title: '服务站详情',
    view: () => import('./detail.vue'),
    query: query<{
      id?: string
      subFranchiseeId?: string
      stationType?: string
      franchiseeType?: string
      workerOrderId?: string
      workerOrderType?: string
      ifCheckOrder?: string
      checkOrderId?: string
      taskCode?: string
      ifSure?: string
    }>(),
  },
  index: {
    title: '服务站',
    view: () => import('./index.vue'),
    query: query<{
      id?: string
      orderNo?: string
      orderType?: string
      ifCheckOrder?: string
      checkOrderId?: string
      taskCode?: string
      ifSure?: string
    }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
