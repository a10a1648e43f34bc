import { branchHeads, salesForce } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/quotation', {
  company: {
    title: '分公司报价',
    view: () => import('./company.vue'),
    menu: { code: 'branchPrices', audience: branchHeads, icon: 'building-2', tone: 'amber' },
  },
  personal: {
    title: '个人报价',
    view: () => import('./personal.vue'),
    menu: { code: 'personalPrices', audience: salesForce, icon: 'tag', tone: 'amber' },
  },
  vehicleModel: {
    title: '车型报价',
    view: () => import('./vehicleModel.vue'),
    menu: { code: 'modelPrices', audience: salesForce, icon: 'badge-japanese-yen', tone: 'amber' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
