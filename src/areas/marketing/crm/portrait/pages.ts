import { branchHeads, provinceManagers, salesAdministrators, salesForce } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/portrait', {
  company: {
    title: '辖区个人画像',
    view: () => import('./company.vue'),
    menu: { code: 'portraitCompany', audience: branchHeads, icon: 'contact-round', tone: 'teal' },
  },
  national: {
    title: '辖区个人画像',
    view: () => import('./national.vue'),
    menu: { code: 'portraitNational', audience: salesAdministrators, icon: 'contact-round', tone: 'blue' },
  },
  personal: {
    title: '我的画像',
    view: () => import('./personal.vue'),
    menu: { code: 'portraitPersonal', audience: salesForce, icon: 'chart-pie', tone: 'blue' },
  },
  province: {
    title: '辖区个人画像',
    view: () => import('./province.vue'),
    menu: { code: 'portraitProvince', audience: provinceManagers, icon: 'contact-round', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
