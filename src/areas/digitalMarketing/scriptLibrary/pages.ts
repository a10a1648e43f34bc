import { definePages } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/scriptLibrary', {
  index: { title: '话术库' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
