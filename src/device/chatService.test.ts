import { expect, test, vi } from 'vitest'
import { serviceClient } from './chatService'

const sdk = vi.hoisted(() => ({
  on() {},
  login: vi.fn(async () => {}),
  logout: vi.fn(async () => {}),
  registerPlugin() {},
  setLogLevel() {},
  createTextMessage: ({ payload }: { payload: object }) => ({ payload }),
  sendMessage: vi.fn(async (message: object) => ({ data: { message } })),
  resendMessage: vi.fn(async (message: object) => ({ data: { message } })),
}))
vi.mock('@tencentcloud/chat/index.es.js', () => ({
  default: { EVENT: {}, TYPES: {}, create: () => sdk },
}))
vi.mock('@tencentcloud/chat/modules/group-module.js', () => ({ default: {} }))
vi.mock('tim-upload-plugin', () => ({ default: {} }))

test('what could not be sent goes out again as the same message, and later the same text as another', async () => {
  const chat = serviceClient(1, { ready() {}, kickedOut() {}, tell() {} })
  const say = (key: string) =>
    chat.sendMessage({ conversationID: 'C2C7', type: 'TIMTextElem', payload: { text: '八点' }, key })
  sdk.sendMessage.mockRejectedValueOnce(new Error('timeout'))
  await expect(say('first')).rejects.toThrow('timeout')
  await say('first')
  expect(sdk.resendMessage.mock.calls).toEqual(sdk.sendMessage.mock.calls)
  expect(sdk.resendMessage.mock.calls[0][0]).toBe(sdk.sendMessage.mock.calls[0][0])
  await say('second')
  expect(sdk.sendMessage).toHaveBeenCalledTimes(2)
})

test('who had no line at the start is in the chat once there is one, unless they have left it', async () => {
  vi.useFakeTimers()
  const chat = serviceClient(1, { ready() {}, kickedOut() {}, tell() {} })
  const account = vi.fn(async () => ({ userID: '7', userSig: 'ticket' }))
  account.mockRejectedValueOnce({})
  sdk.login.mockRejectedValueOnce(new Error('no network'))
  const entering = chat.login(account)
  await vi.advanceTimersByTimeAsync(45_000)
  await entering
  expect([account.mock.calls.length, sdk.login.mock.calls.length]).toEqual([3, 2])

  account.mockRejectedValue({})
  void chat.login(account)
  await vi.advanceTimersByTimeAsync(1000)
  await chat.logout()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(account).toHaveBeenCalledTimes(4)

  // The user signs out while the account is being loaded.
  account.mockImplementation(async () => {
    await chat.logout()
    return { userID: '7', userSig: 'ticket' }
  })
  await chat.login(account)
  expect(sdk.login).toHaveBeenCalledTimes(2)
})
