/*
 * Builds the address of the customer service from the configured channel, adds the user's id and
 * phone if there is user data, and hands it to handleOpenLinks.
 */
import { CUSTOMER_SERVICE_KEY, CUSTOMER_SERVICE_URL } from '@/config'
import { useUserStore } from '@/store/modules/user'
import { handleOpenLinks } from '@/utils'
import { console_tag } from '@/utils/logger'

/** Opens the online customer service, which then knows who asks. */
export function openCustomerService() {
  const { userData } = useUserStore()
  const query = new URLSearchParams({ channelKey: CUSTOMER_SERVICE_KEY, init: '1', channelType: '2' })
  if (userData) {
    query.set('thirdId', String(userData.userId))
    query.set('username', userData.phone)
  }
  console_tag('handleClickCustomerService')
  // URLSearchParams has encoded the values, so a plus sign in a phone number survives.
  handleOpenLinks(`${CUSTOMER_SERVICE_URL}?${query}`, '在线客服')
}
