import { leasingStaff } from '@/api/tenantMarketing/crm'
import { definePages, query } from '@/runtime/pages'

/** Earlier versions of the app know it under two addresses. */
const earlierDetail = {
  title: '客户详情',
  view: () => import('./detail.vue'),
  query: query<{ id?: string; navIndex?: string; visitId?: string }>(),
}

const pages = definePages('/tenantMarketing/client', {
  allocationDetails: {
    title: '审批内容',
    view: () => import('./allocationDetails.vue'),
    query: query<{ instanceIdStr?: string; instanceTitle?: string; busiBillType?: string }>(),
  },
  approvalRecord: {
    title: '审批记录',
    view: () => import('./approvalRecord.vue'),
    menu: { code: 'tenantApprovals', audience: leasingStaff, icon: 'stamp', tone: 'violet' },
  },
  createCustom: {
    title: '新增客户',
    view: () => import('./createCustom.vue'),
    query: query<{ customerCate?: string; customerCateName?: string; from?: string; isTransfer?: string }>(),
  },
  customDetail: {
    title: '客户详情',
    view: () => import('./customDetail.vue'),
    query: query<{ customId: string; customerCate?: string; regionalCustomer?: string; from?: string }>(),
  },
  detail: earlierDetail,
  index: {
    title: '客户',
    view: () => import('./index.vue'),
    menu: {
      code: 'tenantCustomers',
      audience: leasingStaff,
      icon: 'building-2',
      tone: 'blue',
      name: '招商客户',
    },
    query: query<{ onclikItem?: string; urlType?: string; changeFale?: string; customerCate?: string }>(),
  },
  locationMap: {
    title: '选择公司位置',
    view: () => import('./locationMap.vue'),
    query: query<{ latitude?: string; longitude?: string }>(),
  },
  newDetail: earlierDetail,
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
    title: '选择客户',
    view: () => import('./selectCustomers.vue'),
    query: query<{ customerCate?: string; pageTitle?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
