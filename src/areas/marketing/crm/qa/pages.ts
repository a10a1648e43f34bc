import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/qa', {
  index: { title: '百问百答12' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
