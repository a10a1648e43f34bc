/*
 * Serves the overloads of the fleets as total counts, as a ranking of fleets and as a list of one
 * fleet's trips. All three start from `overloadsOf`, which picks the overloaded days out of the
 * trucks' daily data. The counts take a truck once per period, while the list has a row for each
 * of its overloaded days.
 */
import dayjs from 'dayjs'
import { range, round } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { getFleetOverLoad, getOverLoadDetail, getOverLoadList } from '@/api/marketing/electrification'
import { finds, pageOf } from '@server/core/lists'
import { serve, type Call } from '@server/core/serve'
import { truckWithVin } from '@server/trucks/trucks'
import { daysOf, fleetsIn, truckDays, type Fleet } from './fleets'
import { ownFleet } from './reports'

/** The days on which trucks of these fleets were overloaded, the latest first. */
const overloadsOf = (some: Pick<Fleet, 'vins'>[], start: string, end: string) =>
  truckDays(some, daysOf(start, end))
    .filter(one => one.overload)
    .sort((a, b) => b.date.localeCompare(a.date))

/** The numbers of overloaded trucks, in all and by version. */
function overloadCounts(some: Fleet[], { startDay, endDay }: { startDay: string; endDay: string }) {
  // The map is keyed by VIN, so a truck overloaded on three days counts once. Its version is the
  // same on each day, so it doesn't matter which entry remains.
  const versions = [
    ...new Map(overloadsOf(some, startDay, endDay).map(one => [one.vin, one.version])).values(),
  ]
  // Versions 0, 1 and 2 are the standard, complex and super trucks, in the same order as
  // `ratings`.
  const [standardNum, complexNum, superNum] = range(3).map(
    version => versions.filter(one => one === version).length,
  )
  return { totalNum: versions.length, standardNum, complexNum, superNum }
}

/** The fleets with overloaded trucks, those with most of them first. */
const overloadedFleets = (period: { startDay: string; endDay: string }, call: Call) =>
  fleetsIn(call)
    .map(fleet => ({ fleetId: fleet.id, fleetName: fleet.name, ...overloadCounts([fleet], period) }))
    .filter(one => one.totalNum)
    .sort((a, b) => b.totalNum - a.totalNum)

/** The trucks' ratings by version, in tonnes. */
const ratings = [31, 35, 40]

serve(getFleetOverLoad, salesForce, (period, call) => {
  const counts = overloadCounts(fleetsIn(call), period)
  return { ...counts, totalFleetNum: overloadedFleets(period, call).length, totalVehicleNum: counts.totalNum }
})
serve(getOverLoadList, salesForce, (query, call) =>
  pageOf(
    overloadedFleets(query, call).filter(one => finds(query.fleetName, one.fleetName)),
    query,
  ),
)
serve(getOverLoadDetail, salesForce, (query, call) =>
  pageOf(
    overloadsOf([ownFleet(query.fleetId, call)], query.startDay, query.endDay).filter(one =>
      finds(query.vin, one.vin),
    ),
    query,
    ({ vin, date, hours, overload, version }) => {
      // The daily data have no times of trips, so the trip is set to start at 7:00 and to take
      // half of the day's hours: 8 hours become 240 minutes, ending at 11:00.
      const start = dayjs(date).hour(7)
      // A truck of version 0 with an overload of 2.5 shows a load of 31 + 2.5 = 33.5.
      // `overloadNum` covers the trip's whole calendar month, whatever period was asked for. In
      // the current month `daysOf` stops at yesterday.
      return {
        vin,
        truckModelName: truckWithVin(vin)!.modelName,
        tripStartTime: start.format('YYYY-MM-DD HH:mm'),
        tripEndTime: start.add(hours * 30, 'minute').format('YYYY-MM-DD HH:mm'),
        preLoad: round(ratings[version] + overload, 1),
        preOverload: overload,
        overloadNum: overloadsOf(
          [{ vins: [vin] }],
          start.format('YYYY-MM-01'),
          start.endOf('month').format('YYYY-MM-DD'),
        ).length,
      }
    },
  ),
)
