import { definePages } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/abortive', {
  'sell-abortive': { title: '暂败私海' },
  'shoper-abortive': { title: '暂败私海' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
