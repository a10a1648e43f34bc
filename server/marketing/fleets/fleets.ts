/*
 * Stores the electric fleets and works out their figures. No daily data are kept: `truckDay`
 * derives a truck's day from its VIN and the date, so that repeated questions get the same answer.
 * `truckDays` spreads this over fleets and days, `totalsOf` sums it up, and `figuresOf` compares
 * the sums with the preceding period and rounds them at the end. `fleetsIn` limits what a caller
 * reads to his area, and `daysOf` turns a period into the days that have data.
 */
import dayjs from 'dayjs'
import { compact, groupBy, mapValues, range, round, sumBy, uniq, zip } from 'es-toolkit'
import { customerCates } from '@/api/customerBook'
import type { FleetFigures, WeeklyFleetRow } from '@/api/marketing/electrification'
import type { SalesRegion } from '@/api/marketing/salesOrganisation'
import { inDays } from '@server/core/clock'
import { collection } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import type { Call } from '@server/core/serve'
import { followMerges } from '@server/marketing/customerBook/customers'
import { salesMarket } from '@server/marketing/salesCustomers'
import { isInAreaOf } from '@server/marketing/salesOrganisation'
import { demoTruck, demoTrucks, demoVin } from '@server/trucks/trucks'

export interface Fleet {
  name: string
  customerId: number
  /**
   * Its first two digits are the province. The code decides who may read the fleet and which
   * managers handle its cases.
   */
  cityCode: string
  /**
   * The last six characters have to be digits, because `truckDay` computes with them.
   */
  vins: string[]
  /**
   * The name is left out because the fleet has it already.
   */
  feedback?: Omit<NonNullable<WeeklyFleetRow['feedback']>, 'fleetName'>
}

const demoFleetCount = 24
/**
 * Fleet 7 gets 4 + 2 = 6 trucks, numbered 25,070 to 25,075. A fleet has 4 to 8 trucks and its own
 * block of ten numbers, so no truck belongs to two fleets.
 */
const demoNumbersOf = (fleet: number) => range(4 + (fleet % 5)).map(nth => 25_000 + fleet * 10 + nth)

// Creates the trucks for the same numbers from which the fleets' VINs are made, so that each VIN
// leads to a truck. They were delivered 400 to 1,099 days ago, which stays after their production
// 1,200 days ago.
demoTrucks('fleets', () =>
  range(demoFleetCount)
    .flatMap(demoNumbersOf)
    .map(number =>
      demoTruck(number, {
        stage: 'delivered',
        plate: `浙B${number}D`,
        mileage: 60_000 + ((number * 7_919) % 240_000),
        producedOn: inDays(-1200),
        deliveredOn: inDays(-400 - (number % 700)),
        ownerName: '电动车队',
      }),
    ),
)

const remarks = [
  ['场站充电排队时间长', '希望增加两个快充桩', '动力电池温度偏高'],
  ['冬季续航下降明显', '需要驾驶节能培训', '转向助力异响'],
]

/** The fleets of companies, the provinces taking turns. */
function demoOwners() {
  const companies = salesMarket.customers.all(
    one => String(one.customerCate) === customerCates.fleet && Boolean(one.city),
  )
  // Takes the first company of each province, then the second of each, and so on. Groups a, b, c
  // and d, e come out as a, d, b, e, c. `compact` removes the gaps that shorter groups leave.
  return compact(zip(...Object.values(groupBy(companies, one => String(one.city).slice(0, 2)))).flat())
}

export const fleets = collection<Fleet>('electricFleets', () =>
  demoOwners()
    .slice(0, demoFleetCount)
    .map(({ id, name, city, contactInfos }, index) => {
      // The two sets of remarks alternate, but feedback is kept for every third fleet only: 0, 3,
      // 6 and so on.
      const [painSpotContent, needsAndBlockagesContent, content] = remarks[index % 2]
      const feedback = {
        feedbackUserName: contactInfos?.[0]?.name ?? '',
        painSpotContent,
        needsAndBlockagesContent,
        list: [{ content }],
      }
      return {
        name: name.replace('有限公司', '车队'),
        customerId: id,
        cityCode: String(city),
        vins: demoNumbersOf(index).map(demoVin),
        feedback: index % 3 ? undefined : feedback,
      }
    }),
)

// Fleets refer to customers by `customerId`, so they have to take part when customers are merged.
followMerges(salesMarket, fleets)

/**
 * `region` narrows the member's own area. Without it, the whole area counts.
 */
export function fleetsIn({ member }: Call, region?: SalesRegion) {
  const covers = isInAreaOf(member.id, region)
  return fleets.all(one => covers(one.cityCode))
}

/**
 * A function, not a constant, since the day moves on while the server runs and tests set the
 * clock.
 */
export const lastDay = () => inDays(-1)

