import { definePages, query } from '@/runtime/pages'

const pages = definePages('/office/trip', {
  index: { title: '行程管理' },
  'management/create': {
    title: '工作事项',
    query: query<{ calendarId?: string; id?: string; matterTypeId?: string }>(),
  },
  'management/detail': { title: '行程详情', query: query<{ id: string }>() },
  'plan/create': { title: '行程计划', query: query<{ id?: string }>() },
  'plan/customerList': { title: '选择客户', query: query<{ type?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
