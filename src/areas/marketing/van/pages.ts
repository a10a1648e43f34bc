import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/van', {
  'topManager/apply': { title: '上装申请', query: query<{ id?: string }>() },
  'topManager/history': {
    title: '历史记录',
    query: query<{ id?: string; flowOneId?: string; flowTwoId?: string }>(),
  },
  'topManager/index': { title: '上装管理' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
