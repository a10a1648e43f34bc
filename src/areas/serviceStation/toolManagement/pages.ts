import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/toolManagement', {
  'common/compensation/detail': { title: '赔偿详情', query: query<{ no?: string }>() },
  'common/compensation/index': { title: '工具赔偿管理', query: query<{ type?: string }>() },
  'common/handover/detail': { title: '交接详情' },
  'common/handover/index': { title: '工具交接查询', query: query<{ type?: string }>() },
  'common/handover/new': { title: '新建交接', query: query<{ data?: string }>() },
  'common/iwms/detail': { title: '领料详情' },
  'common/iwms/index': { title: '工具领料查询', query: query<{ type?: string }>() },
  'common/scrap/detail': { title: '报废详情', query: query<{ type?: string; data?: string }>() },
  'common/scrap/index': { title: '工具报废管理', query: query<{ type?: string }>() },
  'common/scrap/new': { title: '新建报废', query: query<{ data?: string }>() },
  'common/toolQuery/detail': {
    title: '工具详情',
    query: query<{ type?: string; data?: string; id?: string }>(),
  },
  'common/toolQuery/index': { title: '工具查询', query: query<{ type?: string }>() },
  'myTool/assessment/detail': { title: '考核详情', query: query<{ data?: string }>() },
  'myTool/assessment/index': { title: '考核评分' },
  'myTool/index': { title: '我的工具' },
  'myTool/inventory/detail': { title: '盘点详情', query: query<{ data?: string }>() },
  'myTool/inventory/index': { title: '工具盘点' },
  'myTool/inventory/new': { title: '盘点表填写', query: query<{ data?: string }>() },
  'toolManagement/assessment/detail': { title: '考核详情', query: query<{ data?: string }>() },
  'toolManagement/assessment/index': { title: '考核评分' },
  'toolManagement/assessment/station': {
    title: '服务站考核',
    query: query<{ data?: string; stationId?: string; stationName?: string; stationCode?: string }>(),
  },
  'toolManagement/index': { title: '总部工具管理' },
  'toolManagement/inventory/detail': { title: '盘点详情', query: query<{ data?: string }>() },
  'toolManagement/inventory/index': { title: '工具盘点管理' },
  'toolManagement/inventory/new': { title: '新建盘点任务' },
  'toolManagement/toolConfig/edit': { title: '编辑工具配置', query: query<{ data?: string }>() },
  'toolManagement/toolConfig/index': { title: '工具配置' },
  'toolManagement/toolConfig/new': { title: '新建工具配置' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
