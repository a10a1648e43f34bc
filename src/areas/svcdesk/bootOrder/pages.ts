import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/bootOrder', {
  detail: { title: '交机单详情', query: query<{ id: string }>() },
  edit: { title: '交机单', query: query<{ id?: string }>() },
  index: { title: '交机单列表' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
