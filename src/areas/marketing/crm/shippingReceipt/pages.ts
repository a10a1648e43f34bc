import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/shippingReceipt', {
  create: { title: '创建车辆签收单', view: () => import('./create.vue') },
  detail: {
    title: '车辆签收单详情',
    view: () => import('./detail.vue'),
    query: query<{ id?: string; receiptStatus?: string; contractId?: string; auditFlowId?: string }>(),
  },
  index: {
    title: '车辆签收单',
    view: () => import('./index.vue'),
    menu: { code: 'shippingReceipts', audience: salesForce, icon: 'clipboard-check', tone: 'green' },
  },
  shipping: {
    title: '发运在途信息',
    view: () => import('./shipping.vue'),
    query: query<{ list?: string }>(),
  },
  shippingMap: {
    title: '车辆轨迹',
    view: () => import('./shippingMap.vue'),
    query: query<{ id?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
