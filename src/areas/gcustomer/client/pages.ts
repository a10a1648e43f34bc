import { definePages, query } from '@/runtime/pages'

const pages = definePages('/gcustomer/client', {
  allocationDetails: { title: '分配明细', query: query<{ auditFlowId?: string; busiType?: string }>() },
  approvalRecord: { title: '审批记录' },
  businessInformation: {
    title: '工商信息',
    query: query<{ regNo?: string; customerCate?: string; from?: string }>(),
  },
  create: { title: '新增客户' },
  createCustom: {
    title: '新增客户',
    query: query<{ customerCate?: string; customerCateName?: string; from?: string }>(),
  },
  customDetail: {
    title: '客户详情',
    query: query<{ customId: string; customerCate?: string; regionalCustomer?: string; from?: string }>(),
  },
  detail: { title: '客户详情', query: query<{ id?: string; visitId?: string }>() },
  index: {
    title: '客户',
    query: query<{ urlType?: string; customerCate?: string; onclikItem?: string; changeFale?: string }>(),
  },
  locationMap: { title: '选择公司位置', query: query<{ latitude?: string; longitude?: string }>() },
  newCreate: { title: '新增客户' },
  newDetail: { title: '客户详情', query: query<{ id?: string; visitId?: string }>() },
  riskProfile: {
    title: '初画像信息确认页',
    query: query<{
      localCustId?: string
      custType?: string
      phoneNum?: string
      customerCompanyName?: string
    }>(),
  },
  selectCustomers: {
    title: '选择拜访客户',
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
