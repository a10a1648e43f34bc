/*
 * Defines the wallet's three pages under /office/myWallet; a bill opens with or without a type,
 * but billDetail needs the busiSn of its trade.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/office/myWallet', {
  bill: {
    title: '账单',
    view: () => import('./bill.vue'),
    query: query<{ type?: string; fromBech?: string }>(),
  },
  billDetail: { title: '账单', view: () => import('./billDetail.vue'), query: query<{ busiSn: string }>() },
  index: { title: '企业钱包', view: () => import('./index.vue') },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
