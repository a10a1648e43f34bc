import { LocalNotifications } from '@capacitor/local-notifications'
import { onPhone } from './platform'

/**
 * The phone tells something at this time, even if the app is closed by then. Another reminder with the same id takes
 * its place, and one without a time, or for the past, only ends it.
 */
export async function remind(id: number, title: string, body: string, at?: Date) {
  if (!onPhone) return
  const notifications = [{ id: id % 2 ** 31, title, body, extra: {}, schedule: { at, allowWhileIdle: true } }]
  await LocalNotifications.cancel({ notifications })
  if (at && at > new Date()) await LocalNotifications.schedule({ notifications }).catch(() => {}) // its user wants none
}
