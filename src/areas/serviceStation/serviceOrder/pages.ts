import { serviceStaff } from '@/api/audience'
import { orderPermissions } from '@/api/serviceStation/serviceOrder'
import { definePages, query } from '@/runtime/pages'

type CompletionQuery = { id: string; orderNo?: string; urlType?: string; powerExchangeFlag?: boolean }

const pages = definePages('/serviceStation/serviceOrder', {
  costList: { title: '费用清单', view: () => import('./costList.vue'), query: query<{ id: string }>() },
  factoryDetail: {
    title: '工单详情',
    view: () => import('./factoryDetail.vue'),
    query: query<{ id: string }>(),
  },
  franchiseDetail: {
    title: '工单详情',
    view: () => import('./franchiseDetail.vue'),
    query: query<{ id: string }>(),
  },
  index: {
    title: '服务工单',
    view: () => import('./index.vue'),
    query: query<{ orderType?: string; orderNo?: string }>(),
    menu: { code: 'serviceOrder', audience: serviceStaff, icon: 'wrench', tone: 'teal' },
    permissions: orderPermissions,
  },
  locationMap: {
    title: '选择位置',
    view: () => import('./locationMap.vue'),
    query: query<{ longitude?: string; latitude?: string }>(),
  },
  newRescueImg: {
    title: '现场完工',
    view: () => import('./newRescueImg.vue'),
    query: query<CompletionQuery & { truckVin?: string }>(),
  },
  rescue: {
    title: '外出救援',
    view: () => import('./rescue.vue'),
    query: query<{
      id: string
      optType?: string
      urlType?: string
      repairStatusCode?: string
      orderNo?: string
    }>(),
  },
  rescueImg: { title: '上传照片', view: () => import('./rescueImg.vue'), query: query<CompletionQuery>() },
  truckInfo: {
    title: '车辆配置',
    view: () => import('./truckInfo.vue'),
    query: query<{ truckVin: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
