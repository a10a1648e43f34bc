import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/acceptanceOrder', {
  check: { title: '验收', query: query<{ id?: string }>() },
  index: { title: '验收单列表' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
