import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/media', {
  'relase/index': { title: '自媒体发布管理' },
  'set/credential': { title: '上传凭证', query: query<{ time?: string; id?: string }>() },
  'set/detail': { title: '自媒体发布详情', query: query<{ id?: string; time?: string }>() },
  'set/remark': { title: '凭证上传操作说明' },
  'set/setting': { title: '设置' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
