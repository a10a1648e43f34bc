import type { SearchQuery } from '@/features/search/useSearchPage'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/search', {
  index: {
    title: '搜索',
    view: () => import('./index.vue'),
    query: query<SearchQuery>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
