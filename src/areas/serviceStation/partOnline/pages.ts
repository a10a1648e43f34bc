import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/partOnline', {
  addressList: { title: '收货地址', query: query<{ id?: string }>() },
  createAddress: { title: '编辑收货地址', query: query<{ id?: string }>() },
  detail: { title: '配件意向单详情', query: query<{ id: string }>() },
  edit: { title: '新建配件意向单', query: query<{ id?: string; copy?: string }>() },
  index: { title: '配件意向单' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
