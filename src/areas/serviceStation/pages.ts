/*
 * Declares the feedback, acceptance and handover pages directly under `/serviceStation`. Only the
 * acceptance list has a menu entry, and the views are imported on demand.
 */
import { definePages } from '@/runtime/pages'

export default definePages('/serviceStation', {
  'myFeedback/detail': { title: '反馈详情', view: () => import('./myFeedback/detail.vue') },
  'myFeedback/index': { title: '我的反馈', view: () => import('./myFeedback/index.vue') },
  'acceptanceOrder/index': {
    title: '验收单列表',
    view: () => import('./acceptanceOrder/index.vue'),
    menu: { code: '4s:app:board', name: '海外验收', icon: 'clipboard-check', tone: 'teal' },
  },
  'bootOrder/index': { title: '交机单', view: () => import('./bootOrder/index.vue') },
})
