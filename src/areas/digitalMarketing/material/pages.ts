/*
 * Declares the routes of the material area under one prefix. Views are imported when they are
 * needed, and `query` gives the type of the parameters that a page takes.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/material', {
  detail: { title: '素材详情', view: () => import('./detail.vue'), query: query<{ code?: string }>() },
  newShareList: {
    title: 'Korvel重卡产品型谱',
    view: () => import('./newShareList.vue'),
    whiteAuto: true,
    query: query<{ subId?: string }>(),
  },
  pdfPreview: {
    title: '文件预览',
    view: () => import('./pdfPreview.vue'),
    query: query<{ pdfUrl?: string }>(),
  },
  recomandMaterial: {
    title: '素材推荐',
    view: () => import('./recomandMaterial.vue'),
    query: query<{ type?: string; stageCode?: string }>(),
  },
  search: { title: '搜索', view: () => import('./search.vue') },
  share: {
    title: '素材详情',
    view: () => import('./share.vue'),
    whiteAuto: true,
    query: query<{ code?: string }>(),
  },
  shareDetail: {
    title: '产品详情',
    view: () => import('./shareDetail.vue'),
    whiteAuto: true,
    query: query<{ code?: string }>(),
  },
})
export default pages

/**
 * Merges these addresses into the shared interface. The type is derived from `pages`, so a route
 * added above needs no second entry here.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
