import { internationalForce } from '@/api/gcustomer/crm'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/gcustomer/visit', {
  'detail/add': {
    title: '添加拜访',
    view: () => import('./detail/add.vue'),
    query: query<{ visitType?: string }>(),
  },
  'detail/addContact': {
    title: '添加联系人',
    view: () => import('./detail/addContact.vue'),
    query: query<{ customerId?: string; customerCate?: string; isOwner?: string }>(),
  },
  'detail/detail': {
    title: '拜访详情',
    view: () => import('./detail/detail.vue'),
    query: query<{ id: string }>(),
  },
  'detail/index': {
    title: '拜访详情',
    view: () => import('./detail/index.vue'),
    query: query<{ id: string }>(),
  },
  'detail/returnRecord': {
    title: '结束回程',
    view: () => import('./detail/returnRecord.vue'),
    query: query<{ id?: string }>(),
  },
  'detail/startReturning': {
    title: '回程中',
    view: () => import('./detail/startReturning.vue'),
    query: query<{ id?: string }>(),
  },
  endVisitSuccess: {
    title: '结束拜访成功',
    view: () => import('./endVisitSuccess.vue'),
    query: query<{ customerId?: string; customerCate?: string }>(),
  },
  index: {
    title: '拜访列表',
    view: () => import('./index.vue'),
    menu: { code: 'internationalVisits', audience: internationalForce, icon: 'map-pin-check', tone: 'green' },
    query: query<{ searchName?: string; search400?: string }>(),
  },
  'selectLabel/index': {
    title: '选择条件',
    view: () => import('./selectLabel/index.vue'),
    query: query<{ type?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
