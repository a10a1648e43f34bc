import { expect, it, onTestFinished } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'

it('reminds once of what was put off, and not of what is over or was called off', async () => {
  const waiting = new Map<number, string>()
  type Notifications = { notifications: { id: number; body: string }[] }
  enterApp('android', {
    '@capacitor/local-notifications': {
      LocalNotifications: {
        cancel: async ({ notifications: [{ id }] }: Notifications) => void waiting.delete(id),
        schedule: async ({ notifications: [{ id, body }] }: Notifications) => void waiting.set(id, body),
      },
    },
  })
  onTestFinished(leaveApp)
  const { remind } = await import('./reminders')
  const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000)
  await remind(1, '行程', '10:00', inMinutes(30))
  await remind(2, '行程', '11:00', inMinutes(60))
  await remind(3, '行程', '08:00', inMinutes(-30))
  await remind(1, '行程', '10:30', inMinutes(60))
  await remind(2, '行程', '11:00')
  expect([...waiting]).toEqual([[1, '10:30']])
})
