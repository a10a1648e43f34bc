import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/capacityCalculation', {
  add: { title: '运力承包测算' },
  calculationDetails: { title: '整体方案', query: query<{ id: string }>() },
  calculationResults: { title: '测算结果', query: query<{ id?: string }>() },
  history: { title: '运力承包测算历史记录' },
  plansComparison: { title: '方案对比', query: query<{ ids?: string; encryptIds?: string }>() },
  setting: { title: '测算设置' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
