import { salesForce } from '@/api/audience'
import { visitPages } from '@/features/visits/addresses'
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
  cancelled: { ...visitPages.cancelled, view: () => import('./cancelled.vue') },
  details: { ...visitPages.flat, title: '拜访详情（未出发）', view: () => import('./details.vue') },
  newDetail: { ...visitPages.run, title: '拜访详情（未出发）', view: () => import('./newDetail.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
