import { expect, it, onTestFinished, vi } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'
import type { PushHandler } from './push'

it.each(['android', 'ios'] as const)(
  'a message for an open app on %s leads somewhere only once it is tapped',
  async platform => {
    const listeners = new Map<string, (event: object) => void>()
    const hear = async (event: string, listener: (event: object) => void) =>
      void listeners.set(event, listener)
    const shown: { title: string; extra: object }[] = []
    enterApp(platform, {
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

    const arrive = (title: string, payload?: string) =>
      platform === 'ios'
        ? listeners.get('pushNotificationReceived')!({ title, data: { payload } })
        : listeners.get('message')!({ data: JSON.stringify({ title, payload }) })
    arrive('李四：在吗')
    arrive('新消息', '{"orgId":11}')
    expect(handler).not.toHaveBeenCalled()
    expect(shown.map(({ title }) => title)).toEqual(['新消息'])

    listeners.get('localNotificationActionPerformed')!({ notification: shown[0] })
    expect(handler.mock.lastCall).toEqual([expect.objectContaining({ payload: '{"orgId":11}' }), 'click'])
  },
)
