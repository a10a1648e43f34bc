/*
 * Declares pages of several subfolders under the common prefix; the key holds the rest of the
 * path, so `me/code` becomes `/digitalMarketing/me/code`.
 */
import { definePages } from '@/runtime/pages'

export default definePages('/digitalMarketing', {
  'me/code': { title: '我的购车推荐二维码', view: () => import('./me/code.vue') },
  'me/scan': { title: '授权登录', view: () => import('./me/scan.vue') },
  'newClues/index': {
    title: '新增线索',
    view: () => import('./newClues/index.vue'),
    menu: { code: 'jf:crm:app:clue-add', icon: 'user-round-plus', tone: 'blue' },
  },
  'search/index': { title: '搜索', view: () => import('./search/index.vue') },
})
