/*
 * Registers the task pages under `/pages/task`, each loaded by dynamic import, and types the
 * values that their addresses carry. Only the list of tasks at `index` has a menu entry. The
 * declaration at the end merges the addresses into the runtime's `Addresses` interface.
 */
import type { TaskQuery } from '@/api/task'
import { signedIn } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/pages/task', {
  addTask: {
    title: '任务',
    view: () => import('./addTask.vue'),
    query: query<{ id?: string; projectId?: string; projectName?: string }>(),
  },
  applyChange: {
    title: '申请变更',
    // `approveInfo` is JSON text, of a task for a new application or of the pending record for a
    // decision.
    view: () => import('./applyChange.vue'),
    query: query<{ title?: string; isApprove?: boolean; projectId: string; approveInfo: string }>(),
  },
  confirmCheckDate: {
    title: '任务考核日期确认',
    view: () => import('./confirmCheckDate.vue'),
    query: query<{ projectId?: string; approveInfo: string }>(),
  },
  index: {
    title: '任务清单',
    view: () => import('./index.vue'),
    menu: { code: 'task', audience: signedIn, icon: 'list-checks', tone: 'violet' },
  },
  taskDetail: {
    title: '任务详情',
    view: () => import('./taskDetail.vue'),
    query: query<{ projectId: string; status?: string }>(),
  },
  taskList: {
    title: '任务列表',
    view: () => import('./taskList.vue'),
    query: query<{ type?: TaskQuery['type']; status?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
