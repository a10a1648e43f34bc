/*
 * Registers the payment order list, which has a menu entry, and the invoice page under one prefix.
 * Views load on demand, and the declaration at the end adds the addresses to the runtime's types.
 */
import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/servicePaymentOrder', {
  index: {
    title: '服务支付订单',
    view: () => import('./index.vue'),
    menu: { code: 'servicePaymentOrder', audience: homeStations, icon: 'receipt-text', tone: 'green' },
  },
  showInvoice: {
    title: '发票',
    view: () => import('./showInvoice.vue'),
    query: query<{ id?: string; busiType?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
