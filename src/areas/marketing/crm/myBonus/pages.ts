import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/myBonus', {
  detail: { title: '提奖详情', query: query<{ id: string }>() },
  index: { title: '我的提奖' },
  myCostPool: { title: '费用池详情' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
