import { internationalForce } from '@/api/gcustomer/crm'
import { customerPages, earlierPages } from '@/features/customerBook/addresses'
import { definePages, query } from '@/runtime/pages'

const earlier = earlierPages('international', internationalForce)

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
  createCustom: {
    title: '新增客户',
    view: () => import('./createCustom.vue'),
    query: query<{ customerCate?: string; customerCateName?: string; from?: string }>(),
  },
  customDetail: { ...customerPages.detail, view: () => import('./customDetail.vue') },
  index: {
    ...customerPages.list,
    view: () => import('./index.vue'),
    menu: { code: 'internationalCustomers', audience: internationalForce, icon: 'globe', tone: 'blue' },
  },
  locationMap: { ...customerPages.locationMap, view: () => import('./locationMap.vue') },
  riskProfile: { ...customerPages.riskProfile, view: () => import('./riskProfile.vue') },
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

  // From earlier versions of the app
  create: { ...earlier.create, view: () => import('./create.vue') },
  newCreate: { ...earlier.newCreate, view: () => import('./newCreate.vue') },
  detail: { ...earlier.detail, view: () => import('./detail.vue') },
  newDetail: { ...earlier.newDetail, view: () => import('./newDetail.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
