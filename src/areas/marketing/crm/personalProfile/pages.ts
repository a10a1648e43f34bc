import { branchHeads, provinceManagers, salesAdministrators, salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/personalProfile', {
  companyProfile: {
    title: '分公司个人画像',
    view: () => import('./companyProfile.vue'),
    menu: { code: 'companyProfile', audience: branchHeads, icon: 'users-round', tone: 'teal' },
  },
  index: {
    title: '个人画像',
    view: () => import('./index.vue'),
    menu: { code: 'personalProfile', audience: salesForce, icon: 'user-star', tone: 'violet' },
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
  nationalProfile: {
    title: '全国个人画像',
    view: () => import('./nationalProfile.vue'),
    menu: { code: 'nationalProfile', audience: salesAdministrators, icon: 'users-round', tone: 'blue' },
  },
  provinceProfile: {
    title: '省区个人画像',
    view: () => import('./provinceProfile.vue'),
    menu: { code: 'provinceProfile', audience: provinceManagers, icon: 'users-round', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
