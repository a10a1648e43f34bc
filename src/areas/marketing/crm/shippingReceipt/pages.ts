import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/shippingReceipt', {
  create: { title: '创建车辆签收单' },
  detail: {
    title: '车辆签收单详情',
    query: query<{ id?: string; receiptStatus?: string; contractId?: string; auditFlowId?: string }>(),
  },
  index: { title: '车辆签收单' },
  shipping: { title: '发运在途信息', query: query<{ list?: string }>() },
  shippingMap: { title: '车辆轨迹', query: query<{ id?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
