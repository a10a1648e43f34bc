import { expect, it, onTestFinished, vi } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'
import type { StackPage } from '@/runtime/stack'
import type { PushHandler } from './push'

it.each(['android', 'ios'] as const)(
  'a message for an open app on %s leads somewhere only once it is tapped',
  async platform => {
    const listeners = new Map<string, (event: object) => void>()
    const hear = async (event: string, listener: (event: object) => void) =>
      void listeners.set(event, listener)
    const shown: { id: number; title: string; extra: object }[] = []
    const closeWebPage = vi.fn(async () => {})
    enterApp(platform, {
      '@capacitor/browser': { Browser: { close: closeWebPage } },
      '@capacitor/push-notifications': { PushNotifications: { addListener: hear } },
      '@capacitor/local-notifications': {
        LocalNotifications: {
          addListener: hear,
          schedule: async ({ notifications }: { notifications: typeof shown }) =>
            void shown.push(...notifications),
        },
      },
    })
    vi.stubGlobal(
      'WebSocket',
      class {
        addEventListener = hear
      },
    )
    onTestFinished(() => (leaveApp(), void vi.unstubAllGlobals()))
    const { listenToPush } = await import('./push')
    const handler = vi.fn<PushHandler>()
    listenToPush('/push', handler)

    const arrive = (title: string, data: object = { payload: '{"orgId":11}' }) =>
      platform === 'ios'
        ? listeners.get('pushNotificationReceived')!({ title, data })
        : listeners.get('message')!({ data: JSON.stringify({ title, ...data }) })
    arrive('提醒', {})
    const { createPage, stackPages } = await import('@/runtime/stack')
    const fullPath = (id: string) => `/pages/TUI-Chat/chat?conversationID=${id}`
    stackPages.push(createPage(0, { fullPath: fullPath('C2C7'), meta: {} } as StackPage['route']))
    const chat = (id: string) => ({
      payload: JSON.stringify({ orgId: 11, clickTypeParam: { path: fullPath(id) } }),
      pageShowsIt: true,
    })
    arrive('张三：在吗', chat('C2C8'))
    arrive('李四：在吗', chat('C2C7')) // this chat is open
    arrive('新消息')
    expect([handler, closeWebPage].map(one => one.mock.calls.length)).toEqual([0, 0])
    expect(shown.map(({ title }) => title)).toEqual(['张三：在吗', '新消息'])
    expect(shown[0].id).not.toBe(shown[1].id) // else it would replace the first

    listeners.get('localNotificationActionPerformed')!({ notification: shown[1] })
    expect(handler.mock.lastCall).toEqual([expect.objectContaining({ payload: '{"orgId":11}' }), 'click'])
    listeners.get('localNotificationActionPerformed')!({ notification: shown[1] }) // at a restart
    expect(handler).toHaveBeenCalledOnce()
    expect(closeWebPage).toHaveBeenCalledOnce()
    if (platform === 'android') return // Android has shown all of them itself
    const data = { payload: '{"orgId":12}' }
    listeners.get('pushNotificationActionPerformed')!({ notification: { data } })
    expect(handler.mock.lastCall).toEqual([expect.objectContaining(data), 'click'])
    expect(closeWebPage).toHaveBeenCalledTimes(2)
  },
)
