/*
 * Registers the detail and list pages of the service applications with their titles, queries, menu
 * entry and permission.
 */
import { factory, serviceStaff } from '@/api/audience'
import { approveCode } from '@/api/serviceStation/serviceApply'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/serviceApply', {
  detail: {
    title: '申请详情',
    // The import runs only when the function is called, so the page's code can load on demand.
    view: () => import('./detail.vue'),
    query: query<{ applyOrderId?: string; workOrderId: string; orderType?: string; isEdit?: string }>(),
  },
  index: {
    title: '服务申请',
    view: () => import('./index.vue'),
    query: query<{ orderStatus?: string; workOrderNo?: string }>(),
    menu: { code: 'serviceApply', audience: serviceStaff, icon: 'file-pen-line', tone: 'violet' },
    permissions: { [approveCode]: factory },
  },
})
export default pages

/**
 * Adds these pages' addresses to the shared type.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
