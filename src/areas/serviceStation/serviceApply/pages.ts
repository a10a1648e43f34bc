import { factory } from '@/api/audience'
import { approveCode } from '@/api/serviceStation/serviceApply'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/serviceApply', {
  detail: {
    title: '服务申请',
    query: query<{ applyOrderId?: string; workOrderId?: string; orderType?: string; isEdit?: string }>(),
  },
  index: {
    title: '服务申请',
    permissions: { [approveCode]: factory },
    query: query<{ orderStatus?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
