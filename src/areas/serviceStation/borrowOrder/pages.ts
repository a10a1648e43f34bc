import { homeStations, serviceStaff } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/borrowOrder', {
  create: {
    title: '新建借件单',
    view: () => import('./create.vue'),
    query: query<{ id?: string; copy?: string }>(),
  },
  detail: {
    title: '借件单详情',
    view: () => import('./detail.vue'),
    query: query<{ id?: string; action?: string }>(),
  },
  index: {
    title: '借件单',
    view: () => import('./index.vue'),
    menu: { code: 'borrowOrders', audience: serviceStaff, icon: 'package-plus', tone: 'blue' },
  },
  inventory: {
    title: '借件库存查询',
    view: () => import('./inventory.vue'),
    menu: { code: 'borrowedStock', audience: serviceStaff, icon: 'boxes', tone: 'violet' },
  },
  materialBorrowItems: {
    title: '借件单据',
    view: () => import('./materialBorrowItems.vue'),
    query: query<{
      materialNo?: string
      materialName?: string
      materialPic?: string
      supplierWarehouseName?: string
    }>(),
  },
  myBorrow: {
    title: '我的借件',
    view: () => import('./myBorrow.vue'),
    query: query<{ status?: number }>(),
    menu: { code: 'myBorrowings', audience: homeStations, icon: 'package-open', tone: 'teal' },
  },
  returnDetail: {
    title: '核销单详情',
    view: () => import('./returnDetail.vue'),
    query: query<{ id: string }>(),
  },
  returnEdit: {
    title: '新建核销单',
    view: () => import('./returnEdit.vue'),
    query: query<{ borrowId?: string; id?: string; copy?: string }>(),
  },
  returnList: {
    title: '核销单',
    view: () => import('./returnList.vue'),
    menu: { code: 'returnOrders', audience: serviceStaff, icon: 'package-check', tone: 'green' },
    query: query<{ borrowNo?: string; status?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
