/*
 * Registers the pages for leads under one path, with their titles, lazily imported views and menu
 * entries. Pages that are opened for a particular lead or visit also declare a typed query. Its
 * fields are optional texts, so a page must cope with their absence, and a numeric visit id has to
 * be turned into a text by whoever opens the page.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/xiansuo', {
  add: {
    title: '新增线索',
    view: () => import('./add.vue'),
    menu: { code: 'xiansuoAdd', audience: salesForce, icon: 'user-plus', tone: 'green', name: '线索提报' },
  },
  close: { title: '关闭线索', view: () => import('./close.vue'), query: query<{ clueNum?: string }>() },
  createVisit: {
    title: '创建线索拜访',
    view: () => import('./createVisit.vue'),
    query: query<{ clueNum?: string; clueName?: string; cluePhone?: string }>(),
  },
  details: {
    title: '线索详情',
    view: () => import('./details.vue'),
    query: query<{ clueNum?: string; readonly?: string }>(),
  },
  list: {
    title: '线索列表',
    view: () => import('./list.vue'),
    menu: { code: 'xiansuoList', audience: salesForce, icon: 'list-checks', tone: 'blue' },
  },
  myList: {
    title: '我的线索',
    view: () => import('./myList.vue'),
    menu: {
      code: 'xiansuoMyList',
      audience: salesForce,
      icon: 'user-search',
      tone: 'teal',
      name: '我的区域线索',
    },
  },
  selectList: { title: '选择线索', view: () => import('./selectList.vue') },
  transfer: {
    title: '转移线索',
    view: () => import('./transfer.vue'),
    query: query<{ clueNum?: string; transferType?: string; deptId?: string }>(),
  },
  visitDetails: {
    title: '线索拜访详情',
    view: () => import('./visitDetails.vue'),
    query: query<{ visitId?: string; backPageNumber?: string }>(),
  },
})
export default pages

/**
 * Merges these addresses into the Addresses interface of the runtime module; the export of pages
 * alone would not make them part of that type.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
