import dayjs from 'dayjs'
import { appVersion } from '@/device/app'
import { nativePlugin } from '@/device/nativePlugin'
import { storage } from '@/device/storage'
import { console_tag } from '@/utils/logger'

let version = '1.0.0'

/** Tells the tracking plugin which page a signed-in user opens. It never holds up a navigation. */
export function trackPage(pageUrl: string) {
  const { accountId } = storage.get('userData')
  if (!accountId) return
  const event = {
    accountId,
    eventTime: dayjs().format('YYYY-MM-DD HH:mm:ss'),
    version,
    platform: 'shop_app',
    eventType: 'page_start',
    pageUrl,
  }
  if (version === '1.0.0') void appVersion().then(known => (version = known))
  if (!storage.get('Token')) return
  nativePlugin('eventTrackPlugin')
    .call('sendEventTrackMessage', '/frontendtrack/add', JSON.stringify(event))
    .catch(error => console_tag(`[tracking] ${error}`))
}
