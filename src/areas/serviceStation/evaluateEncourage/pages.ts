import { allOf, homeStations } from '@/api/audience'
import { crews } from '@/api/serviceStation/serviceOrder'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/evaluateEncourage', {
  index: {
    title: '评价激励',
    view: () => import('./index.vue'),
    query: query<{ workOrderNo?: string }>(),
    menu: {
      code: '4s:app:evaluateEncourage',
      audience: allOf(homeStations, crews), // the only ones who are paid a bonus
      icon: 'award',
      tone: 'amber',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
