import { definePages } from '@/runtime/pages'

export default definePages('/digitalMarketing', {
  'search/index': { title: '搜索', view: () => import('./search/index.vue') },
})
