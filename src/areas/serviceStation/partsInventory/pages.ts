import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/partsInventory', {
  index: { title: '配件库存' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
