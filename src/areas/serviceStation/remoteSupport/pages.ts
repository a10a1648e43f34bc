/*
 * Registers the pages of remote support and their titles. Only index has a menu entry, for home
 * stations; the others are opened by their address. Of the pages with a query, expertDetail
 * requires an id, while the fields of the others are optional.
 */
import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/remoteSupport', {
  associationOrder: { title: '关联工单', view: () => import('./associationOrder.vue') },
  collaborationRecord: { title: '协作记录', view: () => import('./collaborationRecord.vue') },
  deptTreeList: { title: '专家部门', view: () => import('./deptTreeList.vue') },
  expertDetail: {
    title: '专家详情',
    // The import sits inside a function, so the page's code is loaded when the view is asked for
    // and not at registration.
    view: () => import('./expertDetail.vue'),
    query: query<{ id: string }>(),
  },
  expertList: {
    title: '专家列表',
    view: () => import('./expertList.vue'),
    query: query<{ falg?: string }>(),
  },
  index: {
    title: '远程支持',
    view: () => import('./index.vue'),
    menu: { code: '4s:app:remoteSupport', audience: homeStations, icon: 'headset', tone: 'blue' },
  },
  organizationExpertList: { title: '专家列表', view: () => import('./organizationExpertList.vue') },
  rateExperts: {
    title: '评价专家',
    view: () => import('./rateExperts.vue'),
    query: query<{ assistRecordNumber?: string }>(),
  },
  recordDetail: {
    title: '协作详情',
    view: () => import('./recordDetail.vue'),
    query: query<{ id?: string; extCode3?: string }>(),
  },
  test: { title: '通话诊断', view: () => import('./test.vue') },
  workStatistics: { title: '工作统计', view: () => import('./workStatistics.vue') },
})
export default pages

/**
 * Merges into the interface of the same name in the pages module; a page added above is picked up
 * through typeof pages.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
