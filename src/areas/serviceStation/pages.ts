import { definePages } from '@/runtime/pages'

export default definePages('/serviceStation', {
  'myFeedback/detail': { title: '反馈详情', view: () => import('./myFeedback/detail.vue') },
  'myFeedback/index': { title: '我的反馈', view: () => import('./myFeedback/index.vue') },
})
