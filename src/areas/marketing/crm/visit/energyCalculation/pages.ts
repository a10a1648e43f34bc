import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pairQuery = query<{
  conditionName?: string
  vehicleModel?: string
  conditionId?: string
  isPrediction?: string
}>()

const pages = definePages('/marketing/crm/visit/energyCalculation', {
  condition: {
    title: '工况录入',
    view: () => import('./condition.vue'),
    query: query<{ conditionName?: string; conditionId?: string }>(),
  },
  'condition/myHistoryCondition': {
    title: '历史工况',
    view: () => import('./condition/myHistoryCondition.vue'),
  },
  'condition/roadSpectrum': {
    title: '查看路谱',
    view: () => import('./condition/roadSpectrum.vue'),
    query: query<{ type?: string; filePath?: string }>(),
  },
  index: {
    title: '能耗测算',
    view: () => import('./index.vue'),
    menu: { code: 'energyCalculation', audience: salesForce, icon: 'zap', tone: 'violet' },
  },
  'investmentPayback/index': {
    title: '投资回收期测算',
    view: () => import('./investmentPayback/index.vue'),
    query: pairQuery,
  },
  prediction: {
    title: '能耗预测',
    view: () => import('./prediction.vue'),
    query: pairQuery,
  },
  'prediction/truckType': {
    title: '车型信息',
    view: () => import('./prediction/truckType.vue'),
    query: query<{ vehicleModel?: string; country?: string }>(),
  },
  replenishmentPlanning: {
    title: '补能规划',
    view: () => import('./replenishmentPlanning.vue'),
    query: pairQuery,
  },
  'tco/tcoHistory': {
    title: '历史记录',
    view: () => import('./tco/tcoHistory.vue'),
    query: query<{ conditionName?: string; conditionId?: string; logo?: string; customer?: string }>(),
  },
  tcoPrediction: {
    title: 'TCO测算',
    view: () => import('./tcoPrediction.vue'),
    query: pairQuery,
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
