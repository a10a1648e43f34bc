import type { Market } from './customers'
import { serveLists } from './lists'
import { serveRights } from './rights'
import { serveSaves } from './saves'

export { marketOf } from './customers'

/** Answers a market's customer book. */
export function serveCustomerBook(market: Market) {
  serveLists(market)
  serveSaves(market)
  serveRights(market)
  return market
}
