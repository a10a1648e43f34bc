import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/search', {
  index: {
    title: '搜索',
    view: () => import('./index.vue'),
    query: query<{ key: string; searchMethodKey?: string; searchPlaceholder?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
