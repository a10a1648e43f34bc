import { expect, test, vi } from 'vitest'
import { serviceClient } from './chatService'

const sdk = vi.hoisted(() => ({
  on() {},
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
