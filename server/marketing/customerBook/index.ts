/*
 * Puts the customer book of one market together: each part registers its handlers for the same
 * market, which is then returned so that the caller can go on using it.
 */
import { serveDirectory } from './directory'
import { serveLists } from './lists'
import { serveLocations } from './locations'
import type { Market } from './market'
import { servePeople } from './people'
import { serveRecords } from './records'
import { serveRequests } from './requests'
import { serveRisk } from './risk'

export { marketOf } from './market'
export { serveRegistry } from './registry'

export function serveCustomerBook(market: Market) {
  serveLists(market)
  serveRecords(market)
  serveLocations(market)
  serveRequests(market)
  servePeople(market)
  serveDirectory(market)
  serveRisk(market)
  return market
}
