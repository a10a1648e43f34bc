import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/comm', {
  addVisit: {
    title: '添加拜访',
    view: () => import('./addVisit.vue'),
    menu: {
      code: 'earlierAddVisit',
      name: '添加拜访（旧版）',
      audience: salesForce,
      icon: 'calendar-plus',
      tone: 'grey',
    },
    query: query<{ visitType?: string }>(),
  },
  cancelled: {
    title: '拜访（已取消）',
    view: () => import('./cancelled.vue'),
    query: query<{ id?: string }>(),
  },
  details: {
    title: '拜访详情（未出发）',
    view: () => import('./details.vue'),
    query: query<{ id?: string; isAdd?: boolean }>(),
  },
  newDetail: {
    title: '拜访详情（未出发）',
    view: () => import('./newDetail.vue'),
    query: query<{ id: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
