/*
 * Registers the chat page, loaded on first use, and adds its address to the app's typed addresses.
 */
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/pages/TUI-Chat', {
  chat: { title: '聊天', view: () => import('./chat.vue'), query: query<{ conversationID: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
