/*
 * Decides which resources a caller sees in a chosen region, and serves the counts shown for it.
 * Stations, warehouses, partners and cases are tested by city alone in inChosenRegion, while
 * salesmen and customers pass through reachOf, which also admits the caller's department. The
 * counts use the same selections that are exported for lists, so the two agree as long as both
 * keep calling these functions.
 */
import { salesForce } from '@/api/audience'
import { customerResourceMapIndex, type MapQuery } from '@/api/marketing/customerResourceMap'
import type { SalesRegion } from '@/api/marketing/salesOrganisation'
import { finds } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { salesMaterials } from '@server/digitalMarketing/demoMaterials'
import { salesMarket } from '@server/marketing/salesCustomers'
import { departmentsReadBy, isInAreaOf } from '@server/marketing/salesOrganisation'
import { isSame } from '@/utils/form'
import { cityCodeOf, mapStations, mapSalesmen, mapWarehouses, partners, traitsOf } from './resources'

/** The resources in the chosen region that the user may see. */
export function inChosenRegion<Resource extends { cityCode: string }>(
  all: Resource[],
  { member }: Call,
  region?: SalesRegion,
) {
  const covers = isInAreaOf(member.id, region)
  return all.filter(one => covers(one.cityCode))
}

/**
 * Takes the id as text or number and refuses with 404 if the list lacks it. Callers must pass a
 * list already limited to what the user may see, since no such test happens here.
 */
export function withId<Resource extends { id: number }>(all: Resource[], id: number | string) {
  const found = all.find(one => one.id === Number(id))
  refuseUnless(found, '记录不存在', 404)
  return found
}

export const stationsIn = (query: MapQuery, call: Call) =>
  inChosenRegion(mapStations(), call, query).filter(one => finds(query.franchiseeName, one.name))
export const warehousesIn = (query: MapQuery, call: Call) => inChosenRegion(mapWarehouses(), call, query)

/**
 * A falsy wanted value means that the query doesn't filter by this field.
 */
const fits = (wanted: unknown, code: unknown) => !wanted || isSame(wanted, code)

/** Returns a test for what lies in the region or belongs to the user's own department. */
function reachOf(region: SalesRegion, { member }: Call) {
  // The area and the departments are looked up once, outside the returned test, which then runs
  // for each customer or salesman.
  const covers = isInAreaOf(member.id, region)
  const departments = departmentsReadBy(member.id, region)
  const place = region.cityCode || region.provinceCode || ''
  // Membership of a department widens the area but not the chosen place. With city 3301 chosen, a
  // department customer in 3302 stays out unless covers accepts that city.
  return (cityCode: string, unitId?: number) =>
    covers(cityCode) || (departments.has(unitId!) && cityCode.startsWith(place))
}

/**
 * The test also decides where a salesman is placed: mapSalesmen puts him in the first of his
 * cities that passes it.
 */
export const salesmenIn = (region: SalesRegion, call: Call) => mapSalesmen(reachOf(region, call))

export function customersInRegion(region: SalesRegion, call: Call) {
  const reaches = reachOf(region, call)
  return salesMarket.customers.all(one => reaches(cityCodeOf(one), one.unitId))
}
export const matchingCustomers = (query: MapQuery, call: Call) =>
  customersInRegion(query, call).filter(one => {
    const { benchmarkFlag, isTarget, deals } = traitsOf(one)
    // Conditions on name, level, type and scene compare stored fields, the others compare traits
    // worked out from deals and intentions. A customer with one deal passes customerDealFlag and
    // fails customerRepeatBuyFlag.
    return (
      finds(query.customerName, one.name) &&
      fits(query.customerLevel, one.level) &&
      fits(query.customerType, one.type) &&
      fits(query.customerSceneType, one.sceneType) &&
      fits(query.benchmarkFlag, benchmarkFlag) &&
      (!query.customerTargetFlag || isTarget) &&
      (!query.customerDealFlag || deals > 0) &&
      (!query.customerRepeatBuyFlag || deals > 1)
    )
  })

/** Published customer cases that have a place on the map. */
export const allCases = () =>
  salesMaterials.all(one => Boolean(one.cityCode)).map(one => ({ ...one, cityCode: one.cityCode! }))

serve(customerResourceMapIndex, salesForce, (region, call) => ({
  serviceStationCount: stationsIn(region, call).length,
  accessoriesStorageCount: warehousesIn(region, call).length,
  financeAndInsuranceCount: inChosenRegion(partners.all(), call, region).length,
  salesmanCount: salesmenIn(region, call).length,
  customerCount: matchingCustomers(region, call).length,
  materialCount: inChosenRegion(allCases(), call, region).length,
}))
