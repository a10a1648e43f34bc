import { definePages } from '@/runtime/pages'

export default definePages('/digitalMarketing', {
  'me/code': { title: '我的购车推荐二维码', view: () => import('./me/code.vue') },
  'me/scan': { title: '授权登录', view: () => import('./me/scan.vue') },
  'search/index': { title: '搜索', view: () => import('./search/index.vue') },
})
