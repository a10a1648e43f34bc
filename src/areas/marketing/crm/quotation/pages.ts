import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/quotation', {
  company: { title: '分公司报价' },
  personal: { title: '个人报价' },
  vehicleModel: { title: '车型报价' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
