import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/vRCarViewing', {
  details: { title: 'VR看车', view: () => import('./details.vue'), query: query<{ vrUrl?: string }>() },
  list: {
    title: 'VR看车列表',
    view: () => import('./list.vue'),
    menu: { code: 'vrViewing', audience: salesForce, icon: 'rotate-3d', tone: 'violet', name: 'VR看车' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
