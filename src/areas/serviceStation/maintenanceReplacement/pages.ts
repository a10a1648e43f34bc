import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/maintenanceReplacement', {
  detail: { title: '维修换件详情' },
  index: { title: '维修换件' },
  scanCode: {
    title: '维修换件',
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
