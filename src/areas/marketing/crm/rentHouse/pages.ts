import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/rentHouse', {
  createHouseInfo: { title: '新增租房信息', view: () => import('./createHouseInfo.vue') },
  index: {
    title: '租房信息',
    view: () => import('./index.vue'),
    menu: { code: 'rentedHomes', audience: salesForce, icon: 'house', tone: 'green' },
  },
  locationMap: {
    title: '请选择具体位置',
    view: () => import('./locationMap.vue'),
    query: query<{ latitude?: string; longitude?: string }>(),
  },
  rentHouseDetail: {
    title: '租房信息详情',
    view: () => import('./rentHouseDetail.vue'),
    query: query<{ id: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
