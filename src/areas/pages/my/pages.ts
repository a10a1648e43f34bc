/*
 * Registers the pages of the user's own area under /pages/my and merges their addresses, with the
 * queries that two of them take, into the Addresses interface. Each view loads on demand.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/pages/my', {
  aboutKorvel: { title: '关于Korvel卡车', view: () => import('./aboutKorvel.vue') },
  historyInvoice: { title: '历史开票信息', view: () => import('./historyInvoice.vue') },
  index: { title: '我的', view: () => import('./index.vue') },
  selfInfo: { title: '个人信息收集清单', view: () => import('./selfInfo.vue') },
  selfInfoDetail: {
    title: '个人信息收集清单',
    view: () => import('./selfInfoDetail.vue'),
    query: query<{ title: string; val: string }>(),
  },
  'settings/index': { title: '设置', view: () => import('./settings/index.vue') },
  'settings/upgradecheck': {
    title: '版本更新',
    view: () => import('./settings/upgradecheck.vue'),
    query: query<{
      version?: string
      type?: string
      downloadURL?: string
      /**
       * In the route this is text: the settings test finds 'false' there, which would count as
       * true if it were tested as it stands.
       */
      forceUpdate?: boolean
      updateDesc?: string
    }>(),
  },
  threeInfo: { title: '第三方信息共享清单', view: () => import('./threeInfo.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
