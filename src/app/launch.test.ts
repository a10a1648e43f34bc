import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { getIMAccount } from '@/api/login'
import { imClient } from '@/device/chat'
import { simulate } from '@/device/platform'
import { storage, stored } from '@/device/storage'
import { EventBus } from '@/runtime/emitter'
import { shownToast } from '@/runtime/feedback'
import { noteLineBack } from '@/runtime/lifecycle'
import { checkDeviceClock } from '@/store/deviceClock'
import { useUserStore } from '@/store/modules/user'
import { kept } from '@/store/stored'
import { cast } from '@server/core/cast'
import { intercept, openSockets, person } from '@server/testing'
import { launch } from './launch'

let pushes: (message: { data: string }) => void
const server = vi.fn(async () => Response.json({}))
const plugin = vi.fn()
const hear = ({ detail }: CustomEvent<string>) => plugin(detail)

class PushSocket {
  addEventListener(event: string, handler: typeof pushes) {
    if (event === 'message') pushes = handler
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', PushSocket)
  vi.spyOn(globalThis, 'fetch').mockImplementation(server)
  addEventListener('plugincall', hear as EventListener)
  vi.clearAllMocks()
})
afterEach(() => {
  removeEventListener('plugincall', hear as EventListener)
  vi.unstubAllGlobals()
})

/** The listeners end with the test, or they would hear what the next file types. */
function start() {
  const scope = effectScope()
  const listen = vi.spyOn(globalThis, 'addEventListener')
  scope.run(() => launch())
  const listeners = [...listen.mock.calls]
  listen.mockRestore()
  onTestFinished(() => {
    scope.stop()
    for (const [event, listener, options] of listeners) removeEventListener(event, listener, options)
  })
}

function comeBack() {
  for (const hidden of [true, false]) {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  return flushPromises()
}

function storeSession() {
  const { session } = person(cast.salesperson)
  storage.set('Token', session.access_token)
  storage.set('userData', session.additional_user)
  return session.additional_user
}

it('checks for updates 10 s after the start, and then whenever the user comes back', async () => {
  start()
  await comeBack()
  expect(server).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(server).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(61_000)
  await comeBack()
  expect(server).toHaveBeenCalledTimes(2)
})

it('keeps what the last push message wants opened', () => {
  start()
  pushes({ data: JSON.stringify({ title: '新消息', payload: '{"orgId":11}' }) })
  pushes({ data: JSON.stringify({ title: '通知' }) })
  expect(kept.pushPayload.get()).toBe('{"orgId":11}')
})

it('sends what the last run left unsaid once its user has signed in again, and has a line', async () => {
  const userData = storeSession()
  const token = kept.token.get()!
  const note = { method: 'post', path: 'called', declaration: {}, params: { id: 7 }, key: '1-2' }
  stored('lateNotes').set([note])
  kept.token.set('')
  const send = vi.fn<(body: unknown) => Promise<Response>>(async () => new Response('{}'))
  send.mockRejectedValueOnce(new TypeError('no line'))
  intercept((url, { body }) => (url.endsWith('called') ? send(body) : undefined))
  start()
  await flushPromises()
  expect(send).not.toHaveBeenCalled()
  useUserStore().SET_TOKEN(token)
  useUserStore().SET_USER_DATA(userData)
  await flushPromises()
  expect(send.mock.calls).toEqual([['{"id":7}']])
  noteLineBack()
  await flushPromises()
  expect(send.mock.calls).toEqual([['{"id":7}'], ['{"id":7}']])
  noteLineBack()
  await flushPromises()
  expect(send).toHaveBeenCalledTimes(2)
})

it('tells the server of a sign-out that has found no line once there is one, hours later, and not before', async () => {
  storeSession()
  const signOut = vi.fn(async () => Response.json({}))
  intercept(url => (url.endsWith('/logout') ? signOut() : undefined))
  signOut.mockRejectedValue(new TypeError('no line'))
  start()
  useUserStore().endSession()
  await vi.advanceTimersByTimeAsync(7_200_000)
  expect(signOut).toHaveBeenCalledOnce()
  signOut.mockResolvedValue(Response.json({}))
  noteLineBack()
  await flushPromises()
  expect(signOut).toHaveBeenCalledTimes(2)
  expect(kept.endedToken.get()).toBeUndefined()
})

it('tells the company when the clock of the phone is wrong, whose time visits carry', async () => {
  const { userId } = storeSession()
  start()
  const heard = vi.fn()
  intercept((url, { body }) => void (url.endsWith('track/upload') && heard(body)))
  server.mockResolvedValueOnce(Response.json({ dateTime: new Date(Date.now() - 600_000).toISOString() }))
  await checkDeviceClock(userId)
  await flushPromises()
  const [event] = JSON.parse(heard.mock.lastCall![0])
  expect(event).toMatchObject({ eventType: 'sysTimeError', eventId: expect.stringContaining('netTime') })
})

describe('a stored user', () => {
  const videoSignIn = 'scenenativeplugin sceneNativeCall login '
  beforeEach(() => {
    simulate({
      platform: 'android',
      plugins: { 'scenenativeplugin sceneNativeCall check-permission': '{"code":200}' },
    })
  })

  it('enters the video service and the chat, and leaves both when kicked out', async () => {
    await openSockets()
    const { userId, username, accountId } = storeSession()
    useUserStore().restore()
    const ready = vi.fn()
    const stop = EventBus.on('isSDKReady', ready)
    start()
    await vi.advanceTimersByTimeAsync(1000)
    expect(plugin).toHaveBeenCalledWith(videoSignIn + JSON.stringify({ userID: userId, name: username }))
    await vi.waitFor(() => expect(ready).toHaveBeenCalledWith({ isSDKReady: true }))
    stop()
    expect(storage.get('imUserId')).toBe(String(accountId))

    const { userSig } = await person(cast.salesperson)(getIMAccount, { userId })
    const otherPhone = new WebSocket('ws://localhost/shopApiPrefix/chat')
    otherPhone.addEventListener('open', () => otherPhone.send(userSig))
    await vi.waitFor(() => expect(shownToast.value?.message).toBe('您的账号被踢下线'))
    expect(storage.get('Token')).toBe('')
    await expect(imClient()!.getMyProfile()).rejects.toThrow()
    expect(plugin).toHaveBeenCalledWith('scenenativeplugin sceneNativeCall login-out ')
  })

  it('enters neither after a sign-out', async () => {
    storeSession()
    storage.remove('Token')
    useUserStore().restore()
    start()
    await vi.advanceTimersByTimeAsync(2000)
    expect(plugin).not.toHaveBeenCalled()
    expect(storage.get('imUserId')).toBe('')
  })
})
