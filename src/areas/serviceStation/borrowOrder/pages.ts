import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/borrowOrder', {
  create: { title: '新建借件单' },
  detail: { title: '借件单详情', query: query<{ id?: string; action?: string }>() },
  index: { title: '借件单' },
  inventory: { title: '借件库存查询' },
  materialBorrowItems: {
    title: '借件单据',
    query: query<{
      materialNo?: string
      materialName?: string
      materialPic?: string
      supplierWarehouseName?: string
    }>(),
  },
  myBorrow: { title: '我的借件' },
  returnDetail: { title: '核销单详情', query: query<{ id: string }>() },
  returnEdit: { title: '新建核销单', query: query<{ borrowId?: string; id?: string; copy?: string }>() },
  returnList: { title: '核销单', query: query<{ borrowNo?: string; status?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
