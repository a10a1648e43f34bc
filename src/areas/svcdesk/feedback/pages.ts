import { centreStaff } from '@/api/svcdesk/workOrders'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/feedback', {
  details: { title: '反馈详情', view: () => import('./details.vue'), query: query<{ id: string }>() },
  index: {
    title: '部门反馈列表',
    view: () => import('./index.vue'),
    menu: {
      code: 'svcdesk:feedback',
      audience: centreStaff,
      name: '部门反馈',
      icon: 'messages-square',
      tone: 'green',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
