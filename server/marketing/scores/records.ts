import dayjs from 'dayjs'
import { mapValues, meanBy, range } from 'es-toolkit'
import type { Family, PortraitArea, PortraitItem, ProfileItem } from '@/api/marketing/scores'
import { plus, round, sumOf, times } from '@/utils/money'
import { cast } from '@server/core/cast'
import { inMonths, today } from '@server/core/clock'
import { collection } from '@server/core/database'
import { salesCast } from '@server/marketing/cast'
import { allSellers, worksIn, type Seller } from '@server/marketing/reports/scope'
import { salesUnits } from '@server/marketing/salesOrganisation'

// Sellers are scored in two ways, as a profile and as a portrait. Some of their fields have the same name, but other
// ranges.

/** The profile: each family's points, and the weights of its items in percent. */
const families: Record<Family, { points: number; weights: Partial<Record<ProfileItem, number>> }> = {
  result: {
    points: 50,
    weights: {
      deliverCountScore: 20,
      planAccuracyScore: 15,
      processAccuracyScore: 15,
      marketPositionScore1: 25,
      marketShareScore1: 25,
    },
  },
  plan: {
    points: 20,
    weights: {
      volumeTargetScore: 20,
      marketPositionTargetScore: 20,
      marketShareTargetScore: 30,
      productCategoryScore: 5,
      largeOrderRatioScore: 15,
      customerQuantityScore: 10,
    },
  },
  process: {
    points: 30,
    weights: {
      informationCoverageScore: 30,
      competitiveVictoryRateScore: 30,
      visitEffectivenessScore: 15,
      targetAndPlanScore: 10,
      diligenceScore: 10,
      timelinessScore: 5,
    },
  },
}

/** The portrait: the most points of each item, by area. */
const areas: Record<PortraitArea, Partial<Record<PortraitItem, number>>> = {
  resultScore: {
    orderCountScore: 15,
    deliverCountScore: 20,
    targetCustomerDeliverCoverageRateScore: 7,
    targetCustomerDeliverAchieveScore: 8,
  },
  targetAndPlanScore: {
    visitTargetCustomerCoverageRateScore: 5,
    targetCustomerVisitCountArchiveRateScore: 5,
    targetCustomerEnergyRateScore: 10,
  },
  visitAndProcessScore: {
    visitDecisionTypeCountScore: 5,
    visitWriteCompleteCountScore: 5,
    visitWriteValidCountScore: 5,
  },
  diligenceScore: { validVisitTimeScore: 10, workTagCountScore: 5 },
}

const profileItems = Object.values(families).flatMap(one => Object.keys(one.weights)) as ProfileItem[]
const portraitItems = Object.values(areas).flatMap(Object.keys) as PortraitItem[]

/** A seller's marks in each item, from 0 to 100. */
type Marks = Record<ProfileItem | PortraitItem, number>

const demoLevels = new Map([
  [salesCast.keyAccountsSalesperson.memberId, 97],
  [cast.salesperson.memberId, 86],
])

function demoMarks(memberId: number, monthsAgo: number) {
  const level = demoLevels.get(memberId) ?? 58 + ((memberId * 13) % 37)
  const markOf = (nth: number) =>
    Math.min(100, level - 16 + ((memberId + (nth + 3) * (nth + monthsAgo * 7 + 5)) % 31))
  return Object.fromEntries(
    [...profileItems, ...portraitItems].map((item, nth) => [item, markOf(nth)]),
  ) as Marks
}

/** The day on which a member began in the market, and his marks at the end of each month, "YYYY-MM". */
export const scoreRecords = collection<{ enteredOn: string; months: Record<string, Marks> }>(
  'scoreRecords',
  () =>
    allSellers().map(({ id }) => {
      const monthsIn = id === salesCast.yangzhou.memberId ? 4 : 14 + (id % 47)
      const months = range(Math.min(13, monthsIn)).map(ago => [inMonths(-ago), demoMarks(id, ago)])
      return {
        id,
        enteredOn: `${inMonths(-monthsIn)}-1${id % 7}`,
        months: Object.fromEntries(months),
      }
    }),
)

