/*
 * Registers the electrification pages under one common path, each with a title and a view that is
 * loaded on demand. Some also declare the type of their query, and some an entry in the menu with
 * its audience. The type of the whole table then flows into the app's own addresses, so a key or a
 * query changed here changes those types too.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/electrification', {
  'approval/index': {
    title: '服务申请审批',
    // The import stands inside a function, so the page's code is fetched when the view is asked
    // for; a static import would load it along with this table.
    view: () => import('./approval/index.vue'),
    whiteAuto: true,
    query: query<{ code?: string; auditor?: string }>(),
  },
  'approval/maintain': {
    title: '保养记录审批',
    view: () => import('./approval/maintain.vue'),
    whiteAuto: true,
    query: query<{ id?: string; auditor?: string }>(),
  },
  'dailyOperateData/fleetDailyReport': {
    title: '车队日报',
    view: () => import('./dailyOperateData/fleetDailyReport.vue'),
    query: query<{ fleetId?: string; date?: string }>(),
  },
  'dailyOperateData/fleetList': {
    title: '车队列表',
    view: () => import('./dailyOperateData/fleetList.vue'),
    query: query<{ query?: string; isRegion?: string }>(),
  },
  'dailyOperateData/index': {
    title: '车队运营日报',
    view: () => import('./dailyOperateData/index.vue'),
    menu: { code: 'fleetDaily', audience: salesForce, icon: 'zap', tone: 'green' },
  },
  'operationalData/index': {
    title: '车队运营周报',
    view: () => import('./operationalData/index.vue'),
    menu: { code: 'fleetWeekly', audience: salesForce, icon: 'calendar-range', tone: 'teal' },
  },
  'operationalData/detail': {
    title: '停运车辆',
    view: () => import('./operationalData/detail.vue'),
    query: query<{
      /**
       * Values in a query are text and may be missing, so the page has to cope with both.
       */
      startDate?: string
      endDate?: string
      areaName?: string
      subCompanyId?: string
      provinceDeptId?: string
    }>(),
  },
  'orderProcess/index': {
    title: '电池故障预工单',
    view: () => import('./orderProcess/index.vue'),
    query: query<{ id?: string }>(),
  },
  'orderProcess/serviceOrder': { title: '服务工单', view: () => import('./orderProcess/serviceOrder.vue') },
  'overLoad/detail': {
    title: '超载明细',
    view: () => import('./overLoad/detail.vue'),
    query: query<{ fleetId?: string; fleetName?: string; startDay?: string; endDay?: string }>(),
  },
  'overLoad/index': {
    title: '车辆超载报告',
    view: () => import('./overLoad/index.vue'),
    menu: { code: 'fleetOverload', audience: salesForce, icon: 'weight', tone: 'amber' },
  },
})
export default pages

/**
 * Merges into the interface of the other module. The body is empty because the members come from
 * `pages`, so a new entry above needs no second declaration.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
