/*
 * Registers the conversation list and the settings of a single chat, both loaded on first use. The
 * list also gets a menu entry for store staff, while the settings need a `conversationID` in their
 * address.
 */
import { storeStaff } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/pages/TUI-Conversation', {
  'conversation/conversation': {
    title: '消息',
    view: () => import('./conversation/conversation.vue'),
    // Everybody else has the chats as a tab of the home page.
    menu: { code: 'conversations', audience: storeStaff, icon: 'message-circle', tone: 'blue' },
  },
  'info-setting/setting': {
    title: '聊天设置',
    view: () => import('./info-setting/setting.vue'),
    query: query<{ conversationID: string }>(),
  },
})
export default pages

/**
 * Merges these addresses into the shared interface, so the compiler knows them wherever addresses
 * are typed.
 */
declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}
