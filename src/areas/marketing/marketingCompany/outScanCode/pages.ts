/*
 * Registers the pages for letting trucks out at the gate, from the scan to the confirmation, the
 * feedback and the history. Just the scan page has a menu entry, under a shorter name than its
 * title; the views are loaded on demand.
 */
import { deliveryStaff } from '@/api/marketing/deliveryOperation'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/outScanCode', {
  OutInfoDetail: {
    title: '主机出门信息详情',
    view: () => import('./OutInfoDetail.vue'),
    query: query<{ exactQuery?: string }>(),
  },
  confirmOutInfo: {
    title: '主机出门信息确认',
    view: () => import('./confirmOutInfo.vue'),
    query: query<{ exactQuery?: string }>(),
  },
  exceptionFeedback: { title: '主机出门异常反馈', view: () => import('./exceptionFeedback.vue') },
  index: {
    title: '主机出门扫描',
    view: () => import('./index.vue'),
    menu: {
      code: 'gateDispatch',
      audience: deliveryStaff,
      icon: 'scan-line',
      tone: 'blue',
      name: '主机出门',
    },
  },
  outHistory: { title: '主机出门历史记录', view: () => import('./outHistory.vue') },
})
export default pages

declare module '@/runtime/pages' {
  // Makes these paths and their queries known to the type checker.
  interface Addresses extends AddressesOf<typeof pages> {}
}
