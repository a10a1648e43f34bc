import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/evaluateEncourage', {
  index: { title: '评价激励' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
