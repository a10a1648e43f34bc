import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/orderConfirmation', {
  index: { title: '工单确认' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
