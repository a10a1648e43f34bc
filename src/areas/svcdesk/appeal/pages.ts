import { centreStaff } from '@/api/svcdesk/workOrders'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/appeal', {
  details: { title: '申诉详情', view: () => import('./details.vue'), query: query<{ id: string }>() },
  index: {
    title: '我的待办',
    view: () => import('./index.vue'),
    menu: { code: 'svcdesk:appeal', audience: centreStaff, name: '申诉审批', icon: 'scale', tone: 'amber' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
