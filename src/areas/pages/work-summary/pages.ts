/*
 * Defines the two work-summary pages under one path prefix, each with a view that is imported on
 * demand and a menu entry for signed-in users.
 */
import { signedIn } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/pages/work-summary', {
  'attention-summary': {
    title: '关注用户总结',
    view: () => import('./attention-summary.vue'),
    query: query<{ workNo?: string; date?: string }>(),
    menu: { code: 'attentionSummary', audience: signedIn, name: '关注总结', icon: 'users', tone: 'violet' },
  },
  'my-summary': {
    title: '我的行程总结',
    view: () => import('./my-summary.vue'),
    menu: { code: 'mySummary', audience: signedIn, name: '行程总结', icon: 'notebook-text', tone: 'green' },
  },
})
export default pages

/**
 * Merges these addresses into the shared interface; they follow from the definitions above, so a
 * renamed page changes the type too.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
