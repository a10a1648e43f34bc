import { leasingStaff } from '@/api/tenantMarketing/crm'
import { visitPages } from '@/features/visits/addresses'
import { definePages } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/visit', {
  'addReplacementCard/index': {
    ...visitPages.replacementForm,
    view: () => import('./addReplacementCard/index.vue'),
  },
  'applicationRecord/index': { title: '申请记录', view: () => import('./applicationRecord/index.vue') },
  'detail/add': { ...visitPages.add, view: () => import('./detail/add.vue') },
  'detail/addContact': { ...visitPages.addContact, view: () => import('./detail/addContact.vue') },
  'detail/index': { ...visitPages.run, view: () => import('./detail/index.vue') },
  'detail/returnRecord': { ...visitPages.returnRecord, view: () => import('./detail/returnRecord.vue') },
  'detail/startReturning': {
    ...visitPages.startReturning,
    view: () => import('./detail/startReturning.vue'),
  },
  endVisitSuccess: { ...visitPages.ended, view: () => import('./endVisitSuccess.vue') },
  index: {
    ...visitPages.list,
    view: () => import('./index.vue'),
    menu: { code: 'tenantVisits', audience: leasingStaff, icon: 'map-pin-check', tone: 'green' },
  },
  'replacementCardDetails/index': {
    ...visitPages.replacementDetails,
    view: () => import('./replacementCardDetails/index.vue'),
  },
  'replacementCardRecord/index': {
    title: '超时关闭补卡',
    view: () => import('./replacementCardRecord/index.vue'),
  },
  'selectLabel/index': { ...visitPages.selectLabel, view: () => import('./selectLabel/index.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
