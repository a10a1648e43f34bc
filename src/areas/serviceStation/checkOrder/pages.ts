import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/checkOrder', {
  detail: { title: '点检单详情', query: query<{ taskCode?: string; ifEdit?: string }>() },
  index: { title: '点检单' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
