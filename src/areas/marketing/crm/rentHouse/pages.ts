import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/rentHouse', {
  createHouseInfo: { title: '新增租房信息' },
  index: { title: '租房信息' },
  locationMap: { title: '请选择具体位置' },
  rentHouseDetail: { title: '租房信息详情', query: query<{ id: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
