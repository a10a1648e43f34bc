import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/calculator', {
  index: { title: '提奖计算器' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
