/*
 * Answers the requests of the resource map: service stations, warehouses, engineers, salesmen,
 * partners, customers, cases and fleets. Most handlers take a list from resources, cut it down to
 * the caller's part of the chosen region, then count it, page it or pick one record from it.
 * Places are cut by city alone through within, while salesmen and customers go through reachOf,
 * which also lets in those of the caller's own department. Fleets have no region test of their own
 * here, but follow from the customers that were found.
 */
import dayjs from 'dayjs'
import { groupBy, maxBy, minBy, pick, round, sumBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  chargeStationDetail,
  customerPage,
  customerResourceMapIndex,
  customerSummary,
  financeInsuranceList,
  financeInsuranceSummary,
  getCustomerCaseMaterialList,
  getFranchiseeList,
  getMapCustomerList,
  getSalesmanList,
  getServiceEngineerList,
  mapCustomerDetail,
  partnerTypes,
  queryFleetCarList,
  queryFleetSale,
  queryFranchiseeDetail,
  queryFranchiseeDetailList,
  queryFranchiseeInfo,
  queryMaterialStorehouseDetail,
  queryMaterialStorehouseDetailList,
  queryMaterialStorehouseInfo,
  salesmanDetail,
  salesSummary,
  serverPerson,
  siteTypes,
  type MapQuery,
} from '@/api/marketing/customerResourceMap'
import type { SalesRegion } from '@/api/marketing/salesOrganisation'
import type { Point } from '@/device/location'
import { distance } from '@/utils/coordinates'
import { now, today } from '@server/core/clock'
import { fileAddress } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { salesMaterials } from '@server/digitalMarketing/demoMaterials'
import {
  dayAfter,
  daysOf,
  fleets,
  lastDay,
  ratio,
  totalsOf,
  truckDays,
} from '@server/marketing/fleets/fleets'
import { periodOf, rate } from '@server/marketing/reports/days'
import { entriesIn, standingsIn } from '@server/marketing/reports/marketShare'
import { salesMarket } from '@server/marketing/salesCustomers'
import { departmentsReadBy, partOf } from '@server/marketing/salesOrganisation'
import { truckWithVin } from '@server/trucks/trucks'
import {
  chargingSites,
  cityCodeOf,
  directStations,
  mapCustomer,
  mapEngineers,
  mapSalesmen,
  mapWarehouses,
  partners,
  stockIn,
  traitsOf,
} from './resources'

/** Those that lie in the chosen region, as far as it is the user's. */
function within<Resource extends { cityCode: string }>(
  all: Resource[],
  { member }: Call,
  region?: SalesRegion,
) {
  const covers = partOf(member.id, region)
  // With no region given, as in the lookups by id, the caller's own part is the only limit.
  return all.filter(one => covers(one.cityCode))
}

/**
 * The id may arrive as text, so it is made a number first: '12' finds 12, and text that is no
 * number finds nothing. Records that the caller may not see must be removed from the list
 * beforehand, because this only looks for the id.
 */
function withId<Resource extends { id: number }>(all: Resource[], id: number | string) {
  const found = all.find(one => one.id === Number(id))
  refuseUnless(found, '记录不存在', 404)
  return found
}

const stationsIn = (query: MapQuery, call: Call) =>
  within(directStations(), call, query).filter(one => finds(query.franchiseeName, one.name))
const warehousesIn = (query: MapQuery, call: Call) => within(mapWarehouses(), call, query)

/**
 * A wanted value that is absent, empty or the number 0 sets no condition. Others are compared as
 * text, so that '1' from a query matches a stored 1.
 */
const fits = (wanted: unknown, code: unknown) => !wanted || String(wanted) === String(code)

/** Covers the region, and whatever belongs to the user's own department. */
function reachOf(region: SalesRegion, { member }: Call) {
  const covers = partOf(member.id, region)
  const departments = departmentsReadBy(member.id, region)
  // The city is the narrower choice and wins over the province.
  const place = region.cityCode || region.provinceCode || ''
  // A department's own customer need not lie in the area the caller covers, but must still lie in
  // the chosen place. With province 33 chosen, a department customer in 3302 passes, and one in
  // 3201 does so only if covers accepts it.
  return (cityCode: string, unitId?: number) =>
    covers(cityCode) || (departments.has(unitId!) && cityCode.startsWith(place))
}

const salesmenIn = (region: SalesRegion, call: Call) => mapSalesmen(reachOf(region, call))

