/*
 * Declares the calculator's single page, with its menu entry for the sales force, and adds its
 * address to the shared types.
 */
import { salesForce } from '@/api/audience'
import { definePages } from '@/runtime/pages'

const pages = definePages('/marketing/crm/calculator', {
  index: {
    title: '提奖计算器',
    view: () => import('./index.vue'),
    menu: { code: 'rewardCalculator', audience: salesForce, icon: 'calculator', tone: 'amber' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
