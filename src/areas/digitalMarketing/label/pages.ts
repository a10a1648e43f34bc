import { definePages, query } from '@/runtime/pages'

const pages = definePages('/digitalMarketing/label', {
  index: { title: '添加标签', view: () => import('./index.vue'), query: query<{ clueId: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
