/*
 * Registers the pages of this area under one common path, with the title, the view, the query that
 * the address may carry and, for two of them, a menu entry. Views are functions that import their
 * component, so it is loaded when the page is first needed. The declaration at the end passes the
 * addresses on to the type system, which takes them from the same table; a page added here is
 * therefore known there as well.
 */
import { factoryService } from '@/api/audience'
import { toolKeepers } from '@/api/toolManagement/service'
import { definePages, query } from '@/runtime/pages'

/**
 * A key is the rest of the address: "myTool/index" belongs to
 * /serviceStation/toolManagement/myTool/index. Renaming one changes the address, also for texts
 * that spell it out, such as engineerPage in viewers.
 */
const pages = definePages('/serviceStation/toolManagement', {
  'common/compensation/detail': {
    title: '赔偿详情',
    view: () => import('./common/compensation/detail.vue'),
    query: query<{ no?: string; data?: string }>(),
  },
  'common/compensation/index': {
    title: '工具赔偿管理',
    view: () => import('./common/compensation/index.vue'),
    query: query<{ type?: string }>(),
  },
  'common/handover/detail': {
    title: '交接详情',
    // Takes the order's id, whereas the scrap detail takes a record as JSON in data.
    view: () => import('./common/handover/detail.vue'),
    query: query<{ type?: string; id?: string }>(),
  },
  'common/handover/index': {
    title: '工具交接查询',
    view: () => import('./common/handover/index.vue'),
    query: query<{ type?: string }>(),
  },
  'common/handover/new': {
    title: '新建交接',
    // data carries a tool to start with, draft a stored hand-over to go on with. Both are JSON and
    // both may be missing, which gives an empty form.
    view: () => import('./common/handover/new.vue'),
    query: query<{ data?: string; draft?: string }>(),
  },
  'common/iwms/detail': {
    title: '领料详情',
    view: () => import('./common/iwms/detail.vue'),
    query: query<{ data?: string }>(),
  },
  'common/iwms/index': {
    title: '工具领料查询',
    view: () => import('./common/iwms/index.vue'),
    query: query<{ type?: string }>(),
  },
  'common/scrap/detail': {
    title: '报废详情',
    view: () => import('./common/scrap/detail.vue'),
    query: query<{ type?: string; data?: string }>(),
  },
  'common/scrap/index': {
    title: '工具报废管理',
    view: () => import('./common/scrap/index.vue'),
    query: query<{ type?: string }>(),
  },
  'common/scrap/new': {
    title: '新建报废',
    // As with the hand-over, data is a tool and draft a stored scrap order.
    view: () => import('./common/scrap/new.vue'),
    query: query<{ data?: string; draft?: string }>(),
  },
  'common/toolQuery/detail': {
    title: '工具详情',
    // The tool comes either as a record in data or by its id.
    view: () => import('./common/toolQuery/detail.vue'),
    query: query<{ type?: string; data?: string; id?: string }>(),
  },
  'common/toolQuery/index': {
    title: '工具查询',
    view: () => import('./common/toolQuery/index.vue'),
    query: query<{ type?: string; status?: string }>(),
  },
  'myTool/assessment/detail': {
    title: '考核详情',
    view: () => import('./myTool/assessment/detail.vue'),
    query: query<{ data?: string }>(),
  },
  'myTool/assessment/index': { title: '考核评分', view: () => import('./myTool/assessment/index.vue') },
  'myTool/index': {
    title: '我的工具',
    // A menu entry carries its own code and audience; the other page that has one is the
    // headquarters' index.
    view: () => import('./myTool/index.vue'),
    menu: { code: 'h5:tool:mine', audience: toolKeepers, icon: 'hammer', tone: 'teal' },
  },
  'myTool/inventory/detail': {
    title: '盘点详情',
    view: () => import('./myTool/inventory/detail.vue'),
    query: query<{ data?: string }>(),
  },
  'myTool/inventory/index': { title: '工具盘点', view: () => import('./myTool/inventory/index.vue') },
  'myTool/inventory/new': {
    title: '盘点表填写',
    view: () => import('./myTool/inventory/new.vue'),
    query: query<{ data?: string }>(),
  },
  'toolManagement/assessment/detail': {
    title: '考核详情',
    // Has the same title as the page under myTool, but its own view and address. The doubled
    // toolManagement in that address is right: one comes from the common path, one from the key.
    view: () => import('./toolManagement/assessment/detail.vue'),
    query: query<{ data?: string }>(),
  },
  'toolManagement/assessment/index': {
    title: '考核评分',
    view: () => import('./toolManagement/assessment/index.vue'),
  },
  'toolManagement/assessment/station': {
    title: '服务站考核',
    view: () => import('./toolManagement/assessment/station.vue'),
    query: query<{ data?: string; stationId?: string; stationName?: string; stationCode?: string }>(),
  },
  'toolManagement/index': {
    title: '总部工具管理',
    view: () => import('./toolManagement/index.vue'),
    menu: { code: 'h5:tool:headquarters', audience: factoryService, icon: 'hammer', tone: 'teal' },
  },
  'toolManagement/inventory/detail': {
    title: '盘点详情',
    view: () => import('./toolManagement/inventory/detail.vue'),
    query: query<{ data?: string }>(),
  },
  'toolManagement/inventory/index': {
    title: '工具盘点管理',
    view: () => import('./toolManagement/inventory/index.vue'),
  },
  'toolManagement/inventory/new': {
    title: '新建盘点任务',
    view: () => import('./toolManagement/inventory/new.vue'),
  },
  'toolManagement/toolConfig/edit': {
    title: '编辑工具配置',
    view: () => import('./toolManagement/toolConfig/edit.vue'),
    query: query<{ data?: string }>(),
  },
  'toolManagement/toolConfig/index': {
    title: '工具配置',
    view: () => import('./toolManagement/toolConfig/index.vue'),
  },
  'toolManagement/toolConfig/new': {
    title: '新建工具配置',
    view: () => import('./toolManagement/toolConfig/new.vue'),
  },
})
export default pages

declare module '@/runtime/pages' {
  // Interfaces of the same name merge, so this adds to the one in the runtime module. The body is
  // empty because all members come from the type of pages.
  interface Addresses extends AddressesOf<typeof pages> {}
}
