import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/accidentCarManage', {
  add: { title: '添加' },
  detail: { title: '查看', query: query<{ id: string }>() },
  edit: { title: '编辑', query: query<{ id?: string }>() },
  index: { title: '事故车管理' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
