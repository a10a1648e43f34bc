import { nativePlugin } from '@/device/nativePlugin'
import { kept } from '@/store/stored'
import { console_tag } from '@/utils/logger'
import { usageEvent } from '@/services/usageEvent'

/** Tells the tracking plugin which page a signed-in user opens. It never holds up a navigation. */
export function trackPage(pageUrl: string) {
  const event = usageEvent('page_start', pageUrl)
  if (!event || !kept.token.get()) return
  nativePlugin('eventTrackPlugin')
    .call('sendEventTrackMessage', '/frontendtrack/add', JSON.stringify(event))
    .catch(error => console_tag(`[tracking] ${error}`))
}
