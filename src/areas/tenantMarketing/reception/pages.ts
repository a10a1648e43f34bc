import { definePages, query } from '@/runtime/pages'

const pages = definePages('/tenantMarketing/reception', {
  'reception-add/index': {
    title: '添加接待',
    query: query<{ id?: string; customerType?: string; type?: string }>(),
  },
  'reception-list/index': { title: '接待列表' },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
