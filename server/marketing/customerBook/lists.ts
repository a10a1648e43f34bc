/*
 * Answers the lists of customers, the pool from which they are allocated, and the dictionaries and
 * labels that the forms and filters need. Both customer lists take the same path: pick the
 * customers whom the member may see, filter them with matches, sort them, cut out a page and turn
 * its customers into rows. They differ in who is seen, what the search text covers and whether a
 * row can be selected.
 */
import { difference } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import { toldAlone, type CustomerQuery } from '@/api/customerBook'
import { maskMiddle } from '@/utils/format'
import type { Stored } from '@server/core/database'
import { finds, latestFirst, pageOf } from '@server/core/lists'
import { nameOf } from '@server/core/people'
import { serve } from '@server/core/serve'
import { truckModels } from '@server/marketing/dictionaries'
import { canModify, customerToRead, isFoundBy, isOwnedBy } from './customers'
import type { Customer, Market } from './market'
import { hasOpenRequest } from './rights'
import { asCarTeam, rowOf } from './views'

/** The filters that take several codes, each with the customer's own code. */
const chosen: Partial<Record<keyof CustomerQuery, (customer: Customer) => unknown[]>> = {
  customerStatuss: one => [one.customerStatus],
  customerCates: one => [one.customerCate],
  customerCate: one => [one.customerCate],
  levels: one => [one.level],
  types: one => [one.type],
  sceneTypes: one => [one.sceneType],
  // A customer can have several labels, and one of those asked for is enough. Without labels he
  // fails this filter.
  customerLabels: one => (one.labels ?? []).map(({ labelId }) => labelId),
  onlineMarket: one => [one.onlineMarket],
  customerPropertyList: one => [one.customerProperty],
  customerNatureList: one => [one.customerNature],
  customerGradeList: one => [one.customerGrade],
  orgNatures: one => [one.orgNature],
  sceneCustomerId: one => [one.sceneCustomerId],
}

/**
 * Counts the open requirement alone; a customer without one has no time and drops out once this
 * period is asked for.
 */
const buyTime = (customer: Customer) => customer.intentions.find(one => one.demandFlag)?.predictBuyTime

/** The filters for periods. Their times are texts of one form, so they can be compared as texts. */
const periods: [
  from: keyof CustomerQuery,
  to: keyof CustomerQuery,
  of: (one: Stored<Customer>, market: Market) => string | undefined,
][] = [
  ['createStartTime', 'createEndTime', one => one.createTime],
  ['visitStartTime', 'visitEndTime', ({ id }, { visits }) => visits.of(id).lastVisitTime],
  ['predictBuyTimeStart', 'predictBuyTimeEnd', buyTime],
]

/**
 * Makes the test for one query; a customer must pass every filter that is set. In the pool the
 * search text may also be the name of the person in charge.
 */
const matches =
  (market: Market, query: Partial<CustomerQuery>, inPool = false) =>
  (customer: Stored<Customer>) => {
    const { nameOrPhone } = query
    return (
      (!nameOrPhone ||
        (inPool && finds(nameOrPhone, nameOf(customer.accountId))) ||
        isFoundBy(customer, nameOrPhone, inPool || market.visits.of(customer.id).has400Order)) &&
      Object.entries(chosen).every(([field, codes]) => {
        // Codes are compared as texts: a query of '1,3' finds a customer with the number 3. An
        // empty filter lets everyone through.
        const wanted = query[field as keyof CustomerQuery]
        return !wanted || codes(customer).some(code => String(wanted).split(',').includes(String(code)))
      }) &&
      periods.every(([from, to, timeOf]) => {
        const first = query[from]
        const last = query[to]
        const time = (first || last) && timeOf(customer, market)
        // Both ends are included, and either may be missing. A customer without a time fails as
        // soon as one end is set.
        return (!first || (time && time >= String(first))) && (!last || (time && time <= String(last)))
      })
    )
  }

export function serveLists(market: Market) {
  const { api, audience, customers, staff, dictionaries } = market

  serve(api.queryByDictTypeList, signedIn, ({ dictTypeList }) =>
    Object.fromEntries(
      difference(dictTypeList.split(','), toldAlone).flatMap(type => {
        // Unknown types are left out of the answer, as are those that are told alone.
        const entries = dictionaries.get(type)
        return entries ? [[type, entries]] : []
      }),
    ),
  )
  serve(api.getCustomerDict, signedIn, ({ dictType = '' }) => ({ list: dictionaries.get(dictType) ?? [] }))
  serve(api.getCustomerLabels, signedIn, () => ({ list: market.labels.customer }))
  serve(api.getVisitLabels, signedIn, () => ({ list: market.labels.visit }))
  serve(api.getNewIntentionTruck, signedIn, () => truckModels)

  serve(api.checkIsManager, audience, (_, { member }) => staff.isManager(member.id))

  serve(api.getCustomerList, audience, (query, { member }) => {
    // Without the owner filter, the list also has customers whom the member may change without
    // being their owner.
    const isMine = query.filterOwner === '1' ? isOwnedBy : canModify
    const found = customers.all(one => isMine(one, member)).filter(matches(market, query))
    const { list, total } = pageOf(found.sort(latestFirst), query)
    // Only customers in the pool can be selected, to allocate them.
    return { list: list.map(one => ({ ...rowOf(market, one), canSelected: 0 })), total }
  })

  serve(api.getCustomerPoolList, audience, (query, { member }) => {
    const units = staff.unitsReadBy(member.id)
    const found = customers.all(one => units.has(one.unitId!)).filter(matches(market, query, true))
    const { list, total } = pageOf(found.sort(latestFirst), query)
    return {
      list: list.map(one => {
        const row = rowOf(market, one)
        // A customer who is in a plan or has an open request can't be allocated.
        const isFree = !market.plans.of(one.id).length && !hasOpenRequest(market, one.id)
        return { ...row, phone: maskMiddle(row.phone), canSelected: isFree ? 1 : 0 }
      }),
      total,
    }
  })

  /** The fleets that were just chosen for a scene customer. The kind of each fleet is yet to be entered. */
  serve(api.queryFleetList, audience, (ids, { member }) =>
    ids.map(id => ({
      ...asCarTeam(market, customerToRead(market, id, member), member),
      carTeamNature: '',
      carTeamNatureName: '',
    })),
  )
}
