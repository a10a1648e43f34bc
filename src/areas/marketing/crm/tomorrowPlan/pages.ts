import { salesForce } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/tomorrowPlan', {
  index: {
    title: '明日计划',
    view: () => import('./index.vue'),
    menu: { code: 'salesTomorrowPlan', audience: salesForce, icon: 'calendar-plus', tone: 'blue' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
