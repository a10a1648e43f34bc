import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/newCheckOrder', {
  borrowOrderSelect: {
    title: '选择借件单',
    view: () => import('./borrowOrderSelect.vue'),
    query: query<{ nos?: string; viewOnly?: string }>(),
  },
  businessIndex: { title: '点检任务' },
  factoryIndex: { title: '点检任务' },
  outDetail: {
    title: '出库点检详情',
    query: query<{ id?: string; isButton?: string; isSubmitShow?: string }>(),
  },
  preDetail: {
    title: '交付前点检详情',
    query: query<{ id?: string; isButton?: string; isSubmitShow?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
