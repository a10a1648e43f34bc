import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/energyCalculation', {
  condition: { title: '工况', query: query<{ conditionName?: string; conditionId?: string }>() },
  'condition/myHistoryCondition': { title: '历史工况' },
  'condition/roadSpectrum': { title: '路谱', query: query<{ type?: string; filePath?: string }>() },
  index: { title: '能耗测算' },
  'investmentPayback/index': {
    title: '投资回收',
    query: query<{
      conditionName?: string
      vehicleModel?: string
      conditionId?: string
      isPrediction?: string
    }>(),
  },
  prediction: {
    title: '能耗预测',
    query: query<{
      conditionName?: string
      vehicleModel?: string
      conditionId?: string
      isPrediction?: string
    }>(),
  },
  'prediction/truckType': { title: '车型', query: query<{ vehicleModel?: string; country?: string }>() },
  replenishmentPlanning: {
    title: '补能规划',
    query: query<{
      conditionName?: string
      vehicleModel?: string
      conditionId?: string
      isPrediction?: string
    }>(),
  },
  'tco/tcoHistory': {
    title: 'TCO历史记录',
    query: query<{ conditionName?: string; conditionId?: string; logo?: string; customer?: string }>(),
  },
  tcoPrediction: {
    title: 'TCO预测',
    query: query<{
      conditionName?: string
      vehicleModel?: string
      conditionId?: string
      isPrediction?: string
    }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
