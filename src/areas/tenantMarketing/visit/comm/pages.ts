import { allOf, keepersOfEarlierRecords } from '@/api/audience'
import { demoVisitIds, leasingStaff } from '@/api/tenantMarketing/crm'
import { visitPages } from '@/features/visits/addresses'
import { definePages } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/visit/comm', {
  cancelled: { ...visitPages.cancelled, view: () => import('./cancelled.vue') },
  details: {
    ...visitPages.flat,
    view: () => import('./details.vue'),
    menu: {
      code: 'tenantFlatVisit',
      name: '早期拜访',
      audience: allOf(leasingStaff, keepersOfEarlierRecords),
      icon: 'archive',
      tone: 'grey',
      query: { id: demoVisitIds.flat },
    },
  },
  newDetail: {
    ...visitPages.run,
    view: () => import('./newDetail.vue'),
    menu: {
      code: 'tenantEarlierVisit',
      name: '旧版拜访',
      audience: allOf(leasingStaff, keepersOfEarlierRecords),
      icon: 'history',
      tone: 'grey',
      query: { id: demoVisitIds.versionOne },
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
