import { definePages } from '@/runtime/pages'

export default definePages('/svcdesk', {
  'exclusive/back/index': {
    title: '我的回访',
    view: () => import('./exclusive/back/index.vue'),
    menu: { code: 'exclusiveBack', name: '专属回访', icon: 'phone-call', tone: 'green' },
  },
  'exclusive/service/index': {
    title: '我的服务',
    view: () => import('./exclusive/service/index.vue'),
    menu: { code: 'exclusiveService', name: '专属服务', icon: 'headset', tone: 'blue' },
  },
})
