/*
 * Serves the customers of the map: their lists, counts, details, charging sites, cases and the
 * running of their trucks. A handler first narrows the customers to those the caller may see, with
 * customersInRegion for lookups by id or VIN and with matchingCustomers where a query filters
 * them. Fleets are then reached through the customer, and trucks and charging sites through the
 * fleet. An id beyond the caller's reach is therefore refused in the same way as an unknown one.
 */
import dayjs from 'dayjs'
import { maxBy, round, sumBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  chargeStationDetail,
  customerPage,
  customerSummary,
  getCustomerCaseMaterialList,
  getMapCustomerList,
  mapCustomerDetail,
  queryFleetCarList,
  queryFleetSale,
} from '@/api/marketing/customerResourceMap'
import { inDays, now } from '@server/core/clock'
import { finds, pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { daysOf, fleets, lastDay, ratio, rounded, totalsOf, truckDays } from '@server/marketing/fleets/fleets'
import { salesMarket } from '@server/marketing/salesCustomers'
import { truckWithVin } from '@server/trucks/trucks'
import { allCases, customersInRegion, matchingCustomers, withId, inChosenRegion } from './inRegion'
import { chargingSites, mapCustomer, traitsOf } from './resources'

// Customers and possible ones on the map, and how their trucks run.

for (const list of [getMapCustomerList, customerPage])
  serve(list, salesForce, (query, call) => pageOf(matchingCustomers(query, call), query, mapCustomer))

serve(customerSummary, salesForce, (query, call) => {
  const all = matchingCustomers(query, call).map(traitsOf)
  // The tests may return a number, as filter goes by truthiness: for deals of 0, 1 and 3,
  // `one.deals` counts 2 customers and `one.deals > 1` counts 1.
  const count = (matches: (one: (typeof all)[number]) => unknown) => all.filter(matches).length
  return {
    totalCustomerCount: all.length,
    targetCustomerCount: count(one => one.isTarget),
    deliverCustomerCount: count(one => one.deals),
    benchmarkCustomerCount: count(one => one.benchmarkFlag),
    repeatCustomerCount: count(one => one.deals > 1),
  }
})

/** The fleets of some customers. On the map, a fleet lies where its customer does. */
const fleetsOf = (customers: { id: number }[]) =>
  customers.flatMap(({ id }) => fleets.where('customerId', id))

serve(mapCustomerDetail, salesForce, ({ id }, call) => {
  const customer = withId(customersInRegion({}, call), id)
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
  const own = fleetsOf(customersInRegion({}, call))
  return withId(
    chargingSites.all(site => own.some(one => one.id === site.fleetId)),
    id,
  )
})

serve(getCustomerCaseMaterialList, salesForce, (query, call) => {
  const near = inChosenRegion(allCases(), call, query).map(one => one.id)
  // Starts again from all cases, because reverseFlag asks for the ones that near lacks. Without
  // the flag a case in the region passes (true === true); with it, only a case elsewhere does
  // (false === false).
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

serve(queryFleetSale, salesForce, (query, call) => {
  const near = fleetsOf(matchingCustomers(query, call))
  const { vehicleTotal, avgVehicleMileage } = rounded(totalsOf(near, [lastDay()]))
  // Each truck takes its fleet's customerId along, so that the customer of the winner can be named
  // below. Without trucks maxBy gives undefined, and so maxMileageDto is undefined too.
  const furthest = maxBy(
    near.flatMap(({ customerId, vins }) => vins.map(vin => ({ ...truckWithVin(vin)!, customerId }))),
    one => one.mileage,
  )
  // The mileage is told in units of 10,000, so 123,456 becomes 12.3. The third argument of diff
  // keeps the fraction: 18 months are 1.5 years.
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

// Requested VINs outside the caller's reach are left out without an error, and the rows follow the
// order of the fleets, not that of the request.
serve(queryFleetCarList, salesForce, ({ truckVinList }, call) =>
  fleetsOf(customersInRegion({}, call))
    .flatMap(one => one.vins)
    .filter(vin => truckVinList.includes(vin))
    .map(vin => {
      // The window starts six days before the last day. Days without mileage are dropped, so
      // attendance and averages count only days on which the truck drove.
      const ran = truckDays([{ vins: [vin] }], daysOf(inDays(-6, lastDay()), lastDay())).filter(
        one => one.mileage,
      )
      const [hours, mileage, energy] = (['hours', 'mileage', 'energy'] as const).map(key =>
        sumBy(ran, one => one[key]),
      )
      // A truck that stood still has sums of 0. Dividing by 1 in place of 0 then gives an avgFuel
      // of 0 instead of NaN.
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
