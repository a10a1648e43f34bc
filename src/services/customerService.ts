import { CUSTOMER_SERVICE_KEY, CUSTOMER_SERVICE_URL } from '@/config'
import { useUserStore } from '@/store/modules/user'
import { openWebView } from '@/device/webView'
import { console_tag } from '@/utils/logger'

/**
 * Opens the online customer service, with the user's phone number and his id, plain or encrypted. The service reads both
 * without decoding them.
 */
export function openCustomerService(thirdId?: string | number) {
  const { userData } = useUserStore()
  const query = [
    `channelKey=${CUSTOMER_SERVICE_KEY}`,
    'init=1',
    'channelType=2',
    ...(userData ? [`thirdId=${thirdId}`, `username=${userData.phone}`] : []),
  ]
  console_tag('handleClickCustomerService')
  openWebView(`${CUSTOMER_SERVICE_URL}?${query.join('&')}`, '在线客服')
}
