import { salesAdministrators } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/visit/nationalReports', {
  absentees: {
    title: '今日缺勤人员',
    view: () => import('./absentees.vue'),
    query: query<{ deptId?: string; queryDate?: string }>(),
  },
  customerDetail: {
    title: '本月新购客户',
    view: () => import('./customerDetail.vue'),
    query: query<{ queryDate?: string; index?: string }>(),
  },
  customerOverview: {
    title: '客户总览',
    view: () => import('./customerOverview.vue'),
    query: query<{
      queryDate?: string
      index?: string
      isBig?: string
      customerType?: string
      province?: string
      provinceName?: string
      city?: string
      cityName?: string
    }>(),
  },
  deliverDetail: {
    title: '本月发货明细',
    view: () => import('./deliverDetail.vue'),
    query: query<{ queryDate?: string }>(),
  },
  index: {
    title: '全国报表',
    view: () => import('./index.vue'),
    menu: { code: 'nationalReports', audience: salesAdministrators, icon: 'chart-column-big', tone: 'blue' },
  },
  loanDetail: {
    title: '货款明细',
    view: () => import('./loanDetail.vue'),
    query: query<{ queryDate?: string }>(),
  },
  planDetail: {
    title: '本月目标客户与计划',
    view: () => import('./planDetail.vue'),
    query: query<{ queryDate?: string }>(),
  },
  replacementDetail: {
    title: '目标客户更换明细',
    view: () => import('./replacementDetail.vue'),
    query: query<{ queryDate?: string; companyId?: string }>(),
  },
  saleDetail: {
    title: '本月计划销售明细',
    view: () => import('./saleDetail.vue'),
    query: query<{ queryDate?: string }>(),
  },
  sales: { title: '全国销售人数', view: () => import('./sales.vue'), query: query<{ queryDate?: string }>() },
  signDetail: {
    title: '本月签订明细',
    view: () => import('./signDetail.vue'),
    query: query<{ queryDate?: string }>(),
  },
  tableDetail: {
    title: '目标客户拜访',
    view: () => import('./tableDetail.vue'),
    query: query<{ date?: string; pageType?: string; mark?: string; workTag?: string }>(),
  },
  visitDetail: {
    title: '拜访详细情况',
    view: () => import('./visitDetail.vue'),
    query: query<{ date?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