/**
 * The widest set of customers the caller can reach. Lookups by id or VIN use it with an empty
 * region; customersIn puts the query's filters on top of it.
 */
function customersAt(region: SalesRegion, call: Call) {
  const reaches = reachOf(region, call)
  return salesMarket.customers.all(one => reaches(cityCodeOf(one), one.unitId))
}
const customersIn = (query: MapQuery, call: Call) =>
  customersAt(query, call).filter(one => {
    const { benchmarkFlag, isTarget, deals } = traitsOf(one)
    // The three flags at the end only narrow the result when they are set, so there is no way to
    // ask for customers without deals. One deal satisfies customerDealFlag, but
    // customerRepeatBuyFlag needs at least two.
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

/**
 * Materials without a city are dropped first, which is what makes the non-null cityCode true and
 * lets within take the result.
 */
const allCases = () =>
  salesMaterials.all(one => Boolean(one.cityCode)).map(one => ({ ...one, cityCode: one.cityCode! }))

/**
 * An empty list gives undefined, and for that reason callers read the nearest one with `?.`.
 */
const nearestOf = <Resource extends Point>(
  all: Resource[],
  from: { userLongitude: number; userLatitude: number },
) => minBy(all, one => distance(one, { longitude: from.userLongitude, latitude: from.userLatitude }))

// Counts come from the same functions as the lists, so a change to a filter there changes both
// together.
serve(customerResourceMapIndex, salesForce, (region, call) => ({
  serviceStationCount: stationsIn(region, call).length,
  accessoriesStorageCount: warehousesIn(region, call).length,
  financeAndInsuranceCount: within(partners.all(), call, region).length,
  salesmanCount: salesmenIn(region, call).length,
  customerCount: customersIn(region, call).length,
  materialCount: within(allCases(), call, region).length,
}))

// Service and parts

serve(getFranchiseeList, salesForce, (query, call) =>
  [
    ...stationsIn(query, call).map(one => ({ ...one, type: siteTypes.station })),
    ...warehousesIn(query, call).map(one => ({ ...one, type: siteTypes.partsCentre })),
  ].map(one => pick(one, ['id', 'name', 'longitude', 'latitude', 'type'])),
)
serve(getServiceEngineerList, salesForce, (query, call) =>
  within(mapEngineers(), call, query).map(one => ({
    userId: one.id,
    userName: one.name,
    lng: one.longitude,
    lat: one.latitude,
  })),
)
serve(serverPerson, salesForce, ({ id }, call) => withId(within(mapEngineers(), call), id))
// The whole query does two jobs here: its region and name choose the stations, and its page fields
// choose the slice.
serve(queryFranchiseeDetailList, salesForce, (query, call) => pageOf(stationsIn(query, call), query))
serve(queryFranchiseeDetail, salesForce, ({ id }, call) => withId(within(directStations(), call), id))
serve(queryFranchiseeInfo, salesForce, (query, call) => {
  const near = stationsIn(query, call)
  // The nearest station is sought inside the chosen region only. A closer one across its border is
  // not considered.
  const nearest = nearestOf(near, query)
  return {
    nationalFranchiseeCnt: directStations().length,
    nationalEngineerCnt: mapEngineers().length,
    regionFranchiseeCnt: near.length,
    regionEngineerCnt: within(mapEngineers(), call, query).length,
    nearestFranchiseeName: nearest?.name,
    nearestFranchiseePhone: nearest?.phone,
    nearestFranchiseeResponsibleName: nearest?.responsibleName,
    nearestFranchiseeAddress: nearest?.address,
  }
})

/**
 * Wraps the single store in a list, because stockIn adds up any number of stores. It serves both
 * as the row mapper of the list and for one record.
 */
const withStock = <Store extends { id: number }>(store: Store) => ({ ...store, ...stockIn([store]) })

serve(queryMaterialStorehouseDetailList, salesForce, (query, call) =>
  pageOf(warehousesIn(query, call), query, withStock),
)
serve(queryMaterialStorehouseDetail, salesForce, ({ id }, call) =>
  withStock(withId(within(mapWarehouses(), call), id)),
)
serve(queryMaterialStorehouseInfo, salesForce, (query, call) => {
  const [all, near] = [mapWarehouses(), warehousesIn(query, call)]
  // Each figure comes from one call over the whole set of stores. A material kept in two of them
  // counts once, whereas adding up the kinds per store would count it twice.
  const [national, region, nearest] = [stockIn(all), stockIn(near), nearestOf(near, query)]
  return {
    nationalMaterialStorehouseCnt: all.length,
    nationalMaterialTypeCnt: national.materialTypeNum,
    nationalMaterialValue: national.materialValue,
    regionMaterialStorehouseCnt: near.length,
    regionMaterialTypeCnt: region.materialTypeNum,
    regionMaterialValue: region.materialValue,
    nearestMaterialStorehouseName: nearest?.name,
    nearestMaterialStorehousePhone: nearest?.phone,
    nearestMaterialStorehouseResponsibleName: nearest?.responsibleName,
    nearestMaterialStorehouseAddress: nearest?.address,
  }
})

// Sales

/** Counted from the same trucks as the report on the market share. */
function sharesOf(unit: 'year' | 'month', covers: (cityCode: string) => boolean) {
  // Read once and shared by the four figures below; only the regional one depends on covers.
  const country = entriesIn(periodOf(today(), unit))
  // The first standing is taken by its position, not because it leads: ledIn below has to test its
  // rank separately. The share is its total divided by that of all entries passed in.
  const shareIn = (some: typeof country) => {
    const all = sumBy(some, one => one.total)
    return `${rate(standingsIn(some)[0].total, all)}%`
  }
  // Counts the provinces or cities in which the first standing holds rank 1. If it ranks 1, 2 and
  // 1 in three provinces, the answer is 2. Places without entries form no group and so can't
  // count.
  const ledIn = (place: 'province' | 'city') =>
    Object.values(groupBy(country, one => one[place])).filter(some => standingsIn(some)[0].rank === 1).length
  return {
    national: shareIn(country),
    regional: shareIn(country.filter(one => covers(one.cityCode))),
    provinces: ledIn('province'),
    cities: ledIn('city'),
  }
}

serve(getSalesmanList, salesForce, (query, call) => pageOf(salesmenIn(query, call), query))
// Without a chosen city the salesman is placed in the first of his cities within the caller's
// reach, so his position may differ from the one in a list filtered by city.
serve(salesmanDetail, salesForce, ({ id }, call) => withId(salesmenIn({}, call), id))
serve(salesSummary, salesForce, (query, call) => {
  // The regional market share goes by area alone, without the department's customers that reachOf
  // would add.
  const covers = partOf(call.member.id, query)
  const [year, month] = [sharesOf('year', covers), sharesOf('month', covers)]
  // The total calls mapSalesmen without a test and so ignores both the region and the caller's
  // reach, unlike salesmanCount.
  return {
    totalSalesmanCount: mapSalesmen().length,
    salesmanCount: salesmenIn(query, call).length,
    yearMarketRate: year.national,
    monthMarketRate: month.national,
    areaYearMarketRate: year.regional,
    areaMonthMarketRate: month.regional,
    yearMarketRateProvinceCount: year.provinces,
    monthMarketRateProvinceCount: month.provinces,
    yearMarketRateCityCount: year.cities,
    monthMarketRateCityCount: month.cities,
  }
})

serve(financeInsuranceSummary, salesForce, (query, call) => {
  const count = (type: number) =>
    within(
      partners.all(one => one.type === type),
      call,
      query,
    ).length
  return {
    financeCount: count(partnerTypes.finance),
    insuranceCount: count(partnerTypes.insurance),
    trailerFactoryCount: count(partnerTypes.trailers),
  }
})
// Stored file references are turned into addresses for this call. Insurers have no brochure, hence
// the fallback for a missing one.
serve(financeInsuranceList, salesForce, (query, call) =>
  pageOf(
    within(
      partners.all(one => one.type === query.reqType),
      call,
      query,
    ),
    query,
    one => ({ ...one, stuffFileUrl: fileAddress(one.stuffFileUrl ?? '', call) }),
  ),
)

// Customers

for (const list of [getMapCustomerList, customerPage])
  serve(list, salesForce, (query, call) => pageOf(customersIn(query, call), query, mapCustomer))

serve(customerSummary, salesForce, (query, call) => {
  const all = customersIn(query, call).map(traitsOf)
  // A test may give back the number of deals itself: 0 is falsy and isn't counted, and any higher
  // number counts the customer once.
  const count = (counts: (one: (typeof all)[number]) => unknown) => all.filter(counts).length
  return {
    totalCustomerCount: all.length,
    targetCustomerCount: count(one => one.isTarget),
    deliverCustomerCount: count(one => one.deals),
    benchmarkCustomerCount: count(one => one.benchmarkFlag),
    repeatCustomerCount: count(one => one.deals > 1),
  }
})

/** On the map a fleet goes with its customer, also to another department. */
const fleetsOf = (customers: { id: number }[]) =>
  customers.flatMap(({ id }) => fleets.where('customerId', id))

serve(mapCustomerDetail, salesForce, ({ id }, call) => {
  // The customer must be found first: fleetsOf does no check of its own and would return the
  // fleets of whatever id it is given.
  const customer = withId(customersAt({}, call), id)
  const own = fleetsOf([customer])
  return {
    ...mapCustomer(customer),
    vins: own.flatMap(one => one.vins),
    chargingSites: chargingSites
      .all(site => own.some(one => one.id === site.fleetId))
      .map(({ id, name }) => ({ id, name })),
  }
})

serve(chargeStationDetail, salesForce, ({ id }, call) => {
  // A site belongs to the caller's view only through its fleet and that fleet's customer. One
  // outside this chain gives the same 404 as an unknown id.
  const own = fleetsOf(customersAt({}, call))
  return withId(
    chargingSites.all(site => own.some(one => one.id === site.fleetId)),
    id,
  )
})

serve(getCustomerCaseMaterialList, salesForce, (query, call) => {
  // Ids are compared instead of objects, because allCases builds new objects each time it is
  // called.
  const near = within(allCases(), call, query).map(one => one.id)
  // The equality flips the choice: without reverseFlag the cases in near stay, with it the cases
  // that near lacks. The title must match either way.
  const found = allCases().filter(
    one => near.includes(one.id) === !query.reverseFlag && finds(query.name, one.title),
  )
  return pageOf(found, query, ({ id, code, title, publishedAt }) => ({
    id,
    code,
    title,
    subName: '客户案例',
    publishTIme: dayjs(publishedAt).format('YYYY-MM-DD'),
  }))
})

// Fleets

serve(queryFleetSale, salesForce, (query, call) => {
  const near = fleetsOf(customersIn(query, call))
  // The totals cover a single day, the last one, while the furthest truck below goes by the
  // mileage kept on the truck itself.
  const { vehicleTotal, avgVehicleMileage } = totalsOf(near, [lastDay()])
  const furthest = maxBy(
    near.flatMap(({ customerId, vins }) => vins.map(vin => ({ ...truckWithVin(vin)!, customerId }))),
    one => one.mileage,
  )
  // 86,400 is shown as 8.6, in units of 10,000. With no truck to choose from, maxMileageDto is
  // undefined and the customer isn't looked up.
  return {
    vehicleCount: vehicleTotal,
    dayMileage: avgVehicleMileage,
    fleetCount: near.length,
    maxMileageDto: furthest && {
      type: furthest.modelName,
      maxMileage: round(furthest.mileage / 10_000, 1),
      operatingYear: round(dayjs(now()).diff(furthest.deliveredOn, 'year', true), 1),
      customer: salesMarket.customers.get(furthest.customerId)!.name,
    },
  }
})

serve(queryFleetCarList, salesForce, ({ truckVinList }, call) =>
  fleetsOf(customersAt({}, call))
    .flatMap(one => one.vins)
    .filter(vin => truckVinList.includes(vin))
    .map(vin => {
      // A day without mileage is no attendance. A truck that drove on 4 days of the window has its
      // hours and mileage divided by 4, not by the length of the window.
      const ran = truckDays([{ vins: [vin] }], daysOf(dayAfter(lastDay(), -6), lastDay())).filter(
        one => one.mileage,
      )
      // The sums come out in the order of the keys, so the names on the left must keep that order.
      const [hours, mileage, energy] = (['hours', 'mileage', 'energy'] as const).map(key =>
        sumBy(ran, one => one[key]),
      )
      // The replacement of a zero mileage by 1 keeps avgFuel at 0 for a truck that didn't drive.
      // Otherwise energy 300 over mileage 200 gives 1.5.
      return {
        vin,
        attendanceNum: ran.length,
        totalRunTime: round(hours, 1),
        totalMileage: mileage,
        avgRunTime: ratio(hours, ran.length, 1),
        avgMileage: ratio(mileage, ran.length, 1),
        avgFuel: round(energy / (mileage || 1), 2),
      }
    }),
)
