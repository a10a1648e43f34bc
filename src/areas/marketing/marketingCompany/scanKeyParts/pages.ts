import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/scanKeyParts', {
  index: { title: '关重件扫码' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
