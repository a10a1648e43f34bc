import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/orderAssistance', {
  detail: { title: '拜访详情', query: query<{ id: string }>() },
  index: { title: 'B岗协助工单' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
