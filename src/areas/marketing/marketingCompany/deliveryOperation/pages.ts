/*
 * Registers the pages for dispatching trucks under one path, with their titles, menu entry and
 * queries. The views are imported on demand, so that a page's code is loaded when it is opened.
 * The form for new sheets declares no query, as its trucks come through a handover.
 */
import { deliveryStaff } from '@/api/marketing/deliveryOperation'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/deliveryOperation', {
  detail: {
    title: '权证签收单图片详情',
    view: () => import('./detail.vue'),
    query: query<{ vin?: string; id?: string }>(),
  },
  index: {
    title: '发运发车',
    view: () => import('./index.vue'),
    menu: { code: 'deliveryList', audience: deliveryStaff, icon: 'truck', tone: 'teal' },
  },
  noDelivery: { title: '暂不发车', view: () => import('./noDelivery.vue'), query: query<{ vin?: string }>() },
  reuploadReceiptForm: { title: '重新上传权证签收单', view: () => import('./reuploadReceiptForm.vue') },
  sentCarsDetails: {
    title: '发运发车详情',
    view: () => import('./sentCarsDetails.vue'),
    query: query<{ vin?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  // Merges the pages into the shared type of addresses.
  interface Addresses extends AddressesOf<typeof pages> {}
}
