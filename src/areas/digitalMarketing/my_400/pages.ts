import { definePages } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/my_400', {
  index: { title: '我的400' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
