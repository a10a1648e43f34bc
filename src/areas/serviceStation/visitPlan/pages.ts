import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/visitPlan', {
  address: {
    title: '添加拜访地址',
    view: () => import('./address.vue'),
    query: query<{
      fleetId?: string
      province?: string
      provinceName?: string
      city?: string
      cityName?: string
      district?: string
      districtName?: string
      address?: string
    }>(),
  },
  create: { title: '新增拜访计划', view: () => import('./create.vue'), query: query<{ type?: string }>() },
  detail: {
    title: '拜访计划详情',
    view: () => import('./detail.vue'),
    query: query<{ status?: string; visitMonth?: string; id?: string }>(),
  },
  list: {
    title: '拜访计划',
    view: () => import('./list.vue'),
    menu: { code: 'stationVisitPlan', audience: homeStations, icon: 'clipboard-list', tone: 'amber' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
