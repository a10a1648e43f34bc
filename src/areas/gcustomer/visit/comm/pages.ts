import { definePages, query } from '@/runtime/pages'

const pages = definePages('/gcustomer/visit/comm', {
  cancelled: {
    title: '拜访（已取消）',
    view: () => import('./cancelled.vue'),
    query: query<{ id?: string }>(),
  },
  details: {
    title: '拜访详情',
    view: () => import('./details.vue'),
    query: query<{ id?: string; isAdd?: boolean }>(),
  },
  newDetail: { title: '拜访详情', view: () => import('./newDetail.vue'), query: query<{ id: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
