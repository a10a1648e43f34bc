/*
 * Answers the sales force's requests for reports on fleets of trucks: areas ranked for a day,
 * lists of fleets and trucks for a day, and the same kinds of lists for a week. A request's area
 * goes through inArea, or its fleet id through ownFleet, while daysOf turns its dates into a list
 * of days. Rows and summaries are then worked out from those fleets and days, filtered by limits
 * or by name, and sorted. Handlers are registered while the module loads, several of them in loops
 * over small tables that pair an operation with its figure, test or order.
 */
import { areaList } from '@vant/area-data'
import { groupBy, orderBy, range } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  getAreaData,
  getDailyConsume,
  getDailyHighFleetList,
  getDailyLowFleetList,
  getDailyMileage,
  getDailyOffline,
  getDailyOperate,
  getDailyOperation,
  getDailyRate,
  getFleetAbnormalList,
  getFleetDailyReport,
  getFleetList,
  getFleetOfflineList,
  getOfflineList,
  getWeeklyHigh,
  getWeeklyLow,
  getWeeklyMarket,
  getWeeklyOperation,
  getWeeklyService,
  wholeCountry,
  type FleetArea,
  type FleetDay,
  type FleetFigures,
} from '@/api/marketing/electrification'
import type { Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { unitServing } from '@server/marketing/leads/leads'
import { branches, placeInCompany, regionsOf, unitsReadBy } from '@server/marketing/salesOrganisation'
import { plateOf } from '@server/trucks/trucks'
import { inDays } from '@server/core/clock'
import {
  changeOf,
  daysOf,
  exactRatio,
  figuresOf,
  fleetsIn,
  ratio,
  rounded,
  totalsOf,
  truckDay,
  truckDays,
  type Fleet,
} from './fleets'

const inArea = ({ subCompanyId, provinceDeptId }: FleetArea, call: Call) =>
  fleetsIn(call, { companyId: subCompanyId, deptId: provinceDeptId })

/**
 * Searches just the fleets that fleetsIn returns for this call, so an id outside them is refused
 * with 404 exactly like one that doesn't exist. The id may come as text, hence Number().
 */
export function ownFleet(id: number | string, call: Call) {
  const fleet = fleetsIn(call).find(one => one.id === Number(id))
  refuseUnless(fleet, '车队不存在', 404)
  return fleet
}

/**
 * City codes have four digits here, and the first two stand for the province: "3301" becomes
 * "330000", the key in province_list.
 */
const provinceOf = ({ cityCode }: Fleet) => areaList.province_list[`${cityCode.slice(0, 2)}0000`]
const branchNameOf = ({ cityCode }: Fleet) => placeInCompany(unitServing(cityCode)).subCompanyName

serve(getAreaData, salesForce, (_, { member }) => {
  const read = unitsReadBy(member.id)
  // One region that the member reads is enough to list its branch.
  const own = branches()
    .filter(branch => regionsOf(branch).some(one => read.has(one.id)))
    .map(({ id, name }) => ({ subCompanyId: id, subCompanyName: name }))
  // With exactly one branch there is nothing to choose, so it stands alone. In other cases the
  // whole country comes first, even when no branch follows.
  return own.length === 1 ? own : [{ subCompanyId: wholeCountry, subCompanyName: '全国' }, ...own]
})

// The daily report

const summaryOf = (some: Fleet[], days: string[]) => ({ ...figuresOf(some, days), fleetCount: some.length })
const rowOf = (fleet: Stored<Fleet>, days: string[]) => ({
  fleetId: fleet.id,
  fleetName: fleet.name,
  vehicleCount: fleet.vins.length,
  ...figuresOf([fleet], days),
})
const rowsOf = (query: FleetDay, call: Call) =>
  inArea(query, call).map(fleet => rowOf(fleet, daysOf(query.date)))

/**
 * 85 itself is high, but 75 itself isn't low. Fleets from 75 up to just below 85 are therefore in
 * neither list.
 */
const hasHighAttendance = (row: FleetFigures) => row.regionAttendanceRate >= 85
const hasLowAttendance = (row: FleetFigures) => row.regionAttendanceRate < 75
/**
 * Mileage breaks ties in the same direction, so of two fleets at 90 the one with more mileage
 * comes first in 'desc' and last in 'asc'.
 */
const byAttendance = <Row extends FleetFigures>(rows: Row[], order: 'asc' | 'desc') =>
  orderBy(rows, ['regionAttendanceRate', 'avgVehicleMileage'], [order, order])

/** Returns a test for rows without a consumption, since no truck has run. It's false if `key` is another figure. */
const isUnknown =
  <Key extends string>(key: Key) =>
  (row: Record<Key, number>) =>
    /consum/i.test(key) && !row[key]

/** The figures by which areas are ranked, and the counts from which they follow. */
function rankingFigures(some: Fleet[], date: string) {
  const { vehicleTotal, operateVehicleCount, offlineVehicleCount, ...totals } = totalsOf(some, [date])
  // Each fleet is judged by its own attendance on the day, while the rates from totalsOf cover all
  // trucks of the area together. Fleets at 80, 50 and 30 make two operating and one not.
  const operating = some.filter(one => totalsOf([one], [date]).regionAttendanceRate >= 50).length
  return {
    operateRate: exactRatio(operating, some.length),
    attendanceRate: totals.regionAttendanceRate,
    vehicleAvgMileage: totals.avgVehicleMileage,
    offlineRate: exactRatio(offlineVehicleCount, vehicleTotal),
    avePowerConsumption: totals.avgConsume,
    fleetOperateCount: operating,
    fleetNoOperateCount: some.length - operating,
    vehicleAttendanceCount: operateVehicleCount,
    vehicleNoAttendanceCount: vehicleTotal - operateVehicleCount,
    inlineCount: vehicleTotal - offlineVehicleCount,
    offlineCount: offlineVehicleCount,
  }
}

// The order puts the best area at the top, so a share of offline trucks or a consumption ranks
// upwards and the others downwards. "as const" keeps each key a literal type, by which
// figures[key] is checked.
for (const [operation, key, order] of [
  [getDailyOperate, 'operateRate', 'desc'],
  [getDailyRate, 'attendanceRate', 'desc'],
  [getDailyMileage, 'vehicleAvgMileage', 'desc'],
  [getDailyOffline, 'offlineRate', 'asc'],
  [getDailyConsume, 'avePowerConsumption', 'asc'],
] as const)
  serve(operation, salesForce, (query, call) => {
    const [date] = daysOf(query.date)
    // With a branch chosen, its fleets are grouped by province, otherwise by branch. groupBy makes
    // no empty groups, so some[0] exists below and the number of fleets is never zero.
    const isBranch = query.subCompanyId
    const rows = Object.values(groupBy(inArea(query, call), isBranch ? provinceOf : branchNameOf)).map(
      some => {
        const figures = rankingFigures(some, date)
        // The change compares unrounded figures with those of the day before. Just the displayed
        // figures are rounded, and the final sort goes by these.
        return {
          ...rounded(figures),
          subCompanyName: branchNameOf(some[0]),
          provinceName: isBranch ? provinceOf(some[0]) : '',
          changeRate: changeOf(figures[key], rankingFigures(some, inDays(-1, date))[key]),
        }
      },
    )
    // False sorts before true, so areas without a consumption go last, although their 0 would lead
    // an ascending list: 130, 0, 120 becomes 120, 130, 0. For the other figures the test is false
    // throughout and changes nothing.
    return orderBy(rows, [isUnknown(key), key], ['asc', order])
  })

serve(getDailyOperation, salesForce, (query, call) => summaryOf(inArea(query, call), daysOf(query.date)))
serve(getDailyHighFleetList, salesForce, (query, call) =>
  byAttendance(rowsOf(query, call).filter(hasHighAttendance), 'desc'),
)
serve(getDailyLowFleetList, salesForce, (query, call) =>
  byAttendance(rowsOf(query, call).filter(hasLowAttendance), 'asc'),
)

const ranks = [
  ['todayMileageRank', 'dailyTotalMileage'],
  ['avgConsumeRank', 'avgConsume'],
  ['regionAttendanceRank', 'regionAttendanceRate'],
] as const

serve(getFleetList, salesForce, (query, call) => {
  const rows = rowsOf(query, call).filter(one => finds(query.fleetName, one.fleetName))
  // A missing rank gives NaN and "0" gives 0, so both are passed over. If several are set, the
  // first in the order of ranks wins.
  const [name, key] = ranks.find(([name]) => Number(query[name])) ?? []
  if (!name) return pageOf(rows, query)
  // The sign carries the direction: avgConsumeRank at 1 sorts upwards, at -1 downwards. Fleets
  // without a consumption stay last both ways.
  const order = Number(query[name]) > 0 ? 'asc' : 'desc'
  return pageOf(orderBy(rows, [isUnknown(key), key], ['asc', order]), query)
})

/** The trucks that have sent no data on a day, with the last time before. */
function offlineTrucks(fleet: Fleet, date: string) {
  // Steps back from the day before, so the first hit is the latest day with data. For a truck
  // silent on the 15th and 16th but not on the 14th, the 16th yields the 14th.
  const lastHeard = (vin: string) =>
    range(1, 30)
      .map(days => inDays(-days, date))
      .find(day => !truckDay(vin, day).isOffline)
  return truckDays([fleet], [date])
    .filter(one => one.isOffline)
    .map(({ vin }) => ({
      vin,
      plate: plateOf(vin),
      lastValidLocationTime: `${lastHeard(vin)} 18:3${vin.slice(-1)}`,
    }))
}

/** A consumption from which trucks count as wasteful, in kWh for 100 km. */
const highConsumption = 152

serve(getFleetDailyReport, salesForce, ({ fleetId, date }, call) =>
  rowOf(ownFleet(fleetId, call), daysOf(date)),
)
serve(getFleetOfflineList, salesForce, ({ fleetId, date, vinOrPlate }, call) =>
  offlineTrucks(ownFleet(fleetId, call), daysOf(date)[0]).filter(one =>
    finds(vinOrPlate, one.vin, one.plate),
  ),
)
// A truck at exactly 152 isn't listed, since the limit itself must be exceeded.
serve(getFleetAbnormalList, salesForce, ({ fleetId, date, vinOrPlate }, call) =>
  truckDays([ownFleet(fleetId, call)], daysOf(date))
    .map(({ vin, energy, mileage }) => ({ vin, plate: plateOf(vin), avgFuel: ratio(energy, mileage) }))
    .filter(one => one.avgFuel > highConsumption && finds(vinOrPlate, one.vin, one.plate)),
)

// The weekly report

const weekLists: [typeof getWeeklyHigh, (row: FleetFigures, fleet: Fleet) => unknown, order?: 'desc'][] = [
  [getWeeklyHigh, hasHighAttendance, 'desc'],
  [getWeeklyLow, hasLowAttendance],
  [getWeeklyMarket, (_, fleet) => fleet.feedback],
  [getWeeklyService, (_, fleet) => fleet.feedback?.list.length],
]
for (const [operation, belongs, order = 'asc'] of weekLists)
  serve(operation, salesForce, (week, call) => {
    const rows = inArea(week, call).flatMap(fleet => {
      const row = rowOf(fleet, daysOf(week.startDate, week.endDate))
      // The test may return anything, and its truthiness counts. Feedback with an empty list thus
      // puts a fleet on the market list but not on the service list, where the length 0 is falsy.
      if (!belongs(row, fleet)) return []
      // The weekly names are added to the daily ones, not put in their place, because byAttendance
      // still sorts by regionAttendanceRate and avgVehicleMileage.
      return {
        ...row,
        attendanceRate: row.regionAttendanceRate,
        attendanceRateChange: row.regionAttendanceRateChange,
        avgTotalMileage: row.avgVehicleMileage,
        avgTotalMileageChange: row.avgVehicleMileageChange,
        feedback: fleet.feedback && { ...fleet.feedback, fleetName: fleet.name },
      }
    })
    return byAttendance(rows, order)
  })

serve(getWeeklyOperation, salesForce, (week, call) =>
  summaryOf(inArea(week, call), daysOf(week.startDate, week.endDate)),
)
serve(getOfflineList, salesForce, (week, call) =>
  inArea(week, call)
    .map(fleet => {
      // Just the last day of the week counts: a truck that was silent on an earlier day but has
      // sent data on the last one isn't listed. Fleets left with no such truck drop out at the
      // end.
      const detail = offlineTrucks(fleet, daysOf(week.startDate, week.endDate).at(-1)!)
      return {
        id: fleet.id,
        fleetName: fleet.name,
        provinceValue: provinceOf(fleet),
        cityValue: areaList.city_list[`${fleet.cityCode}00`],
        offlineVehicleCount: detail.length,
        fleetVehicleCount: fleet.vins.length,
        detail,
      }
    })
    .filter(one => one.detail.length),
)
