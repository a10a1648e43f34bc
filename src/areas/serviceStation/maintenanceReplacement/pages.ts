import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/maintenanceReplacement', {
  detail: { title: '维修换件详情', view: () => import('./detail.vue') },
  index: {
    title: '维修换件',
    view: () => import('./index.vue'),
    menu: { code: 'maintenanceReplacement', audience: homeStations, icon: 'scan-barcode', tone: 'green' },
  },
  scanCode: {
    title: '维修换件',
    view: () => import('./scanCode.vue'),
    query: query<{
      title?: string
      type?: string
      id?: string
      workOrderId?: string
      busiDeliverId?: string
    }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
