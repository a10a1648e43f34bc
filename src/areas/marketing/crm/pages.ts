import { definePages } from '@/runtime/pages'

export default definePages('/marketing/crm', {
  'my/index': { title: '', view: () => import('./my/index.vue') },
  'visit/endVisitSuccess': { title: '结束拜访成功', view: () => import('./visit/endVisitSuccess.vue') },
  'visit/selectLabel/index': { title: '选择条件', view: () => import('./visit/selectLabel/index.vue') },
})
