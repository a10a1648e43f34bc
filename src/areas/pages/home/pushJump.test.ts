/*
 * Puts a push message into storage, mounts a bare page that uses `usePushJump`, and moves a fake
 * clock to see which page opens and whether the message is gone. `switchTo` enters an organisation
 * by writing to the user store, which the code under test reads again after waiting. Other pages
 * are imitated by entries on `stackPages`, and a tapped message by the event `pushTapped`. Before
 * each test the user is put back into organisation 11.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { OrgRecord } from '@/api/login'
import { EventBus } from '@/runtime/emitter'
import { shownToast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'
import { kept } from '@/store/stored'
import { createPage, stackPages } from '@/runtime/stack'
import { mountPage, testRouter } from '@/testing/page'
import { usePushJump } from './pushJump'

const org = (id: number) => ({ id, name: `${id}` }) as OrgRecord
const showMessages = vi.fn()
/** Switches to an organisation. Nobody can enter organisation 12. */
const switchTo = vi.fn(async (target: OrgRecord) => {
  // For 12 the promise still resolves, so the caller has to notice the failure by comparing
  // `user.org` afterwards.
  if (target.id !== 12) useUserStore().org = target
})

beforeEach(() => {
  vi.useFakeTimers()
  useUserStore().$patch({ org: org(11), orgs: [org(11), org(12), org(13)] })
})
afterEach(() => {
  vi.clearAllMocks()
})

const show = () => mountPage({ setup: () => usePushJump(switchTo, showMessages), template: '<p />' })
const toastText = () => shownToast.value?.message
/**
 * `showMessages` changes no route, so its calls are looked at first.
 */
const opened = () => (showMessages.mock.calls.length ? 'messages' : testRouter.currentRoute.value.path)

// The id "11" counts as the current organisation 11. 99 isn't among the user's organisations, and
// the last two payloads yield no object, so these three are dropped and the route stays "/".
test.each([
  ['{"orgId":"11","clickTypeParam":{"path":"/a?id=1"}}', '/a'],
  ['{"orgId":11,"clickTypeParam":{}}', 'messages'],
  ['{"orgId":13,"clickTypeParam":{"path":"/a"}}', '/a'],
  ['{"orgId":13}', 'messages'],
  ['{"orgId":99,"clickTypeParam":{"path":"/a"}}', '/'],
  ['{"orgId":11', '/'],
  ['7', '/'],
])('a push with %s opens %s, once', async (payload, expected) => {
  kept.pushPayload.set(payload)
  await show()
  await vi.advanceTimersByTimeAsync(999)
  expect(opened()).toBe('/')
  await vi.advanceTimersByTimeAsync(1)
  expect(opened()).toBe(expected)
  expect(kept.pushPayload.get()).toBeUndefined()
})

/** The user opens another page and comes back, or looks at another app. */
const leave = () => stackPages.push(createPage(1, testRouter.currentRoute.value))
async function comeBack() {
  stackPages.splice(1)
  for (const hidden of [true, false]) {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
    document.dispatchEvent(new Event('visibilitychange'))
    await nextTick()
  }
  await vi.advanceTimersByTimeAsync(1000)
}

test('a push waits while another page is open, and for a second try to enter its organisation', async () => {
  kept.pushPayload.set('{"orgId":13,"clickTypeParam":{"path":"/a"}}')
  await show()
  leave()
  await vi.advanceTimersByTimeAsync(1000)
  expect(switchTo).not.toHaveBeenCalled()
  // This call resolves without switching, so the message is remembered in `missed` and stays; the
  // next return enters 13 and opens /a.
  switchTo.mockImplementationOnce(async () => {})
  await comeBack()
  expect(opened()).toBe('/')
  await comeBack()
  expect(opened()).toBe('/a')

  // The first failure for 12 replaces the older `missed` and keeps the message; the second finds
  // it equal and removes it.
  kept.pushPayload.set('{"orgId":12}')
  for (const left of ['{"orgId":12}', undefined]) {
    await comeBack()
    expect(kept.pushPayload.get()).toBe(left)
  }
})

test('a push that is tapped while the home page is in sight leads on at once', async () => {
  await show()
  await vi.advanceTimersByTimeAsync(1000)
  kept.pushPayload.set('{"orgId":11,"clickTypeParam":{"path":"/a"}}')
  EventBus.emit('pushTapped')
  await vi.advanceTimersByTimeAsync(1000)
  expect(opened()).toBe('/a')
})

test('a push that is tapped on another page opens over it, or tells that it waits for its organisation', async () => {
  await show()
  leave()
  for (const [orgId, expected, told] of [
    [99, '/', undefined],
    [13, '/', '返回首页后，将切换公司并打开这条消息'],
    [11, '/a', undefined],
  ] as const) {
    shownToast.value = undefined
    kept.pushPayload.set(`{"orgId":${orgId},"clickTypeParam":{"path":"/a"}}`)
    EventBus.emit('pushTapped')
    // Zero milliseconds settle promises but don't reach the 1000 of `look`, so 99 and 13 are still
    // waiting when the next message overwrites them.
    await vi.advanceTimersByTimeAsync(0)
    expect([opened(), toastText()]).toEqual([expected, told])
  }
  expect(kept.pushPayload.get()).toBeUndefined()
})

test('a push about the page that is in sight loads that again, and opens no second one', async () => {
  await show()
  await testRouter.push({ path: '/a', query: { data: '{"id":1}', status: 'of the list that led there' } })
  leave()
  const refresh = vi.fn()
  stackPages.at(-1)!.refreshers.add(refresh)
  const open = vi.spyOn(testRouter, 'push')
  // Each row holds the id and the total calls of `refresh` and `push`, which add up over both
  // rounds. Id 1 matches the page in sight although the message has no `status`; id 2 opens a
  // page.
  for (const [id, ...calls] of [
    [1, 1, 0],
    [2, 1, 1],
  ]) {
    const path = `/a?data=${encodeURIComponent(JSON.stringify({ id }))}`
    kept.pushPayload.set(JSON.stringify({ orgId: 11, clickTypeParam: { path } }))
    EventBus.emit('pushTapped')
    expect([refresh, open].map(one => one.mock.calls.length)).toEqual(calls)
  }
})

test('a push that waits for its organisation gives way to a newer one', async () => {
  let enter = () => {}
  switchTo.mockImplementationOnce(async target => {
    await new Promise<void>(resolve => (enter = resolve))
    useUserStore().org = target
  })
  kept.pushPayload.set('{"orgId":13,"clickTypeParam":{"path":"/old"}}')
  await show()
  await vi.advanceTimersByTimeAsync(1000)
  kept.pushPayload.set('{"orgId":11,"clickTypeParam":{"path":"/new"}}')
  await comeBack()
  // The first jump now finds a different message stored and gives up. The second, queued behind it
  // in `last`, finds the user in 13, switches back to 11 and opens /new.
  enter()
  await vi.advanceTimersByTimeAsync(0)
  expect(opened()).toBe('/new')
})
