/*
 * Runs the settings page of one chat against the test server and compares three places: the
 * switches on screen, the conversation at the chat service, and the server's list of muted peers.
 * Each test signs in with `enterChat` before it opens the page, because both the page and
 * `atService` need a chat client. Changes travel asynchronously, so results are polled.
 */
import { delay } from 'es-toolkit'
import { expect, it } from 'vitest'
import { imClient, type RemindType } from '@/device/chat'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { mutedPeers } from '@server/chat/account'
import { enterChat } from '@server/chat/testing'
import { allAnswered, intercept } from '@server/testing'
import Setting from './setting.vue'

const conversationID = `C2C${cast.provinceManager.memberId}`

async function openSettings() {
  const page = await mountPage(Setting, { conversationID })
  // The switches may not be there right after mounting, and a tap by index needs all three.
  await expect.poll(() => page.findAll('[role=switch]').length).toBe(3)
  // Looked up anew on each call, so a redrawn switch is never read from an old element.
  const switches = () => page.findAll('[role=switch]')
  return {
    tap: (index: number) => switches()[index].trigger('click'),
    /** Whether the chat is pinned, muted and notified, and whether the server pushes its messages. */
    state: () => [
      ...switches().map(one => one.attributes('aria-checked') === 'true'),
      mutedPeers.all().length === 0,
    ],
  }
}
const atService = async () => (await imClient()!.getConversationProfile(conversationID)).conversation

it.each<[RemindType, boolean[]]>([
  ['', [true, false, true, true]],
  ['AcceptAndNotify', [true, false, true, true]],
  ['AcceptNotNotify', [true, true, true, false]],
  ['Discard', [true, false, false, false]],
])('shows the remind type "%s", and tells the server', async (messageRemindType, state) => {
  await enterChat(cast.salesperson)
  // The type is set at the chat service before the page opens, so the switches must pick it up
  // from there. The test itself never writes to the muted peers.
  await imClient()!.setMessageRemindType({
    userIDList: [String(cast.provinceManager.memberId)],
    messageRemindType,
  })
  const settings = await openSettings()
  await expect.poll(settings.state).toEqual(state)
})

it('changes one remind type with two switches', async () => {
  await enterChat(cast.salesperson)
  const { tap, state } = await openSettings()
  // Each step starts from the state the last one left. Muting while notifications are off turns
  // them on again, and turning them off clears the mute, so the two switches never show muted
  // without notified.
  const steps: [tap: number, state: boolean[], type: RemindType][] = [
    [1, [true, true, true, false], 'AcceptNotNotify'],
    [1, [true, false, true, true], ''],
    [2, [true, false, false, false], 'Discard'],
    [1, [true, true, true, false], 'AcceptNotNotify'],
    [2, [true, false, false, false], 'Discard'],
    [2, [true, false, true, true], ''],
  ]
  for (const [index, expected, messageRemindType] of steps) {
    await tap(index)
    await expect.poll(state).toEqual(expected)
    expect(await atService()).toMatchObject({ messageRemindType })
  }
  await tap(0)
  await expect.poll(atService).toMatchObject({ isPinned: false })
})

it('tells the server in the order of the taps, though the first is slow to arrive', async () => {
  await enterChat(cast.salesperson)
  const { tap } = await openSettings()
  // Lets requests from opening the page finish first, so that none of them uses up the delay
  // below.
  await allAnswered()
  const arrived: string[] = []
  // Holds one delay. The first request pops it and waits, while the next finds the list empty and
  // goes straight on. Sent side by side, the two would arrive as ON, OFF.
  const lines = [delay(100)]
  intercept(async (url, { body }) => {
    if (!url.endsWith('PushRole')) return
    await lines.pop()
    arrived.push(JSON.parse(String(body)).control)
  })
  await tap(1)
  await tap(1)
  await expect.poll(() => arrived).toEqual(['OFF', 'ON'])
})
