import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/serviceProfile', {
  index: { title: '我的画像' },
  table: { title: '指标明细', query: query<{ type?: string; month?: string; isShop?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