/** The days of a period for which there are data: those before today. */
export function daysOf(start: string, end = start) {
  // Both ends count, so the 1st to the 3rd are three days. An end before the start gives 0 or less
  // and is refused below.
  const count = dayjs(end).diff(start, 'day') + 1
  refuseUnless(count >= 1 && count <= 62, '日期不正确')
  // A period that starts today or later has no data at all and is refused. One that starts earlier
  // and runs past yesterday is cut by the filter, so the result has at least one day.
  refuseUnless(inDays(0, start) <= lastDay(), '今日数据暂未生成')
  return range(count)
    .map(nth => inDays(nth, start))
    .filter(day => day <= lastDay())
}

/** A number from 0 to 1, always the same for the same numbers. */
const chance = (truck: number, day: number, salt: number) =>
  Math.abs(Math.sin(truck * 12.9898 + day * 78.233 + salt * 37.719) * 43_758.5453) % 1

/** The data that a truck's telematics box has sent for a day. All figures of the fleets are counted from these. */
export function truckDay(vin: string, date: string) {
  // A VIN ending in 000123 gives 123.
  const truck = Number(vin.slice(-6))
  // Each salt gives a separate draw for the same truck and day. Using a salt twice would tie two
  // figures together.
  const roll = (salt: number) => chance(truck, Date.parse(date) / 86_400_000, salt)
  const isOffline = roll(1) < 0.08
  // An offline truck has no mileage, but one without mileage needn't be offline. Other trucks
  // cover 120 to 380.
  const mileage = isOffline || roll(2) < 0.12 ? 0 : Math.round(120 + roll(3) * 260)
  // Assumes an average speed of 45, so a mileage of 180 gives 4 hours.
  const hours = round(mileage / 45, 1)
  /** By how many tonnes the day's heaviest trip was over the truck's rating. */
  const overload = mileage && roll(5) < 0.07 ? round(1 + roll(6) * 12, 1) : 0
  // `version` depends on the truck alone and stays the same on all days. `energy` is 1.1 to 1.65
  // per unit of distance.
  return {
    vin,
    date,
    isOffline,
    mileage,
    hours,
    overload,
    version: truck % 3,
    energy: mileage * (1.1 + roll(4) * 0.55),
  }
}

export const truckDays = (some: Pick<Fleet, 'vins'>[], days: string[]) =>
  some.flatMap(one => one.vins).flatMap(vin => days.map(day => truckDay(vin, day)))

/**
 * An empty whole gives 0 instead of NaN or Infinity. A `scale` of 1 turns the percentage into a
 * plain average.
 */
export const exactRatio = (part: number, whole: number, scale = 100) => (whole ? (part / whole) * scale : 0)
export const ratio = (...figures: Parameters<typeof exactRatio>) => round(exactRatio(...figures), 1)
/** The change in percent. A rise from 0 counts as 100%. */
export const changeOf = (value: number, before: number) => ratio(value - before, before || value)

export const rounded = <Figures extends Record<string, number>>(figures: Figures) =>
  mapValues(figures, figure => round(figure, 1))

/** The sums of some fleets. They aren't rounded, since changes are worked out from them. */
export function totalsOf(some: Fleet[], days: string[]) {
  // One row per truck and day, so three trucks over two days make six rows.
  const all = truckDays(some, days)
  const ran = all.filter(one => one.mileage)
  const mileage = sumBy(ran, one => one.mileage)
  // The counts have different bases. `operateVehicleCount` takes a truck once however often it
  // ran, the attendance rate divides truck-days, and `offlineVehicleCount` looks at the last day
  // only. Two trucks that ran on 4 of 6 truck-days make 2 operating trucks and 66.67% attendance.
  return {
    vehicleTotal: sumBy(some, one => one.vins.length),
    operateVehicleCount: uniq(ran.map(one => one.vin)).length,
    regionAttendanceRate: exactRatio(ran.length, all.length),
    offlineVehicleCount: all.filter(one => one.isOffline && one.date === days.at(-1)).length,
    dailyTotalMileage: mileage,
    avgVehicleMileage: exactRatio(mileage, ran.length, 1),
    avgConsume: exactRatio(
      sumBy(ran, one => one.energy),
      mileage,
    ),
  }
}

/** The rounded sums of some fleets, with the changes since the period before. */
export function figuresOf(some: Fleet[], days: string[]): FleetFigures {
  const totals = totalsOf(some, days)
  // Moves each day back by the length of the period: the 8th to the 10th are compared with the 5th
  // to the 7th.
  const before = totalsOf(
    some,
    days.map(day => inDays(-days.length, day)),
  )
  const change = (key: keyof typeof totals) => changeOf(totals[key], before[key])
  return {
    ...rounded(totals),
    regionAttendanceRateChange: change('regionAttendanceRate'),
    offlineVehicleCountChange: change('offlineVehicleCount'),
    dailyTotalMileageChange: change('dailyTotalMileage'),
    avgVehicleMileageChange: change('avgVehicleMileage'),
    avgConsumeChange: change('avgConsume'),
  }
}
