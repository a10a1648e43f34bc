import { leasingStaff } from '@/api/tenantMarketing/crm'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/reception', {
  'reception-add/index': {
    title: '添加接待',
    view: () => import('./reception-add/index.vue'),
    query: query<{ id?: string; customerType?: string; type?: string }>(),
  },
  'reception-list/index': {
    title: '接待列表',
    view: () => import('./reception-list/index.vue'),
    menu: { code: 'tenantReceptions', audience: leasingStaff, icon: 'concierge-bell', tone: 'teal' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
