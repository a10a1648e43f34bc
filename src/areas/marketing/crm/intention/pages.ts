import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/intention', {
  detail: { title: '意向详情', query: query<{ id: string }>() },
  index: { title: '意向列表' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
