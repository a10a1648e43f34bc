import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/returnToCompanyInspection', {
  'applicationForm/applicationDetail': {
    title: '回司考察申请详情',
    view: () => import('./applicationForm/applicationDetail.vue'),
    query: query<{ id?: string; orderType?: string }>(),
  },
  'applicationForm/feedback': {
    title: '回司考察反馈单详情',
    view: () => import('./applicationForm/feedback.vue'),
    query: query<{ id?: string; detail?: string }>(),
  },
  'applicationForm/index': {
    title: '新建回司考察申请单',
    view: () => import('./applicationForm/index.vue'),
    query: query<{ type?: string; id?: string }>(),
  },
  index: {
    title: '回司考察',
    view: () => import('./index.vue'),
    menu: { code: 'factoryVisits', audience: salesForce, icon: 'factory', tone: 'violet' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
