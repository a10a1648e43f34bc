import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/myFeedback', {
  detail: { title: '反馈详情', view: () => import('./detail.vue'), query: query<{ id?: string }>() },
  evaluate: { title: '评价', view: () => import('./evaluate.vue'), query: query<{ id?: string }>() },
  index: { title: '我的反馈', view: () => import('./index.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
