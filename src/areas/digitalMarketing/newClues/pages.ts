/*
 * Declares the form for a new lead, with an optional `isBack` in its query and a menu entry for
 * store staff, and adds its address to the shared type.
 */
import { storeStaff } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/newClues', {
  index: {
    title: '新增线索',
    view: () => import('./index.vue'),
    query: query<{ isBack?: string }>(),
    menu: {
      code: 'jf:crm:app:clue-add',
      audience: storeStaff,
      icon: 'user-round-plus',
      tone: 'blue',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
