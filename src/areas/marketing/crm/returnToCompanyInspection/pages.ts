import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/returnToCompanyInspection', {
  'applicationForm/applicationDetail': {
    title: '回司考察申请详情',
    query: query<{ id?: string; orderType?: string }>(),
  },
  'applicationForm/feedback': {
    title: '回司考察反馈单详情',
    query: query<{ id?: string; detail?: string }>(),
  },
  'applicationForm/index': { title: '新建回司考察申请单', query: query<{ type?: string; id?: string }>() },
  index: { title: '回司考察' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
