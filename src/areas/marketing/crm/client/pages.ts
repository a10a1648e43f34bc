import { salesForce } from '@/api/audience'
import { demoCustomerId } from '@/api/earlierCustomers'
import { definePages, query } from '@/runtime/pages'

const earlier = { audience: salesForce, tone: 'grey' } as const

const pages = definePages('/marketing/crm/client', {
  allocationDetails: {
    title: '分配明细',
    view: () => import('./allocationDetails.vue'),
    query: query<{ auditFlowId: string; busiType?: string }>(),
  },
  approvalRecord: { title: '审批记录', view: () => import('./approvalRecord.vue') },
  businessInformation: {
    title: '企业信息',
    view: () => import('./businessInformation.vue'),
    query: query<{
      regNo?: string
      market?: string
      customerCate?: string
      from?: string
      clueNum?: string
    }>(),
  },
  createCustom: {
    title: '新增客户',
    view: () => import('./createCustom.vue'),
    query: query<{ customerCate?: string; customerCateName?: string; from?: string; clueNum?: string }>(),
  },
  customDetail: {
    title: '客户详情',
    view: () => import('./customDetail.vue'),
    query: query<{ customId: string; customerCate?: string; regionalCustomer?: string; from?: string }>(),
  },
  index: {
    title: '客户',
    view: () => import('./index.vue'),
    query: query<{
      onclikItem?: string
      urlType?: string
      changeFale?: string
      customerCate?: string
      infoIndex?: string
    }>(),
    menu: { code: 'salesCustomers', audience: salesForce, icon: 'users', tone: 'blue' },
  },
  locationMap: {
    title: '选择公司位置',
    view: () => import('./locationMap.vue'),
    query: query<{ latitude?: string; longitude?: string }>(),
  },
  riskProfile: {
    title: '客户画像',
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
    query: query<{
      pageTitle?: string
      customerCate?: string
      filterOwner?: string
      isRadio?: 0 | 1
      filterInfo?: string
      selectedInfo?: string
      needAdd?: string
      urlType?: string
      subIndex?: string
      sceneCustomerId?: string
    }>(),
  },

  // From earlier versions of the app
  create: {
    title: '新增客户',
    view: () => import('./create.vue'),
    menu: { ...earlier, code: 'salesEarlierCreate', name: '旧版建客户', icon: 'user-plus' },
  },
  newCreate: {
    title: '新增客户',
    view: () => import('./newCreate.vue'),
    menu: { ...earlier, code: 'salesEarlierNewCreate', name: '旧版建公司', icon: 'house-plus' },
  },
  detail: {
    title: '客户详情',
    view: () => import('./detail.vue'),
    query: query<{ id?: string; navIndex?: string; visitId?: string }>(),
    menu: {
      ...earlier,
      code: 'salesEarlierDetail',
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
      code: 'salesSalesStages',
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
