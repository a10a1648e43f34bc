import { LocalNotifications } from '@capacitor/local-notifications'
import { onPhone } from './platform'

/**
 * Sets a reminder, which the phone shows at this time, even if the app is closed. It replaces a reminder with the same id.
 * Without a future time, it only removes the former one.
 */
export async function remind(id: number, title: string, body: string, at?: Date) {
  if (!onPhone) return
  // `push.ts` reads `extra` after a tap, which only opens the app here.
  const notifications = [{ id: id % 2 ** 31, title, body, extra: {}, schedule: { at, allowWhileIdle: true } }]
  await LocalNotifications.cancel({ notifications })
  // This fails where the user allows no notifications.
  if (at && at > new Date()) await LocalNotifications.schedule({ notifications }).catch(() => {})
}
