import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/myCustomer', {
  create: { title: '新增客户' },
  detail: { title: '我的客户详情', query: query<{ id: string }>() },
  index: { title: '我的客户' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
