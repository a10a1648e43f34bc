/*
 * Registers the pages for signing for delivered trucks: two lists with menu entries of their own,
 * the form for a signature and the check of the trucks.
 */
import { confirmSignCode, deliveryStaff, signConfirmers } from '@/api/marketing/deliveryOperation'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/marketing/marketingCompany/signList', {
  index: {
    title: '签收列表',
    // The right to confirm hangs below this entry as a child, with its own audience.
    view: () => import('./index.vue'),
    menu: {
      code: 'deliverySigns',
      audience: deliveryStaff,
      icon: 'clipboard-check',
      tone: 'green',
      children: { [confirmSignCode]: signConfirmers },
    },
  },
  indexOther: {
    title: '签收列表',
    // Has the same title as the other list; the menu tells them apart by name.
    view: () => import('./indexOther.vue'),
    menu: {
      code: 'carrierSigns',
      audience: deliveryStaff,
      icon: 'clipboard-plus',
      tone: 'green',
      name: '物流签收',
    },
  },
  signConfirm: {
    title: '电卡签收',
    view: () => import('./signConfirm.vue'),
    query: query<{ id?: string; vin?: string }>(),
  },
  truckCheck: {
    title: '实车点检',
    view: () => import('./truckCheck.vue'),
    query: query<{ vinList?: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
