/*
 * Tests the conversation list from a single row up to the whole page. Row tests mount the item
 * alone with a changed copy of `plain`. Page tests feed the list either through real messages
 * between two signed-in people or through events on `EventBus`, which need no sign-in. They cover
 * what a row shows, what survives an update, and when a tap may open a chat.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, test, vi } from 'vitest'
import type { Conversation } from '@/device/chat'
import { EventBus } from '@/runtime/emitter'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { chatAs, enterChat } from '@server/chat/testing'
import TUIConversationItem from './conversation-item/index.vue'
import Conversations from './index.vue'

const plain: Conversation = {
  conversationID: 'C2C7',
  type: 'C2C',
  userProfile: { userID: '7', nick: '陈立' },
  unreadCount: 0,
  messageRemindType: '',
  isPinned: false,
}
/**
 * The user profile is cleared because it would otherwise carry over from `plain`.
 */
const group = { type: 'GROUP', userProfile: undefined } as const

test.each<[string, Partial<Conversation>, string[]]>([
  ['100 unread messages', { unreadCount: 100 }, ['99+', '陈立']],
  ['99 unread messages', { unreadCount: 99, messageRemindType: 'AcceptAndNotify' }, ['99', '陈立']],
  ['muted messages', { unreadCount: 3, messageRemindType: 'AcceptNotNotify' }, ['dot', '陈立']],
  ['nothing unread', { messageRemindType: 'AcceptNotNotify' }, ['陈立']],
  ['no notifications', { unreadCount: 3, messageRemindType: 'Discard' }, ['陈立', '已关闭通知']],
  ['a pinned one', { isPinned: true }, ['陈立', '已置顶']],
  ['a remark', { remark: '陈经理' }, ['陈经理']],
  ['a person without a name', { userProfile: { userID: '7' } }, ['7']],
  ['a group', { ...group, groupProfile: { groupID: 'g1', name: '一线' } }, ['一线']],
  ['a group without a name', { ...group, groupProfile: { groupID: 'g1' } }, ['g1']],
  ['the system', { type: '@TIM#SYSTEM' }, ['系统通知']],
])('a row with %s', (_, record, expected) => {
  const row = mount(TUIConversationItem, { props: { conversation: { ...plain, ...record } } })
  const badge = row.find('.van-badge')
  // A badge without text is the dot of a muted chat. A missing badge gives false, which the filter
  // below removes, so the list holds only what is visible, in order.
  const shown = [
    badge.exists() && (badge.text() || 'dot'),
    row.get('h2').text(),
    ...row.findAll('.mark').map(mark => mark.attributes('aria-label')),
  ]
  expect(shown.filter(Boolean)).toEqual(expected)
})

it('shows what others write in the row that the user may be swiping, and opens the chat', async () => {
  const { id } = await enterChat(cast.provinceManager)
  const chen = await chatAs(cast.salesperson)
  const page = await mountPage(Conversations)
  await page.shows('陈立')
  // Kept to compare after the update: a replaced element would break off a swipe in progress.
  const swiped = page.get('.van-swipe-cell').element

  const payload = { text: '客户刚刚签了合同，明天上午过来提车' }
  await chen.sendMessage({ conversationID: `C2C${id}`, type: 'TIMTextElem', payload })
  // The row shows the first 15 of the 17 characters.
  await expect.poll(() => page.get('[role=listitem] p').text()).toBe('客户刚刚签了合同，明天上午过来')
  expect(page.get('[role=listitem] .van-badge').text()).toBe('1')
  // `toBe` compares identity, so a new element with the same content would fail.
  expect(page.get('.van-swipe-cell').element).toBe(swiped)

  await page.get('[role=listitem]').trigger('click')
  const opened = () => testRouter.currentRoute.value.fullPath
  await expect.poll(opened).toBe(`/pages/TUI-Chat/chat?conversationID=${chen.conversationID}`)
})

it('offers another try where the line is gone, and shows the conversations once the chat is back', async () => {
  await enterChat(cast.provinceManager)
  await chatAs(cast.provinceManager) // a second sign-in ends the app's connection
  const page = await mountPage(Conversations)
  await expect.poll(() => page.find('.empty-failed').exists()).toBe(true)
  await page.get('.empty-failed button').trigger('click')
  // Checked without waiting, since the spinner has to appear as soon as the button is tapped.
  expect(page.find('.van-loading').exists()).toBe(true)

  await enterChat(cast.provinceManager)
  // The new sign-in comes first, so the page finds a working client when this event makes it load
  // again.
  EventBus.emit('isSDKReady', { isSDKReady: true })
  await expect.poll(() => page.findAll('[role=listitem]').length).toBeGreaterThan(0)
})

it('draws no row without an id, and keeps its rows when the chat fails', async () => {
  const page = await mountPage(Conversations)
  EventBus.emit('CONVERSATION_LIST_UPDATED', [plain, { ...plain, conversationID: '' }])
  await expect.poll(() => page.findAll('[role=listitem]').length).toBe(1)
  // The failure arrives as a message event whose `message` is text instead of a record, and the
  // row must outlast it.
  EventBus.emit('udpateMessage', { message: 'xx' })
  await expect.poll(() => page.findAll('[role=listitem]').length).toBe(1)
})

it('lets no tap open another chat that a new message has just brought to that place', async () => {
  const page = await mountPage(Conversations)
  // The two chats differ only in their id, so the order of ids is all that can tell the lists
  // apart.
  const [chen, zhou] = ['C2C7', 'C2C8'].map(conversationID => ({ ...plain, conversationID }))
  async function takesTaps(...list: Conversation[]) {
    EventBus.emit('CONVERSATION_LIST_UPDATED', list)
    await flushPromises()
    // The `moved` class marks rows that have just changed places. A higher unread count in the
    // same order leaves it off, while swapping the two chats sets it.
    return !page.find('.near-rows.moved').exists()
  }
  expect(await takesTaps(chen, zhou)).toBe(true)
  expect(await takesTaps({ ...chen, unreadCount: 1 }, zhou)).toBe(true)
  expect(await takesTaps(zhou, chen)).toBe(false)
})

it('says how long ago something was written whenever the user comes back', async () => {
  vi.setSystemTime('2026-12-31T22:00')
  await enterChat(cast.provinceManager)
  const page = await mountPage(Conversations)
  // Gives false until the row has a time, so polling goes on instead of throwing.
  const time = () => page.find('[role=listitem] time').exists() && page.get('[role=listitem] time').text()
  await expect.poll(time).toBe('2小时前')
  // Ten hours later the calendar day has changed, so the text becomes yesterday although less than
  // 24 hours have passed since the message.
  vi.setSystemTime('2027-01-01T08:00')
  // Moving the clock redraws nothing by itself. Leaving the app and coming back is what makes the
  // page work out its times again.
  await switchApps()
  await expect.poll(time).toBe('昨天')
})
