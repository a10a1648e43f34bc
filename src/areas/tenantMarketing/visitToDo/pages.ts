import { leasingStaff } from '@/api/tenantMarketing/crm'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/visitToDo', {
  details: {
    title: '拜访待办详情',
    view: () => import('./details.vue'),
    query: query<{ id?: string; customerId?: string }>(),
  },
  list: {
    title: '拜访待办',
    view: () => import('./list.vue'),
    menu: { code: 'tenantVisitTodos', audience: leasingStaff, icon: 'list-todo', tone: 'amber' },
  },
  visitList: { title: '拜访列表', view: () => import('./visitList.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
