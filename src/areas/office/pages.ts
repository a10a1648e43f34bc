/*
 * Defines the to-do page and the three wallet pages under /office, with the folder as part of each
 * key.
 */
import { definePages } from '@/runtime/pages'

export default definePages('/office', {
  'myTodo/index': { title: '我的待办', view: () => import('./myTodo/index.vue') },
  'myWallet/bill': { title: '账单', view: () => import('./myWallet/bill.vue') },
  'myWallet/billDetail': { title: '账单', view: () => import('./myWallet/billDetail.vue') },
  'myWallet/index': { title: '企业钱包', view: () => import('./myWallet/index.vue') },
})
