import { inOrg } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/svcdesk/exclusive', {
  'back/detail': { title: '回访详情', query: query<{ id?: string; from?: string }>() },
  'back/index': {
    title: '我的回访',
    view: () => import('./back/index.vue'),
    menu: {
      code: 'exclusiveBack',
      audience: inOrg('FRANCHISEE', 'KORVEL_FACTORY'),
      name: '专属回访',
      icon: 'phone-call',
      tone: 'green',
    },
  },
  'order/derive': { title: '派生工单' },
  'order/details': { title: '工单详情', query: query<{ id: string }>() },
  'order/index': { title: '工单列表' },
  'service/index': {
    title: '我的服务',
    view: () => import('./service/index.vue'),
    menu: {
      code: 'exclusiveService',
      audience: inOrg('FRANCHISEE', 'KORVEL_FACTORY'),
      name: '专属服务',
      icon: 'headset',
      tone: 'blue',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
