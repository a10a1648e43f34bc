import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/clock', {
  index: { title: '打卡' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
