import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/serviceStand', {
  detail: {
    title: '服务站详情',
    query: query<{
      id?: string
      typeUrl?: string
      isFalg?: string
      subFranchiseeId?: string
      stationType?: string
      franchiseeType?: string
    }>(),
  },
  evaluate: { title: '服务评价', query: query<{ id?: string }>() },
  evaluateList: { title: '评价列表', query: query<{ stationId?: string }>() },
  index: {
    title: '选择服务站',
    query: query<{ franchiseeType?: string; typeUrl?: string; isFalg?: string }>(),
  },
  success: { title: '预约成功' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
