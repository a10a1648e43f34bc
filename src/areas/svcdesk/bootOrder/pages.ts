import { factoryService } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/bootOrder', {
  detail: { title: '交机单详情', view: () => import('./detail.vue'), query: query<{ id: string }>() },
  edit: { title: '交机单', view: () => import('./edit.vue'), query: query<{ id?: string }>() },
  index: {
    title: '交机单列表',
    view: () => import('./index.vue'),
    menu: {
      code: 'svcdesk:app:bootOrder',
      audience: factoryService,
      name: '交机单',
      icon: 'key-round',
      tone: 'amber',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
