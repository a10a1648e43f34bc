import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/visitPlan', {
  address: {
    title: '添加拜访地址',
    query: query<{
      province?: string
      provinceName?: string
      city?: string
      cityName?: string
      district?: string
      districtName?: string
      address?: string
    }>(),
  },
  create: { title: '新增拜访计划', query: query<{ type?: string }>() },
  detail: { title: '拜访计划详情', query: query<{ status?: string; visitMonth?: string; id?: string }>() },
  list: { title: '拜访计划' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
