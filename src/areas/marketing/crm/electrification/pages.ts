import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/electrification', {
  'approval/index': { title: '服务申请审批', query: query<{ code?: string; auditor?: string }>() },
  'approval/maintain': { title: '保养记录审批', query: query<{ id?: string; auditor?: string }>() },
  'dailyOperateData/fleetDailyReport': {
    title: '车队日报',
    query: query<{ fleetId?: string; date?: string }>(),
  },
  'dailyOperateData/fleetList': { title: '车队列表', query: query<{ query?: string; isRegion?: string }>() },
  'operationalData/detail': {
    title: '停运车辆',
    query: query<{
      startDate?: string
      endDate?: string
      areaName?: string
      subCompanyId?: string
      provinceDeptId?: string
    }>(),
  },
  'orderProcess/index': {
    title: '电池故障预工单',
    query: query<{ id?: string; appCode?: string; app_code?: string; code?: string; state?: string }>(),
  },
  'orderProcess/serviceOrder': { title: '服务工单' },
  'overLoad/detail': {
    title: '超载明细',
    query: query<{ fleetId?: string; fleetName?: string; startDay?: string; endDay?: string }>(),
  },
  'overLoad/index': { title: '车辆超载报告' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
