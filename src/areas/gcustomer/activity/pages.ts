import { definePages, query } from '@/runtime/pages'

const pages = definePages('/gcustomer/activity', {
  index: { title: '活动列表', view: () => import('./index.vue'), query: query<{ urlType?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
