import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/outScanCode', {
  OutInfoDetail: { title: '主机出门信息详情', query: query<{ exactQuery?: string }>() },
  confirmOutInfo: { title: '主机出门信息确认', query: query<{ exactQuery?: string }>() },
  exceptionFeedback: { title: '主机出门异常反馈' },
  index: { title: '主机出门扫描' },
  outHistory: { title: '主机出门历史记录' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
