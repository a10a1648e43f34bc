import { definePages } from '@/runtime/pages'

export default definePages('/pages', {
  'TUI-Chat/chat': { title: '聊天', view: () => import('./TUI-Chat/chat.vue') },
  'TUI-Conversation/conversation/conversation': {
    title: '消息',
    view: () => import('./TUI-Conversation/conversation/conversation.vue'),
  },
  'TUI-Conversation/info-setting/setting': {
    title: '聊天设置',
    view: () => import('./TUI-Conversation/info-setting/setting.vue'),
  },
  employee: { title: '选择人员', view: () => import('./employee.vue') },
  index: { title: '首页', view: () => import('./index.vue') },
  'login/feishu': { title: '登录', view: () => import('./login/feishu.vue'), whiteAuto: true },
  'login/index': { title: '登录', view: () => import('./login/index.vue'), whiteAuto: true },
  'login/login': { title: '登录', view: () => import('./login/login.vue'), whiteAuto: true },
  menu: { title: '全部应用', view: () => import('./menu.vue') },
  'my/aboutKorvel': { title: '关于Korvel卡车', view: () => import('./my/aboutKorvel.vue') },
  'my/historyInvoice': { title: '历史开票信息', view: () => import('./my/historyInvoice.vue') },
  'my/index': { title: '我的', view: () => import('./my/index.vue') },
  'my/selfInfo': { title: '个人信息收集清单', view: () => import('./my/selfInfo.vue') },
  'my/selfInfoDetail': { title: '个人信息收集清单', view: () => import('./my/selfInfoDetail.vue') },
  'my/settings/index': { title: '设置', view: () => import('./my/settings/index.vue') },
  'my/settings/upgradecheck': { title: '版本更新', view: () => import('./my/settings/upgradecheck.vue') },
  'my/threeInfo': { title: '第三方信息共享清单', view: () => import('./my/threeInfo.vue') },
  'offlineDetection/offlineDetection': {
    title: '离线检测',
    view: () => import('./offlineDetection/offlineDetection.vue'),
    menu: { code: 'offlineDetection', icon: 'radar', tone: 'teal' },
  },
  'work-summary/attention-summary': {
    title: '关注用户总结',
    view: () => import('./work-summary/attention-summary.vue'),
    menu: { code: 'attentionSummary', name: '关注总结', icon: 'users', tone: 'violet' },
  },
  'work-summary/my-summary': {
    title: '我的行程总结',
    view: () => import('./work-summary/my-summary.vue'),
    menu: { code: 'mySummary', name: '行程总结', icon: 'notebook-text', tone: 'green' },
  },
  'task/index': {
    title: '任务清单',
    view: () => import('./task/index.vue'),
    menu: { code: 'task', icon: 'list-checks', tone: 'violet' },
  },
  'task/taskList': { title: '任务列表', view: () => import('./task/taskList.vue') },
  'task/taskDetail': { title: '任务详情', view: () => import('./task/taskDetail.vue') },
  'task/addTask': { title: '任务', view: () => import('./task/addTask.vue') },
  'task/applyChange': { title: '申请变更', view: () => import('./task/applyChange.vue') },
  'task/confirmCheckDate': { title: '任务考核日期确认', view: () => import('./task/confirmCheckDate.vue') },
})
