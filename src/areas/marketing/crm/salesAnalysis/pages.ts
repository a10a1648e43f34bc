import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/salesAnalysis', {
  index: { title: '销售分析' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
