import { leasingStaff } from '@/api/tenantMarketing/crm'
import { customerPages } from '@/features/customerBook/addresses'
import { definePages, query } from '@/runtime/pages'

/** The customer page of earlier versions of the app, which had two addresses for it. */
const earlierDetail = { ...customerPages.earlierDetail, view: () => import('./detail.vue') }

const pages = definePages('/tenantMarketing/client', {
  allocationDetails: {
    title: '审批内容',
    view: () => import('./allocationDetails.vue'),
    query: query<{ instanceIdStr?: string; instanceTitle?: string; busiBillType?: string }>(),
  },
  approvalRecord: {
    title: '审批记录',
    view: () => import('./approvalRecord.vue'),
    query: query<{ month?: string }>(),
    menu: { code: 'tenantApprovals', audience: leasingStaff, icon: 'stamp', tone: 'violet' },
  },
  createCustom: {
    title: '新增客户',
    view: () => import('./createCustom.vue'),
    query: query<{ customerCate?: string; customerCateName?: string; from?: string; isTransfer?: string }>(),
  },
  customDetail: { ...customerPages.detail, view: () => import('./customDetail.vue') },
  detail: earlierDetail,
  index: {
    ...customerPages.list,
    view: () => import('./index.vue'),
    menu: {
      code: 'tenantCustomers',
      audience: leasingStaff,
      icon: 'building-2',
      tone: 'blue',
      name: '招商客户',
    },
  },
  locationMap: { ...customerPages.locationMap, view: () => import('./locationMap.vue') },
  newDetail: earlierDetail,
  riskProfile: { ...customerPages.riskProfile, view: () => import('./riskProfile.vue') },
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
