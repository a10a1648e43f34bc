import { nativePlugin } from '@/device/nativePlugin'
import { storage } from '@/device/storage'
import { console_tag } from '@/utils/logger'
import { usageEvent } from '@/utils/usageEvent'

/** Tells the tracking plugin which page a signed-in user opens. It never holds up a navigation. */
export function trackPage(pageUrl: string) {
  const event = usageEvent('page_start', pageUrl)
  if (!event || !storage.get('Token')) return
  nativePlugin('eventTrackPlugin')
    .call('sendEventTrackMessage', '/frontendtrack/add', JSON.stringify(event))
    .catch(error => console_tag(`[tracking] ${error}`))
}
