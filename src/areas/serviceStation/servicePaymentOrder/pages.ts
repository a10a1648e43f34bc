import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/servicePaymentOrder', {
  index: { title: '服务支付订单' },
  showInvoice: { title: '发票', query: query<{ id?: string; busiType?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
