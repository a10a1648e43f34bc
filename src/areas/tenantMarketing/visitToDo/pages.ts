import { leasingStaff } from '@/api/tenantMarketing/crm'
import { visitPages } from '@/features/visits/addresses'
import { definePages } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/visitToDo', {
  details: { ...visitPages.todoDetails, view: () => import('./details.vue') },
  list: {
    title: '拜访待办',
    view: () => import('./list.vue'),
    menu: { code: 'tenantVisitTodos', audience: leasingStaff, icon: 'list-todo', tone: 'amber' },
  },
  visitList: { ...visitPages.todoVisits, view: () => import('./visitList.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
