import { definePages, query } from '@/runtime/pages'

const pages = definePages('/gcustomer/visit/comm', {
  details: { title: '拜访详情', query: query<{ id?: string; isAdd?: boolean }>() },
  newDetail: { title: '拜访详情', query: query<{ id: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
