import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/activity', {
  activityDetail: {
    title: '活动详情',
    view: () => import('./activityDetail.vue'),
    query: query<{ id: string }>(),
  },
  addActivity: { title: '新增活动', view: () => import('./addActivity.vue') },
  index: {
    title: '活动列表',
    view: () => import('./index.vue'),
    menu: {
      code: 'salesActivities',
      audience: salesForce,
      icon: 'party-popper',
      tone: 'red',
      name: '市场活动',
    },
    query: query<{ urlType?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
