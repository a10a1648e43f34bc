import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/myVisit', {
  detail: { title: '拜访详情', query: query<{ id: string }>() },
  index: { title: '我的拜访' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
