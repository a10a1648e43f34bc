import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/bootOrder', {
  detail: {
    title: '交机单详情',
    view: () => import('./detail.vue'),
    query: query<{ id?: string; organizationId?: string }>(),
  },
  edit: {
    title: '交机单',
    view: () => import('./edit.vue'),
    query: query<{ id?: string; organizationId?: string }>(),
  },
  index: { title: '交机单', view: () => import('./index.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
