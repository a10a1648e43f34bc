import { centreStaff } from '@/api/svcdesk/workOrders'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/exclusive', {
  'back/detail': {
    title: '回访详情',
    view: () => import('./back/detail.vue'),
    query: query<{ id?: string; from?: string }>(),
  },
  'back/index': {
    title: '我的回访',
    view: () => import('./back/index.vue'),
    menu: {
      code: 'exclusiveBack',
      audience: centreStaff,
      name: '专属回访',
      icon: 'phone-call',
      tone: 'green',
    },
  },
  'service/index': {
    title: '我的服务',
    view: () => import('./service/index.vue'),
    menu: {
      code: 'exclusiveService',
      audience: centreStaff,
      name: '专属服务',
      icon: 'hand-heart',
      tone: 'blue',
    },
  },
  'service/detail': {
    title: '服务详情',
    view: () => import('./service/detail.vue'),
    query: query<{ id: string; data?: string }>(),
  },
  'order/derive': { title: '派生工单', view: () => import('./order/derive.vue') },
  'order/details': {
    title: '工单详情',
    view: () => import('./order/details.vue'),
    query: query<{ id: string }>(),
  },
  'order/index': {
    title: '工单列表',
    view: () => import('./order/index.vue'),
    menu: {
      code: 'svcdesk:exclusiveOrder',
      audience: centreStaff,
      name: '专属工单',
      icon: 'file-heart',
      tone: 'violet',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
