import { salesAdministrators } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/salesAnalysis', {
  index: {
    title: '销售分析',
    view: () => import('./index.vue'),
    menu: { code: 'salesAnalysis', audience: salesAdministrators, icon: 'chart-line', tone: 'green' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
