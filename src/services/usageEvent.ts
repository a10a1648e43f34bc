import type { UsageEvent } from '@/api/usageEvents'
import { appVersion } from '@/device/app'
import { kept } from '@/store/stored'
import { getCommonTime } from '@/utils/getCommonTime'

let version = '1.0.0'

/** Returns an event for the usage statistics, if a user is signed in. */
export function usageEvent(eventType: string, pageUrl = ''): UsageEvent | undefined {
  const accountId = kept.userData.get()?.accountId
  if (!accountId) return
  if (version === '1.0.0') void appVersion().then(known => (version = known))
  return {
    accountId,
    eventTime: getCommonTime(),
    version,
    platform: 'shop_app',
    eventType,
    pageUrl,
  }
}
