import { definePages, query } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/client', {
  allocationDetails: {
    title: '审批内容',
    query: query<{ instanceIdStr?: string; instanceTitle?: string; busiBillType?: string }>(),
  },
  approvalRecord: { title: '审批记录' },
  createCustom: {
    title: '新增客户',
    query: query<{ customerCate?: string; customerCateName?: string; from?: string; isTransfer?: string }>(),
  },
  customDetail: {
    title: '客户详情',
    query: query<{ customId: string; customerCate?: string; regionalCustomer?: string; from?: string }>(),
  },
  detail: { title: '客户详情', query: query<{ id?: string; navIndex?: string; visitId?: string }>() },
  index: {
    title: '客户',
    query: query<{ onclikItem?: string; urlType?: string; changeFale?: string; customerCate?: string }>(),
  },
  locationMap: { title: '选择公司位置', query: query<{ latitude?: string; longitude?: string }>() },
  newDetail: { title: '客户详情', query: query<{ id?: string; navIndex?: string; visitId?: string }>() },
  riskProfile: {
    title: '初画像信息确认页',
    query: query<{
      localCustId?: string
      custType?: string
      phoneNum?: string
      customerCompanyName?: string
    }>(),
  },
  selectCustomers: { title: '选择客户' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
