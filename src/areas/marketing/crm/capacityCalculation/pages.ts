import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/capacityCalculation', {
  add: {
    title: '运力承包测算',
    view: () => import('./add.vue'),
    menu: {
      code: 'capacityCalculation',
      audience: salesForce,
      name: '场景运营经济测算',
      icon: 'chart-no-axes-combined',
      tone: 'teal',
    },
  },
  calculationDetails: {
    title: '整体方案',
    view: () => import('./calculationDetails.vue'),
    query: query<{ id: string }>(),
  },
  calculationResults: {
    title: '测算结果',
    view: () => import('./calculationResults.vue'),
    query: query<{ id?: string }>(),
  },
  history: { title: '运力承包测算历史记录', view: () => import('./history.vue') },
  plansComparison: {
    title: '方案对比',
    view: () => import('./plansComparison.vue'),
    query: query<{ ids?: string; encryptIds?: string }>(),
  },
  setting: { title: '测算设置', view: () => import('./setting.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
