import { storeStaff } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/scriptLibrary', {
  index: {
    title: '话术库',
    view: () => import('./index.vue'),
    menu: { code: 'jf:crm:app:scripts', audience: storeStaff, icon: 'messages-square', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
