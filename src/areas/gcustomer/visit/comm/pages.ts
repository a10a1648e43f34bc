import { visitPages } from '@/features/visits/addresses'
import { definePages } from '@/runtime/pages'

const pages = definePages('/gcustomer/visit/comm', {
  cancelled: { ...visitPages.cancelled, view: () => import('./cancelled.vue') },
  details: { ...visitPages.flat, view: () => import('./details.vue') },
  newDetail: { ...visitPages.run, view: () => import('./newDetail.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
