import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/regionalLeadPool', {
  list: { title: '区域线索池' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
