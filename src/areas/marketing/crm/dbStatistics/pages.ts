import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/dbStatistics', {
  detail: {
    title: '数据明细',
    query: query<{
      fuelType?: string
      cityCode?: string
      companyId?: string
      deptId?: string
      companyName?: string
      deptName?: string
      cityName?: string
    }>(),
  },
  index: { title: '北斗数据', query: query<{ from?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
