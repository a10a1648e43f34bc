import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/portrait', {
  company: { title: '辖区个人画像' },
  national: { title: '辖区个人画像' },
  personal: { title: '我的画像' },
  province: { title: '辖区个人画像' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
