import { demoVisitIds, leasingStaff } from '@/api/tenantMarketing/crm'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/visit/comm', {
  cancelled: {
    title: '拜访（已取消）',
    view: () => import('./cancelled.vue'),
    query: query<{ id?: string }>(),
  },
  details: {
    title: '拜访详情',
    view: () => import('./details.vue'),
    menu: {
      code: 'tenantFlatVisit',
      name: '早期拜访',
      audience: leasingStaff,
      icon: 'archive',
      tone: 'grey',
      query: { id: demoVisitIds.flat },
    },
    query: query<{ id?: string; isAdd?: boolean }>(),
  },
  newDetail: {
    title: '拜访详情',
    view: () => import('./newDetail.vue'),
    menu: {
      code: 'tenantEarlierVisit',
      name: '旧版拜访',
      audience: leasingStaff,
      icon: 'history',
      tone: 'grey',
      query: { id: demoVisitIds.versionOne },
    },
    query: query<{ id: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
