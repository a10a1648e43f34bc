import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/material', {
  detail: { title: '素材详情', query: query<{ code?: string }>() },
  newShareList: { title: 'Korvel重卡产品型谱', query: query<{ subId?: string }>() },
  pdfPreview: { title: '文件预览', query: query<{ pdfUrl?: string }>() },
  recomandMaterial: { title: '素材推荐', query: query<{ type?: string; stageCode?: string }>() },
  search: { title: '搜索' },
  share: { title: '素材详情', query: query<{ code?: string }>() },
  shareDetail: { title: '产品详情', query: query<{ code?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
