/*
 * Defines the to-do page under /office/myTodo, whose optional status comes with the query.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/office/myTodo', {
  index: { title: '我的待办', view: () => import('./index.vue'), query: query<{ status?: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
