import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/customerResourceMap', {
  index: { title: '客户资源地图' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
