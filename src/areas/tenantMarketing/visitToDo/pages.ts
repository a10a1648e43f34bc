import { definePages, query } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/visitToDo', {
  details: { title: '拜访待办详情', query: query<{ id?: string; customerId?: string }>() },
  list: { title: '拜访待办' },
  visitList: { title: '拜访列表' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
