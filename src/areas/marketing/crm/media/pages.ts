/*
 * Registers the pages for publishing on social media: the list with its menu entry, the upload of
 * credentials, the details, the instructions and the settings. The keys are parts of the
 * addresses, so renaming one changes where its page is found.
 */
import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/media', {
  'relase/index': {
    title: '自媒体发布管理',
    view: () => import('./relase/index.vue'),
    menu: {
      code: 'mediaPublishing',
      audience: salesForce,
      icon: 'clapperboard',
      tone: 'violet',
      name: '自媒体发布',
    },
  },
  'set/credential': {
    title: '上传凭证',
    // The time is a month such as '2026-03', and the page keeps unsent credentials by that month.
    view: () => import('./set/credential.vue'),
    query: query<{ time?: string; id?: string }>(),
  },
  'set/detail': {
    title: '自媒体发布详情',
    view: () => import('./set/detail.vue'),
    query: query<{ id?: string; time?: string }>(),
  },
  'set/remark': { title: '凭证上传操作说明', view: () => import('./set/remark.vue') },
  'set/setting': { title: '设置', view: () => import('./set/setting.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
