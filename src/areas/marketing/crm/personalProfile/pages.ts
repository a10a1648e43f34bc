import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/personalProfile', {
  companyProfile: { title: '分公司个人画像' },
  index: {
    title: '个人画像',
    query: query<{
      accountId?: string
      companyId?: string
      deptId?: string
      companyName?: string
      provinceName?: string
      accountName?: string
      endDateStr?: string
    }>(),
  },
  nationalProfile: { title: '全国个人画像' },
  provinceProfile: { title: '省区个人画像' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
