import dayjs from 'dayjs'
import { appVersion } from '@/device/app'
import { storage } from '@/device/storage'

let version = '1.0.0'

/** What a signed-in user does now, as the usage statistics take it. */
export function usageEvent(eventType: string, pageUrl = '') {
  const { accountId } = storage.get('userData')
  if (!accountId) return
  if (version === '1.0.0') void appVersion().then(known => (version = known))
  return {
    accountId: accountId as number,
    eventTime: dayjs().format('YYYY-MM-DD HH:mm:ss'),
    version,
    platform: 'shop_app',
    eventType,
    pageUrl,
  }
}

export type UsageEvent = NonNullable<ReturnType<typeof usageEvent>>
