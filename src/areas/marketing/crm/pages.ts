/*
 * Registers the customer pages, the personal page and two pages of the visit flow under the common
 * CRM path. Only the customer list has a menu entry, and it names no audience. No page here
 * declares parameters for its address.
 */
import { definePages } from '@/runtime/pages'

/**
 * The keys hold subfolders, so one call covers several: 'client/index' stands for
 * /marketing/crm/client/index.
 */
export default definePages('/marketing/crm', {
  'client/allocationDetails': { title: '分配明细', view: () => import('./client/allocationDetails.vue') },
  'client/approvalRecord': { title: '审批记录', view: () => import('./client/approvalRecord.vue') },
  'client/businessInformation': { title: '企业信息', view: () => import('./client/businessInformation.vue') },
  'client/createCustom': { title: '新增客户', view: () => import('./client/createCustom.vue') },
  'client/customDetail': { title: '客户详情', view: () => import('./client/customDetail.vue') },
  'client/index': {
    title: '客户',
    view: () => import('./client/index.vue'),
    menu: { code: 'salesCustomers', icon: 'users', tone: 'blue' },
  },
  'client/locationMap': { title: '选择公司位置', view: () => import('./client/locationMap.vue') },
  'client/riskProfile': { title: '客户画像', view: () => import('./client/riskProfile.vue') },
  'client/selectCustomers': { title: '选择客户', view: () => import('./client/selectCustomers.vue') },
  'my/index': { title: '', view: () => import('./my/index.vue') },
  'visit/endVisitSuccess': { title: '结束拜访成功', view: () => import('./visit/endVisitSuccess.vue') },
  'visit/selectLabel/index': { title: '选择条件', view: () => import('./visit/selectLabel/index.vue') },
})