/**
 * A member's marks on a day. In the course of a month they move from the former month's to its own. The last ones hold
 * until there are new ones.
 */
function marksOn(memberId: number, day: string) {
  const months = scoreRecords.get(memberId)?.months ?? {}
  const month = Object.keys(months)
    .filter(one => one <= day)
    .sort()
    .at(-1)
  if (!month || day > today()) return
  const former = months[inMonths(-1, day)] ?? months[month]
  const passed = dayjs(day).date() / dayjs(day).daysInMonth()
  return mapValues(months[month], (mark, item) => Math.round(former[item] + (mark - former[item]) * passed))
}

export function portraitScores(memberId: number, day: string) {
  const marks = marksOn(memberId, day)
  if (!marks) return
  const points = mapValues(areas, items =>
    mapValues(items, (most, item) => round((most! * marks[item]) / 100, 1)),
  )
  const sums = mapValues(points, items => plus(...Object.values(items)))
  const items: Record<PortraitItem, number> = Object.assign({}, ...Object.values(points))
  const processScore = plus(sums.targetAndPlanScore, sums.visitAndProcessScore, sums.diligenceScore)
  return { items, ...sums, processScore, processAndResultScore: plus(sums.resultScore, processScore) }
}

/** The unit that a seller heads. A branch counts before a region. */
const unitLedBy = ({ id, companyId, deptId }: Seller) =>
  [companyId, deptId].find(unitId => salesUnits.get(unitId)?.managerIds.includes(id))

export const isRepresentative = (seller: Seller) => !unitLedBy(seller)

function familyScores(marks: Marks[]) {
  const items = Object.fromEntries(
    profileItems.map(item => [item, Math.round(meanBy(marks, one => one[item]))]),
  )
  const { result, plan, process } = mapValues(families, ({ points, weights }) =>
    round(
      sumOf(Object.entries(weights), ([item, weight]) => times(items[item], weight, points, 0.0001)),
      1,
    ),
  )
  return {
    items: items as Record<ProfileItem, number>,
    result,
    plan,
    process,
    sum: plus(result, plan, process),
  }
}

/** The profile scores of all who have some on that day, the best first. */
export function profileScores(day: string) {
  const marked = allSellers().flatMap(seller => {
    const marks = marksOn(seller.id, day)
    return marks ? [{ seller, marks }] : []
  })
  const scored = marked.map(({ seller, marks }) => {
    const unitId = unitLedBy(seller)
    const people = marked.filter(one => unitId && worksIn(unitId)(one.seller) && isRepresentative(one.seller))
    const average = people.length ? familyScores(people.map(one => one.marks)) : undefined
    const headsBranch = Boolean(average) && unitId === seller.companyId
    const team = headsBranch ? undefined : average
    const own = headsBranch ? average! : familyScores([marks])
    return {
      seller,
      total: team ? plus(times(own.sum, 0.8), times(team.sum, 0.2)) : own.sum,
      scores: {
        ...own.items,
        name: seller.name,
        companyName: seller.companyName,
        companyViceManagerFlag: headsBranch,
        deptManagerFlag: Boolean(team),
        resultScore: own.result,
        planScore: own.plan,
        processScore: own.process,
        resultDeptAvgScore: team?.result,
        planDeptAvgScore: team?.plan,
        processDeptAvgScore: team?.process,
      },
    }
  })
  return scored.sort((a, b) => b.total - a.total)
}

/** The rank of a row. Equal scores share one. */
export const rankOf = <Row>(row: Row, all: Row[], scoreOf: (row: Row) => number) =>
  1 + all.filter(other => scoreOf(other) > scoreOf(row)).length
