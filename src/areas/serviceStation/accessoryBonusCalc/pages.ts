import { definePages } from '@/runtime/pages'

const pages = definePages('/serviceStation/accessoryBonusCalc', {
  detail: { title: '配件提奖明细' },
  index: { title: '配件提奖计算器' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
