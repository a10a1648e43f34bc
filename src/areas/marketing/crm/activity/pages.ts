import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/activity', {
  activityDetail: { title: '活动详情', query: query<{ id: string }>() },
  addActivity: { title: '新增活动' },
  index: { title: '活动列表', query: query<{ urlType?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
