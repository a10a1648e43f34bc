import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { OrgRecord } from '@/api/login'
import { storage } from '@/device/storage'
import { useUserStore } from '@/store/modules/user'
import { mountPage, testRouter } from '@/testing/page'
import { usePushJump } from './pushJump'

const org = (id: number) => ({ id, name: `${id}` }) as OrgRecord
const showMessages = vi.fn()
/** Organisation 12 lets nobody in. */
const switchTo = vi.fn(async (target: OrgRecord) => {
  if (target.id !== 12) useUserStore().org = target
})

beforeEach(() => {
  vi.useFakeTimers()
  useUserStore().$patch({ org: org(11), orgs: [org(11), org(12), org(13)] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

const show = () => mountPage({ setup: () => usePushJump(switchTo, showMessages), template: '<p />' })
const opened = () => (showMessages.mock.calls.length ? 'messages' : testRouter.currentRoute.value.path)

test.each([
  ['{"orgId":"11","clickTypeParam":{"path":"/a?id=1"}}', '/a'],
  ['{"orgId":11,"clickTypeParam":{}}', 'messages'],
  ['{"orgId":13,"clickTypeParam":{"path":"/a"}}', '/a'],
  ['{"orgId":13}', 'messages'],
  ['{"orgId":12,"clickTypeParam":{"path":"/a"}}', '/'],
  ['{"orgId":99,"clickTypeParam":{"path":"/a"}}', '/'],
  ['{"orgId":11', '/'],
  ['7', '/'],
])('a push with %s opens %s, once', async (payload, expected) => {
  storage.set('pushClickTypeUrlPayload', payload)
  await show()
  await vi.advanceTimersByTimeAsync(999)
  expect(opened()).toBe('/')
  await vi.advanceTimersByTimeAsync(1)
  expect(opened()).toBe(expected)
  expect(storage.get('pushClickTypeUrlPayload')).toBe('')
})

test('a push that waits for its organisation gives way to a newer one', async () => {
  let enter = () => {}
  switchTo.mockImplementationOnce(async target => {
    await new Promise<void>(resolve => (enter = resolve))
    useUserStore().org = target
  })
  storage.set('pushClickTypeUrlPayload', '{"orgId":13,"clickTypeParam":{"path":"/old"}}')
  await show()
  await vi.advanceTimersByTimeAsync(1000)
  storage.set('pushClickTypeUrlPayload', '{"orgId":11,"clickTypeParam":{"path":"/new"}}')
  for (const hidden of [true, false]) {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
    document.dispatchEvent(new Event('visibilitychange'))
    await nextTick()
  }
  await vi.advanceTimersByTimeAsync(1000)
  enter()
  await vi.advanceTimersByTimeAsync(0)
  expect(opened()).toBe('/new')
})
