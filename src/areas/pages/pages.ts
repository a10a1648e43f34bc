/*
 * Registers the employee picker, the home page and the app menu under `/pages`, each loaded by
 * dynamic import, and merges their addresses into the runtime's `Addresses` interface.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/pages', {
  employee: {
    title: '选择人员',
    view: () => import('./employee.vue'),
    query: query<{ title?: string; rightText?: string; multiple?: boolean }>(),
  },
  index: {
    title: '首页',
    view: () => import('./index.vue'),
    query: query<{ type?: string; stageCode?: string; todoTab?: string }>(),
  },
  menu: { title: '全部应用', view: () => import('./menu.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
