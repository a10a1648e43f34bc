import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/partsInventoryThree', {
  index: { title: '第三方配件库存' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
