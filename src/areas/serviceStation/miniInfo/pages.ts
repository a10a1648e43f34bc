import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/miniInfo', {
  miniInfo: { title: '推荐好友购车轻松赚钱佣金' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
