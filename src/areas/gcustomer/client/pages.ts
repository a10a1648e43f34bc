import { demoCustomerId } from '@/api/earlierCustomers'
import { internationalForce } from '@/api/gcustomer/crm'
import { definePages, query } from '@/runtime/pages'

const earlier = { audience: internationalForce, tone: 'grey' } as const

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
  customDetail: {
    title: '客户详情',
    view: () => import('./customDetail.vue'),
    query: query<{ customId: string; customerCate?: string; regionalCustomer?: string; from?: string }>(),
  },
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

  // From earlier versions of the app
  create: {
    title: '新增客户',
    view: () => import('./create.vue'),
    menu: { ...earlier, code: 'internationalEarlierCreate', name: '旧版建客户', icon: 'user-plus' },
  },
  newCreate: {
    title: '新增客户',
    view: () => import('./newCreate.vue'),
    menu: { ...earlier, code: 'internationalEarlierNewCreate', name: '旧版建公司', icon: 'house-plus' },
  },
  detail: {
    title: '客户详情',
    view: () => import('./detail.vue'),
    query: query<{ id?: string; navIndex?: string; visitId?: string }>(),
    menu: {
      ...earlier,
      code: 'internationalEarlierDetail',
      name: '旧版客户',
      icon: 'book-user',
      query: { id: demoCustomerId },
    },
  },
  newDetail: {
    title: '客户详情',
    view: () => import('./newDetail.vue'),
    query: query<{ id?: string; navIndex?: string; visitId?: string }>(),
    menu: {
      ...earlier,
      code: 'internationalSalesStages',
      name: '销售阶段',
      icon: 'milestone',
      query: { id: demoCustomerId },
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
