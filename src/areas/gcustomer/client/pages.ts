import { internationalForce } from '@/api/gcustomer/crm'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/gcustomer/client', {
  allocationDetails: {
    title: '分配明细',
    view: () => import('./allocationDetails.vue'),
    query: query<{ auditFlowId?: string; busiType?: string }>(),
  },
  approvalRecord: {
    title: '审批记录',
    view: () => import('./approvalRecord.vue'),
    menu: { code: 'internationalApprovals', audience: internationalForce, icon: 'stamp', tone: 'amber' },
  },
  businessInformation: {
    title: '工商信息',
    view: () => import('./businessInformation.vue'),
    query: query<{ regNo?: string; customerCate?: string; from?: string }>(),
  },
  create: { title: '新增客户' },
  createCustom: {
    title: '新增客户',
    view: () => import('./createCustom.vue'),
    query: query<{ customerCate?: string; customerCateName?: string; from?: string }>(),
  },
  customDetail: {
    title: '客户详情',
    view: () => import('./customDetail.vue'),
    query: query<{ customId: string; customerCate?: string; regionalCustomer?: string; from?: string }>(),
  },
  detail: { title: '客户详情', query: query<{ id?: string; visitId?: string }>() },
  index: {
    title: '客户',
    view: () => import('./index.vue'),
    menu: { code: 'internationalCustomers', audience: internationalForce, icon: 'globe', tone: 'blue' },
    query: query<{ urlType?: string; customerCate?: string; onclikItem?: string; changeFale?: string }>(),
  },
  locationMap: {
    title: '选择公司位置',
    view: () => import('./locationMap.vue'),
    query: query<{ latitude?: string; longitude?: string }>(),
  },
  newCreate: { title: '新增客户' },
  newDetail: { title: '客户详情', query: query<{ id?: string; visitId?: string }>() },
  riskProfile: {
    title: '初画像信息确认页',
    view: () => import('./riskProfile.vue'),
    query: query<{
      localCustId?: string
      custType?: string
      phoneNum?: string
      customerCompanyName?: string
    }>(),
  },
  selectCustomers: {
    title: '选择拜访客户',
    view: () => import('./selectCustomers.vue'),
    query: query<{
      visitType?: string
      customerCate?: string
      needAdd?: string
      selectedInfo?: string
      filterOwner?: string
    }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
