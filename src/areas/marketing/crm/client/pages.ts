/*
 * Declares the pages under /marketing/crm/client with their titles, the queries they take and the
 * views they load. Pages that are described elsewhere spread those settings in from
 * `customerPages` or `earlier` and add the view from this folder. The declaration at the end makes
 * the resulting addresses known to the types of the page runtime.
 */
import { salesForce } from '@/api/audience'
import { customerPages, earlierPages } from '@/features/customerBook/addresses'
import { definePages, query } from '@/runtime/pages'

const earlier = earlierPages('sales', salesForce)

const pages = definePages('/marketing/crm/client', {
  allocationDetails: {
    title: '分配明细',
    // The import sits inside a function, so a view's code is fetched when the page is needed and
    // not together with this table.
    view: () => import('./allocationDetails.vue'),
    query: query<{ auditFlowId: string; busiType?: string }>(),
  },
  approvalRecord: { title: '审批记录', view: () => import('./approvalRecord.vue') },
  businessInformation: {
    title: '企业信息',
    view: () => import('./businessInformation.vue'),
    query: query<{
      regNo?: string
      /** Hands the company over without asking whose customer it is. For markets whose server can't tell. */
      registerOnly?: 'yes'
      customerCate?: string
      from?: string
      clueNum?: string
      /** The customer of the form below this page. Undefined for a new customer. */
      customId?: string
    }>(),
  },
  createCustom: {
    title: '新增客户',
    view: () => import('./createCustom.vue'),
    query: query<{
      customerCate?: string
      customerCateName?: string
      from?: string
      clueNum?: string
      clueName?: string
      cluePhone?: string
    }>(),
  },
  customDetail: { ...customerPages.detail, view: () => import('./customDetail.vue') },
  index: {
    title: '客户',
    view: () => import('./index.vue'),
    query: query<{
      /**
       * The spelling of these keys is part of the address. Whoever renames one has to change the
       * places that build such addresses too.
       */
      onclikItem?: string
      urlType?: string
      changeFale?: string
      customerCate?: string
      infoIndex?: string
    }>(),
    menu: { code: 'salesCustomers', audience: salesForce, icon: 'users', tone: 'blue' },
  },
  locationMap: { ...customerPages.locationMap, view: () => import('./locationMap.vue') },
  riskProfile: { ...customerPages.riskProfile, title: '客户画像', view: () => import('./riskProfile.vue') },
  selectCustomers: {
    title: '选择客户',
    view: () => import('./selectCustomers.vue'),
    query: query<{
      /**
       * Some of these also decide where the choice is stored. The page's tests find it under
       * `subFleets` with needAdd '1', under `activeData` with urlType '3', and under
       * `selectdCeneCustomer` with neither.
       */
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
  create: { ...earlier.create, view: () => import('./create.vue') },
  newCreate: { ...earlier.newCreate, view: () => import('./newCreate.vue') },
  detail: { ...earlier.detail, view: () => import('./detail.vue') },
  newDetail: { ...earlier.newDetail, view: () => import('./newDetail.vue') },
})
export default pages

declare module '@/runtime/pages' {
  // Merges into the interface of the runtime module. Because it is derived from `pages`, an entry
  // added above needs no second declaration here.
  interface Addresses extends AddressesOf<typeof pages> {}
}
