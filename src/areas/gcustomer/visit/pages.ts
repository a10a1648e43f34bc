import { internationalForce } from '@/api/gcustomer/crm'
import { visitPages } from '@/features/visits/addresses'
import { definePages } from '@/runtime/pages'

const pages = definePages('/gcustomer/visit', {
  'detail/add': { ...visitPages.add, view: () => import('./detail/add.vue') },
  'detail/addContact': { ...visitPages.addContact, view: () => import('./detail/addContact.vue') },
  'detail/detail': { ...visitPages.run, view: () => import('./detail/detail.vue') },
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
    menu: { code: 'internationalVisits', audience: internationalForce, icon: 'map-pin-check', tone: 'green' },
  },
  'selectLabel/index': { ...visitPages.selectLabel, view: () => import('./selectLabel/index.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
