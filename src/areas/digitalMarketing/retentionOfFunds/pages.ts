import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/retentionOfFunds', {
  index: {
    title: '活动报名',
    view: () => import('./index.vue'),
    whiteAuto: true,
    query: query<{ channelParent?: string }>(),
  },
  success: { title: 'Korvel重卡迎五一500马力大狂欢', view: () => import('./success.vue'), whiteAuto: true },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
