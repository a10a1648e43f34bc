import type { EventWith } from '@/runtime/emitter'
import { definePages, query } from '@/runtime/pages'

declare module '@/runtime/emitter' {
  interface AppEvents {
    /** The text to search for, unless the list names an event of its own. */
    getSearchlist: string
  }
}

const pages = definePages('/digitalMarketing/search', {
  index: {
    title: '搜索',
    view: () => import('./index.vue'),
    query: query<{ key: string; searchMethodKey?: EventWith<string>; searchPlaceholder?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
