import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/vRCarViewing', {
  details: { title: 'VR看车', query: query<{ vrUrl?: string }>() },
  list: { title: 'VR看车列表' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
