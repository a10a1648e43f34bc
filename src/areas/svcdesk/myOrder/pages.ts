import { centreStaff } from '@/api/svcdesk/workOrders'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/myOrder', {
  index: {
    title: '我的工单',
    view: () => import('./index.vue'),
    menu: { code: 'svcdesk:myOrder', audience: centreStaff, icon: 'clipboard-list', tone: 'blue' },
  },
  assist: {
    title: '我的协助工单',
    view: () => import('./assist.vue'),
    menu: { code: 'svcdesk:assist', audience: centreStaff, icon: 'handshake', tone: 'teal' },
  },
  details: {
    title: '工单详情',
    view: () => import('./details.vue'),
    query: query<{ id?: string; from?: string }>(),
  },
  solution: { title: '方案说明', view: () => import('./solution.vue'), query: query<{ id: string }>() },
  tag: { title: '选择标签', view: () => import('./tag.vue') },
  transfer: {
    title: '转办',
    view: () => import('./transfer.vue'),
    query: query<{ id?: string; terminalId?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
