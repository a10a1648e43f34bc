import { inOrg } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/acceptanceOrder', {
  check: { title: '验收', view: () => import('./check.vue'), query: query<{ id?: string }>() },
  detail: { title: '验收单详情', view: () => import('./detail.vue'), query: query<{ id?: string }>() },
  index: {
    title: '验收单列表',
    view: () => import('./index.vue'),
    menu: {
      code: '4s:app:board',
      audience: inOrg('INTL_SOCIAL'),
      name: '海外验收',
      icon: 'clipboard-check',
      tone: 'teal',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
