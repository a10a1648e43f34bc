import { orderPermissions } from '@/api/serviceStation/serviceOrder'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/serviceOrder', {
  costList: { title: '费用清单', query: query<{ id?: string }>() },
  factoryDetail: { title: '工单详情', query: query<{ id: string }>() },
  franchiseDetail: { title: '工单详情', query: query<{ id: string }>() },
  index: { title: '服务工单', permissions: orderPermissions, query: query<{ orderType?: string }>() },
  newRescueImg: { title: '现场完工' },
  rescue: {
    title: '救援',
    query: query<{
      id?: string
      optType?: string
      urlType?: string
      repairStatusCode?: string
      orderNo?: string
    }>(),
  },
  rescueImg: {
    title: '上传照片',
    query: query<{ id?: string; orderNo?: string; urlType?: string; powerExchangeFlag?: string }>(),
  },
  truckInfo: { title: '车辆配置', query: query<{ truckVin?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
