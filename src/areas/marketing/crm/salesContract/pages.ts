import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/salesContract', {
  customerOrderSchedule: {
    title: '客户订单进度',
    query: query<{ contractNumber?: string; orderNos?: string }>(),
  },
  details: { title: '销售合同详情', query: query<{ contractId?: string }>() },
  list: { title: '销售合同列表' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
