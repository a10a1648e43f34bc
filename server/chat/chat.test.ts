/*
 * Plays the chat from its clients' side: `chatAs` connects a member, who then sends, reads and
 * sets things while others listen. Several checks depend on the threads and names of the demo
 * data. Messages and pushes arrive in their own time, so a test either takes a promise before it
 * acts or polls until the result shows. Two tests replace `setTimeout` and parts of `WebSocket`,
 * to get through long waits and broken lines quickly.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { appOauthLogout, getIMAccount, updatePushRole } from '@/api/login'
import type { ChatFile, Conversation, Message, MessageOf } from '@/device/chat'
import { at, cast, orgs } from '@server/core/cast'
import { members } from '@server/core/people'
import { backend, openSockets, person, phoneOf } from '@server/testing'
import { address, chatAs } from './testing'
import { threads } from './threads'

beforeEach(async () => {
  await openSockets()
})

const say = (text: string) => ({ type: 'TIMTextElem', payload: { text } }) as const

it('carries a message to the other one, and back that it was read', async () => {
  const [chen, zhou] = [await chatAs(cast.salesperson), await chatAs(cast.provinceManager)]
  const seenByZhou = async () => (await zhou.getConversationProfile(chen.conversationID)).conversation

  // Taken before the message is sent, since the event could otherwise pass with nobody waiting.
  const received = zhou.next<Message[]>('MESSAGE_RECEIVED')
  // A client may claim any sender. The checks below want `out` and 陈立 for the writer and `in` for
  // the reader, so neither forged value may get through.
  const forged = { from: 999, flow: 'in' }
  const { message } = await chen.sendMessage({
    conversationID: zhou.conversationID,
    ...say('明天见'),
    ...forged,
  })
  expect(message).toMatchObject({ flow: 'out', isPeerRead: false, nick: '陈立' })
  const sent = { ID: message.ID, nick: '陈立', payload: { text: '明天见' } }
  expect(await received).toMatchObject([{ ...sent, flow: 'in', conversationID: chen.conversationID }])
  expect(await seenByZhou()).toMatchObject({ unreadCount: 1, lastMessage: { messageForShow: '明天见' } })

  const read = chen.next<Message[]>('MESSAGE_READ_BY_PEER')
  await zhou.setMessageRead(chen)
  expect(await read).toMatchObject([{ ID: message.ID, isPeerRead: true }])
  expect(await seenByZhou()).toMatchObject({ unreadCount: 0 })
})

it('hands the history out page by page, to those who took part in it', async () => {
  const [chen, zhou, lin] = [
    await chatAs(cast.salesperson),
    await chatAs(cast.provinceManager),
    await chatAs(cast.serviceAdvisor),
  ]
  const { conversationID } = zhou
  // An empty `nextReqMessageID` asks for the newest page. The demo thread has 18 lines, so this
  // page holds 15 and the next one the 3 left, which is where `isCompleted` turns true.
  const latest = await chen.getMessageList({ conversationID, nextReqMessageID: '', count: 15 })
  const { nextReqMessageID } = latest
  const older = await chen.getMessageList({ conversationID, nextReqMessageID, count: 15 })
  expect([latest.isCompleted, older.isCompleted]).toEqual([false, true])
  // With the older page first, the ids rise only if each page runs from old to new as well. The
  // set below would be smaller than 18 if the pages overlapped.
  const ids = [...older.messageList, ...latest.messageList].map(({ ID }) => Number(ID))
  expect(ids).toEqual(ids.toSorted((a, b) => a - b))
  expect(new Set(ids).size).toBe(18)

  await expect(lin.getMessageList({ conversationID, nextReqMessageID: '', count: 15 })).rejects.toThrow(
    '会话不存在',
  )
})

it('stores pictures and recordings', async () => {
  const chen = await chatAs(cast.salesperson)
  // The length of a recording travels as an extra property on the file and comes back as `second`.
  const file: ChatFile = Object.assign(new File(['sound'], 'voice.webm', { type: 'audio/webm' }), {
    duration: 3,
  })
  const draft = { type: 'TIMSoundElem', payload: { file } } as const
  const { message } = await chen.sendMessage({
    conversationID: `C2C${cast.provinceManager.memberId}`,
    ...draft,
  })
  const { url, second } = message.payload as { url: string; second: number }
  expect(second).toBe(3)
  expect(await (await backend.request(url.replace(/.*ApiPrefix/, ''))).text()).toBe('sound')
})

it('keeps what each one set for a conversation', async () => {
  const [chen, zhou] = [await chatAs(cast.salesperson), await chatAs(cast.provinceManager)]
  await zhou.pinConversation({ ...chen, isPinned: true })
  await zhou.setMessageRemindType({
    userIDList: [String(chen.who.member.id)],
    messageRemindType: 'AcceptNotNotify',
  })
  const { conversationList } = await zhou.getConversationList()
  expect(conversationList[0]).toMatchObject({ isPinned: true, messageRemindType: 'AcceptNotNotify' })
  // The other side of the same conversation: 陈立 still has the empty setting, because a reminder
  // type belongs to one member's view.
  const { conversation } = await chen.getConversationProfile(zhou.conversationID)
  expect(conversation.messageRemindType).toBe('')
})

it('lists what comes at once, also where it was silenced, below what was pinned', async () => {
  const [chen, zhou] = [await chatAs(cast.salesperson), await chatAs(cast.provinceManager)]
  const heard = vi.fn()
  let list: Conversation[] = []
  zhou.on('MESSAGE_RECEIVED', heard)
  zhou.on('CONVERSATION_LIST_UPDATED', (some: Conversation[]) => (list = some))
  const pushes = await phoneOf(zhou.who)
  const userIDList = [String(chen.who.member.id)]
  // `Discard` keeps `MESSAGE_RECEIVED` from firing, but the list still changes and counts the
  // message as unread.
  await zhou.setMessageRemindType({ userIDList, messageRemindType: 'Discard' })
  await chen.sendMessage({ conversationID: zhou.conversationID, ...say('晚点再看') })
  await expect.poll(() => list[0]).toMatchObject({ conversationID: chen.conversationID, unreadCount: 1 })
  // The last conversation in the list has no new message, so it rises to the top by its pin. 周宁
  // starts without pins, as the demo pins this thread for 陈立 alone.
  const other = list.at(-1)!.conversationID
  await zhou.pinConversation({ conversationID: other, isPinned: true })
  await expect.poll(() => list[0].conversationID).toBe(other)
  expect([heard.mock.calls, pushes.at(-1)]).toEqual([[], '点击查看'])
})

it('pushes messages, except those of people whom the receiver muted', async () => {
  const [chen, zhou] = [await chatAs(cast.salesperson), person(cast.provinceManager)]
  const pushes = await phoneOf(zhou)

  const conversationID = `C2C${zhou.member.id}`
  const role = { fromImUserId: String(chen.who.member.id), toImUserId: '', bundleId: '' }
  await zhou(updatePushRole, { ...role, control: 'OFF' })
  await chen.sendMessage({ conversationID, ...say('不提醒') })
  await zhou(updatePushRole, { ...role, control: 'ON' })
  await chen.sendMessage({ conversationID, ...say('提醒') })
  // Had the first message been pushed, 不提醒 would stand in the first of these two places.
  await expect.poll(() => pushes.slice(-2)).toEqual(['点击查看', '提醒'])
})

it('pushes the messages of a group, except to who has muted that group', async () => {
  const [chen, zhou] = [await chatAs(cast.salesperson), await chatAs(cast.provinceManager)]
  const pushes = await phoneOf(zhou.who)
  const { conversationList } = await zhou.getConversationList()
  const { conversationID, groupProfile } = conversationList.find(({ type }) => type === 'GROUP')!
  const { groupID } = groupProfile!
  await zhou.setMessageRemindType({ groupID, messageRemindType: 'AcceptNotNotify' })
  await chen.sendMessage({ conversationID, ...say('不提醒') })
  // The group's setting is lifted and the sender muted instead. The next message still gets
  // pushed, so muting a peer doesn't reach into groups.
  await zhou.setMessageRemindType({ groupID, messageRemindType: '' })
  const mutedPeer = { fromImUserId: String(chen.who.member.id), toImUserId: '', bundleId: '' }
  await zhou.who(updatePushRole, { ...mutedPeer, control: 'OFF' })
  await chen.sendMessage({ conversationID, ...say('提醒') })
  await expect.poll(() => pushes.slice(-2)).toEqual(['点击查看', '陈立：提醒'])
})

it('is pushed with the way to it, whichever organisation its reader is signed in to', async () => {
  const ma = await chatAs(cast.engineer)
  const { conversationList } = await ma.getConversationList()
  const { conversationID } = conversationList.find(({ type }) => type === 'GROUP')!
  const path = `/pages/TUI-Chat/chat?conversationID=${conversationID}`
  // Compared as a string, so the order of the keys counts. It names the dealer in both rounds,
  // also when the reader is signed in to the other organisation.
  const payload = JSON.stringify({ orgId: orgs.dealer.id, clickTypeParam: { path } })
  for (const org of [orgs.dealer, orgs.socialStation]) {
    const pushes = await phoneOf(person(at(cast.stationManager, org)), message => JSON.stringify(message))
    await ma.sendMessage({ conversationID, ...say('车到了') })
    await expect.poll(() => JSON.parse(pushes.at(-1)!)).toMatchObject({ payload, pageShowsIt: true })
  }
})

it('ends with the session, and so do the pushes', async () => {
  const [chen, zhou] = [await chatAs(cast.salesperson), await chatAs(cast.provinceManager)]
  const pushes = await phoneOf(zhou.who)
  const heard: string[] = []
  zhou.on('MESSAGE_RECEIVED', ([{ payload }]: [MessageOf<'TIMTextElem'>]) => heard.push(payload.text))
  const write = (text: string) => chen.sendMessage({ conversationID: zhou.conversationID, ...say(text) })
  await write('在吗')
  await expect.poll(() => [heard, pushes.at(-1)]).toEqual([['在吗'], '在吗'])

  await zhou.who(appOauthLogout)
  // The writer is still signed in, so this goes through. It must reach neither the listener of the
  // ended session nor the phone.
  await write('机密')
  await expect(zhou.getConversationList()).rejects.toThrow()
  expect([heard, pushes.at(-1)]).toEqual([['在吗'], '在吗'])

  members.update(chen.who.member.id, { workStatus: false })
  await expect(write('我走了')).rejects.toThrow()
})

it('leaves a line that has died or never opens, and comes back on another one', async () => {
  const zhou = await chatAs(cast.provinceManager)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // The request is swallowed once, as on a dead line. The poll below waits until it was tried, so
  // that the 30 seconds start after it.
  const sent = vi.spyOn(WebSocket.prototype, 'send').mockImplementationOnce(() => {})
  const answer = zhou.getMyProfile().catch((error: Error) => error.message)
  await expect.poll(() => sent).toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await answer).toBe('left the chat')

  // This socket stays in `CONNECTING` and fires no event, so the client can leave it only by a
  // timer of its own.
  const neverOpens = Object.assign(new EventTarget(), { readyState: WebSocket.CONNECTING, close() {} })
  // A `function` is needed, since `new` can't call an arrow function. The object it returns takes
  // the place of the new instance.
  const opened = vi.spyOn(globalThis, 'WebSocket').mockImplementationOnce(function () {
    return neverOpens as WebSocket
  })
  vi.advanceTimersByTime(5000)
  await expect.poll(() => opened).toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(30_000)
  opened.mockRestore()

  vi.advanceTimersByTime(10_000) // each pause is longer than the last
  vi.useRealTimers()
  await expect.poll(() => zhou.getMyProfile().catch(() => undefined)).toMatchObject({ nick: '周宁' })
})

it('waits for large files while the line takes more of them, and then for the answer', async () => {
  const chen = await chatAs(cast.salesperson)
  const film = (content: string): ChatFile => new File([content], 'truck.mp4', { type: 'video/mp4' })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Nothing leaves, so no answer can come; `bufferedAmount` alone tells the client whether the
  // line still takes data.
  const sent = vi.spyOn(WebSocket.prototype, 'send').mockImplementation(() => {})
  const unsent = vi.spyOn(WebSocket.prototype, 'bufferedAmount', 'get')
  const outcome = vi.fn()
  async function send(content: string, left: number) {
    unsent.mockReturnValue(left)
    sent.mockClear()
    const draft = { type: 'TIMVideoFileElem', payload: { file: film(content) } } as const
    chen.sendMessage({ conversationID: `C2C${cast.provinceManager.memberId}`, ...draft }).catch(outcome)
    await expect.poll(() => sent.mock.calls.length).toBe(2)
  }
  await send('film', 4)
  await send('another film', 15)
  // Each round has less unsent than the one before, and 3 × 179 seconds pass without an error.
  // Once the buffer is empty, 179 + 4 = 183 seconds bring no answer, and both messages fail.
  for (const left of [12, 1, 0]) {
    unsent.mockReturnValue(left)
    await vi.advanceTimersByTimeAsync(179_000)
  }
  expect(outcome).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(4000)
  expect(outcome).toHaveBeenCalledTimes(2)
})

it('hangs up on whoever says too much at once', async () => {
  const chen = await chatAs(cast.salesperson)
  const conversationID = `C2C${cast.provinceManager.memberId}`
  // 6,000 characters of three bytes each make 18,000 bytes in UTF-8. The promise has to fail
  // rather than hang when the connection is closed.
  await expect(chen.sendMessage({ conversationID, ...say('长'.repeat(6000)) })).rejects.toThrow()
})

it('hangs up on whoever it can list no conversations for, and goes on for the others', async () => {
  const who = person(cast.salesperson)
  threads.insert({ type: 'C2C', memberIds: [who.member.id, cast.serviceAdvisor.memberId] }) // its members' `View`s are missing
  const told = vi.spyOn(console, 'error').mockReturnValue()
  const { userSig } = await who(getIMAccount, { userId: 0 })
  // Opened by hand, with the ticket as the first thing sent, because the close itself is what the
  // test waits for.
  const socket = new WebSocket(`ws://localhost${address}`)
  socket.addEventListener('open', () => socket.send(userSig))
  await new Promise(resolve => socket.addEventListener('close', resolve))
  expect(told).toHaveBeenCalledOnce()
  expect(await (await chatAs(cast.provinceManager)).getMyProfile()).toMatchObject({ nick: '周宁' })
})

it('lets a member in with one session at a time, in all its tabs, and once for each ticket', async () => {
  const first = await chatAs(cast.salesperson)
  const second = await chatAs(cast.salesperson)
  await expect.poll(() => first.kickedOut.mock.calls.length).toBe(1)
  await expect(first.getMyProfile()).rejects.toThrow()
  expect(await second.getMyProfile()).toMatchObject({ nick: '陈立' })

  // The same `who` means the same session, so this connection joins the second one instead of
  // ending it.
  const copiedTab = await chatAs(cast.salesperson, second.who)
  const zhou = await chatAs(cast.provinceManager)
  const heard = [second, copiedTab].map(tab => tab.next<Message[]>('MESSAGE_RECEIVED'))
  await zhou.sendMessage({ conversationID: second.conversationID, ...say('在吗') })
  for (const messages of await Promise.all(heard)) expect(messages).toMatchObject([say('在吗')])

  const { userSig } = await second.who(getIMAccount, { userId: 0 })
  const closes = () =>
    new Promise(resolve => {
      const socket = new WebSocket(`ws://localhost${address}`)
      socket.addEventListener('open', () => socket.send(userSig))
      // Code 4000 is the test's own mark that the ticket was accepted. The second try with the
      // same ticket is closed from the other end without a code, which a socket reports as 1005.
      socket.addEventListener('message', ({ data }) => data.includes('SDK_READY') && socket.close(4000))
      socket.addEventListener('close', ({ code }) => resolve(code))
    })
  expect([await closes(), await closes()]).toEqual([4000, 1005])
})

it('stays with the phone of the latest sign-in when an older one has its network back', async () => {
  // He signs in here first but connects last. The order of the sign-ins decides, so this late
  // connection is the one kicked out.
  const olderPhone = person(cast.salesperson)
  const phone = await chatAs(cast.salesperson)
  expect((await chatAs(cast.salesperson, olderPhone)).kickedOut).toHaveBeenCalledOnce()
  expect(await phone.getMyProfile()).toMatchObject({ nick: '陈立' })
  expect(phone.kickedOut).not.toHaveBeenCalled()

  // With the newer session gone, the older one may chat again.
  await phone.who(appOauthLogout)
  expect((await chatAs(cast.salesperson, olderPhone)).kickedOut).not.toHaveBeenCalled()
})
