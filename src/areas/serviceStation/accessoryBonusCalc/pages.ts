import { partsManagers } from '@/api/serviceStation/partStation'
import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/accessoryBonusCalc', {
  detail: {
    title: '配件提奖明细',
    view: () => import('./detail.vue'),
  },
  index: {
    title: '配件提奖计算器',
    view: () => import('./index.vue'),
    menu: { code: 'partsBonus', audience: partsManagers, icon: 'badge-japanese-yen', tone: 'red' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
