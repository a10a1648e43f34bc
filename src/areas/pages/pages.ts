import { definePages } from '@/runtime/pages'

export default definePages('/pages', {
  index: { title: '首页', view: () => import('./index.vue') },
  'login/feishu': { title: '登录', view: () => import('./login/feishu.vue'), whiteAuto: true },
  'login/index': { title: '登录', view: () => import('./login/index.vue'), whiteAuto: true },
  'login/login': { title: '登录', view: () => import('./login/login.vue'), whiteAuto: true },
  'my/settings/upgradecheck': { title: '版本更新', view: () => import('./my/settings/upgradecheck.vue') },
})
