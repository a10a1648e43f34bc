import { factoryService } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/acceptanceOrder', {
  check: { title: '验收', view: () => import('./check.vue'), query: query<{ id?: string }>() },
  detail: { title: '验收单详情', view: () => import('./detail.vue'), query: query<{ id?: string }>() },
  index: {
    title: '验收单列表',
    view: () => import('./index.vue'),
    menu: {
      code: 'svcdesk:app:acceptanceOrder',
      audience: factoryService,
      name: '验收单',
      icon: 'ship',
      tone: 'teal',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
