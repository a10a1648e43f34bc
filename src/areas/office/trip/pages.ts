import { maker } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/office/trip', {
  index: {
    title: '行程管理',
    view: () => import('./index.vue'),
    menu: { code: 'tripManage', audience: maker, icon: 'route', tone: 'teal' },
  },
  'management/create': {
    title: '工作事项',
    view: () => import('./management/create.vue'),
    query: query<{ calendarId?: string; id?: string; matterTypeId?: string; date?: string }>(),
  },
  'management/detail': {
    title: '行程详情',
    view: () => import('./management/detail.vue'),
    query: query<{ id: string }>(),
  },
  'plan/create': {
    title: '行程计划',
    view: () => import('./plan/create.vue'),
    query: query<{ id?: string; date?: string }>(),
  },
  'plan/customerList': {
    title: '选择客户',
    view: () => import('./plan/customerList.vue'),
    query: query<{ type?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
