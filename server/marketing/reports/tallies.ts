import { meanBy, sumBy, uniqBy } from 'es-toolkit'
import { round } from '@/utils/money'
import { isWorkDay, minutesBetween, today } from '@server/core/clock'
import { isInAreaOf } from '@server/marketing/salesOrganisation'
import type { Visit } from '@server/marketing/visits/visits'
import type { Attendance, WorkLabel } from './attendance'
import { rate, type Period } from './days'
import { customersOf, deliveriesOf, lostOrdersOf, signingsOf, targetsOf, targetTest } from './facts'
import { entriesIn, standingsIn } from './marketShare'
import type { Seller } from './scope'

// Sums of the facts for profiles, portraits and briefings.

export const countOf = <Item>(items: Item[], matches: (item: Item) => unknown) => items.filter(matches).length

export interface Deal {
  customer?: { id: number }
  trucks: number
}

export const trucksIn = (deals: Deal[]) => sumBy(deals, one => one.trucks)
export const customersIn = (deals: Pick<Deal, 'customer'>[]) =>
  uniqBy(
    deals.filter(one => one.customer),
    one => one.customer!.id,
  ).length

/** Adds the rank to sorted rows. Rows that are equal in all of `keys` share one. */
export const ranked = <Row extends object>(rows: Row[], keys: readonly (keyof Row)[]) =>
  rows.map(row => ({
    ...row,
    rank: 1 + rows.findIndex(one => keys.every(key => one[key] === row[key])),
  }))

/** The share of these sellers' customers that appear in the facts. Customers who have left the book don't count. */
export function coverageOf(sellers: Seller[], day: string, facts: Pick<Deal, 'customer'>[]) {
  const covered = new Set(facts.map(one => one.customer?.id))
  const book = customersOf(sellers, day)
  return rate(
    countOf(book, one => covered.has(one.customer.id)),
    book.length,
  )
}

/**
 * All deals of a period: planned, signed, delivered and lost. Each has its trucks, and whether its customer was a
 * target.
 */
export function dealsOf(sellers: Seller[], period: Period) {
  const test = targetTest(sellers, period)
  const markTargets = <Fact extends Deal & { seller: Seller; day: string }>(facts: Fact[]) =>
    facts.map(one => ({ ...one, isTarget: test(one.seller.id, one.customer?.id, one.day) }))
  return {
    planned: targetsOf(sellers, period).map(one => ({ ...one, trucks: one.goal, isTarget: true })),
    signed: markTargets(signingsOf(sellers, period)),
    delivered: markTargets(
      deliveriesOf(sellers, period).map(one => ({
        ...one,
        trucks: 1,
        /** True if the contract was signed in the month in which the truck left. */
        isCurrent: one.contract.signDate?.slice(0, 7) === one.day.slice(0, 7),
      })),
    ),
    lost: markTargets(lostOrdersOf(sellers, period)),
  }
}

export const ofTargets = <Fact extends { isTarget: boolean }>(facts: Fact[], wanted = true) =>
  facts.filter(one => one.isTarget === wanted)

/**
 * What was wrong with a day's attendance: nothing on a day that still goes on, half a day missed for less than four
 * hours, and a short day for less than eight.
 */
export function attendanceFaultOf({ day, state, last, hours }: Attendance) {
  if (day >= today()) return
  if (state === 'absent') return 'wholeDay'
  if (last && hours < 8) return hours < 4 ? 'halfDay' : 'short'
}

type Visited = { visit: Visit; day: string }

/** The hours of some visits together, with fractions. */
export const hoursOf = (visits: Visited[]) =>
  sumBy(visits, ({ visit: { startAddress, endAddress } }) =>
    Math.max(0, minutesBetween(startAddress?.actTime, endAddress?.actTime) ?? 0),
  ) / 60

export const onHolidays = <Fact extends Visited>(visits: Fact[]) => visits.filter(one => !isWorkDay(one.day))

/** Sums of one seller's days and visits. */
export function diligenceOf(days: Attendance[], visits: Visited[]) {
  const daysLabelled = (label: WorkLabel) => countOf(days, one => one.label === label)
  const worked = days.filter(one => one.last)
  return {
    avgWorkDuration:
      worked.length &&
      round(
        meanBy(worked, one => one.hours),
        1,
      ),
    visitDuration: round(hoursOf(visits), 1),
    holidayVisitNum: onHolidays(visits).length,
    holidayTotalTime: round(hoursOf(onHolidays(visits)), 1),
    haveSkipWorkCount: countOf(days, one => attendanceFaultOf(one) === 'wholeDay'),
    workDurationLackCount: countOf(days, one => attendanceFaultOf(one) === 'short'),
    earlyLateCount: daysLabelled('早出晚归'),
    earlyEarlyCount: daysLabelled('早出早归'),
    lateLateCount: daysLabelled('晚出晚归'),
    lateEarlyCount: daysLabelled('晚出早归'),
  }
}

/** Our rank and our share among the trucks that have joined the network in some cities, and the leader's share. */
export function marketOf(period: Period, covers: ReturnType<typeof isInAreaOf>) {
  const entries = entriesIn(period).filter(one => covers(one.cityCode))
  const total = sumBy(entries, one => one.total)
  const standings = standingsIn(entries)
  return {
    rank: total ? standings[0].rank : undefined,
    share: rate(standings[0].total, total),
    leaderShare: rate(Math.max(...standings.map(one => one.total)), total),
  }
}
