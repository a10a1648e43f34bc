import { centreStaff } from '@/api/svcdesk/workOrders'
import { definePages } from '@/runtime/pages'

const pages = definePages('/svcdesk/problem', {
  index: {
    title: '问题报表',
    view: () => import('./index.vue'),
    menu: { code: 'svcdesk:problem', audience: centreStaff, icon: 'chart-pie', tone: 'red' },
  },
  personal: { title: '问题工单', view: () => import('./personal.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
