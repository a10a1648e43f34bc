import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/tomorrowPlan', {
  index: { title: '明日计划' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
