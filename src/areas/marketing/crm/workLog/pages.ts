/*
 * Registers the work log pages for adding, editing and listing; details takes the id of a log in
 * its query, and only index has a menu entry, for salesForce.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/workLog', {
  addWorkLog: { title: '新增工作日志', view: () => import('./addWorkLog.vue') },
  details: { title: '编辑工作日志', view: () => import('./details.vue'), query: query<{ id: string }>() },
  index: {
    title: '工作日志',
    view: () => import('./index.vue'),
    menu: { code: 'salesWorkLog', audience: salesForce, icon: 'notebook-text', tone: 'teal' },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
