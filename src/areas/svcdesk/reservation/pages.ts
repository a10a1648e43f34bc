import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/reservation', {
  detail: { title: '预约单详情', query: query<{ appointmentOrderId?: string }>() },
  index: { title: '预约单' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
