import type { Market } from './customers'
import { serveDirectory } from './directory'
import { serveLists } from './lists'
import { serveLocations } from './locations'
import { serveRecords } from './records'
import { serveRights } from './rights'
import { serveRisk } from './risk'

export { marketOf } from './customers'

/** Answers a market's customer book. */
export function serveCustomerBook(market: Market) {
  serveLists(market)
  serveRecords(market)
  serveLocations(market)
  serveRights(market)
  serveDirectory(market)
  serveRisk(market)
  return market
}
