import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/quillet', {
  index: { title: '知识库' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
