import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/recommend', {
  eleIndex: { title: '购车推荐' },
  index: { title: '购车推荐', query: query<{ recommenderId?: string }>() },
  success: { title: 'Korvel卡车购车推荐' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
