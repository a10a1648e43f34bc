import { salesForce } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/crm/salesContract', {
  customerOrderSchedule: {
    title: '新建备货计划',
    view: () => import('./customerOrderSchedule.vue'),
    query: query<{ contractNumber?: string; orderNos?: string }>(),
  },
  details: {
    title: '销售合同详情',
    view: () => import('./details.vue'),
    query: query<{ contractId?: string }>(),
  },
  list: {
    title: '销售合同列表',
    view: () => import('./list.vue'),
    menu: {
      code: 'salesContracts',
      audience: salesForce,
      icon: 'file-pen-line',
      tone: 'blue',
      name: '销售合同',
    },
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
