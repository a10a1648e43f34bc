/*
 * Serves the pages on a single seller's scores: the tree of people to choose from, the profile,
 * the portrait and the split of one portrait item among customers. Each request for a seller
 * resolves him with readableSeller and takes the scores for the given day from the records.
 * Profile and portrait return undefined if the seller or his scores are missing. Ranks compare him
 * with all sellers who have scores on that day, unit heads included.
 */
import { areaList } from '@vant/area-data'
import dayjs from 'dayjs'
import { compact, meanBy, partition, sum } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  companyProvenceAccountList,
  quadrantPersonalDate,
  quadrantPersonalV4,
  targetCustomerDeliverAchieveDate,
  type PortraitProvince,
} from '@/api/marketing/scores'
import { divide, minus, round } from '@/utils/money'
import { serve } from '@server/core/serve'
import { dayIn, periodOf, rate } from '@server/marketing/reports/days'
import { allSellers, readableSeller, scopeOf, type Seller } from '@server/marketing/reports/scope'
import {
  countOf,
  customersIn,
  dealsOf,
  ofTargets,
  trucksIn,
  type Deal,
} from '@server/marketing/reports/tallies'
import { branches, citiesOf, regionsOf, unitsManagedBy } from '@server/marketing/salesOrganisation'
import { figuresOf, workedHolidaysOf } from './figures'
import { isRepresentative, portraitScores, profileScores, rankOf, scoreRecords } from './records'

/**
 * The people whose scores the caller may read, by branch and region. People who work at a branch itself stand after its
 * regions, as if in another one.
 */
serve(companyProvenceAccountList, salesForce, (_, call) => {
  const managed = unitsManagedBy(call.member.id)
  // Puts representatives before unit heads and keeps the order within both groups, which then
  // holds in each employeeList.
  const people = partition(scopeOf(call), isRepresentative).flat()
  // If several people manage a unit, the caller is preferred, so he finds himself as its manager.
  // Otherwise the first one stands for all.
  const nodeOf = ({ id, name, managerIds }: ReturnType<typeof branches>[number]) => ({
    name,
    deptId: id,
    managerAccountId: managerIds.find(one => one === call.member.id) ?? managerIds[0],
  })
  // People without a region are matched by their company, which is why the entry for direct staff
  // bears the branch's own id.
  const withStaff = (unit: PortraitProvince) => ({
    ...unit,
    employeeList: people
      .filter(one => (one.deptId ?? one.companyId) === unit.deptId)
      .map(({ id, name }) => ({ accountId: id, name })),
  })
  // Someone who manages just a region still gets its branch as the parent node, but without the
  // entry for direct staff. A branch with nothing to show is left out.
  return branches().flatMap(branch => {
    const regions = regionsOf(branch).filter(({ id }) => managed.has(id))
    const direct = managed.has(branch.id) ? [{ name: '直属', deptId: branch.id }] : []
    const deptList = [...regions.map(nodeOf), ...direct].map(withStaff)
    return deptList.length ? [{ ...nodeOf(branch), deptList }] : []
  })
})

/**
 * The seller must have a score record, or reading enteredOn throws. Both callers make sure of it
 * by finding his scores first.
 */
const aboutSeller = ({ id, name, companyId, companyName, deptName }: Seller) => ({
  name,
  companyId,
  companyName,
  deptName,
  enterMarketDateStr: scoreRecords.get(id)!.enteredOn,
})

/**
 * City codes have four digits and the keys of the area list six, so 3210 is looked up as 321000.
 * Without cities, join gives an empty string, and || then falls back to the region and at last to
 * the branch.
 */
const areaOf = ({ id, deptName, companyName }: Seller) =>
  citiesOf(id)
    .map(code => areaList.city_list[`${code}00`])
    .join('、') ||
  deptName ||
  companyName

/** A seller's profile. */
serve(quadrantPersonalV4, salesForce, ({ dateStr, accountId }, call) => {
  const seller = readableSeller(call, accountId)
  const day = dayIn(dateStr)
  const all = profileScores(day)
  const own = all.find(one => one.seller.id === accountId)
  if (!seller || !own) return undefined
  // The order of the spreads matters, since deliverCountScore exists in both ways of scoring. With
  // a mark of 80 the portrait gives 16 of 20 points and the profile 80 of 100, and the profile's
  // value has to win here.
  return {
    ...aboutSeller(seller),
    areaName: areaOf(seller),
    personalData: { ...portraitScores(seller.id, day)!.items, ...figuresOf(seller, day), ...own.scores },
    scoreAndRank: {
      processAndPlanAndResultScore: own.total,
      countryAvgProcessAndPlanAndResultScoreRank: rankOf(own, all, one => one.total),
      countryAvgResultScoreRank: rankOf(own, all, one => one.scores.resultScore),
      countryAvgPlanScoreRank: rankOf(own, all, one => one.scores.planScore),
      countryAvgProcessScoreRank: rankOf(own, all, one => one.scores.processScore),
    },
  }
})

const targetCount = (deals: (Deal & { isTarget: boolean })[]) => ({
  customerNum: customersIn(deals),
  unitsNum: trucksIn(deals),
  targetCustomerNum: customersIn(ofTargets(deals)),
  targetUnitsNum: trucksIn(ofTargets(deals)),
})

/** A seller's portrait, which is scored in another way than his profile. */
serve(quadrantPersonalDate, salesForce, ({ dateStr, accountId }, call) => {
  const seller = readableSeller(call, accountId)
  const day = dayIn(dateStr)
  const scored = portraitScores(accountId, day)
  if (!seller || !scored) return undefined
  // What remains in sums are the totals by area and the combined scores, which are spread next to
  // the single items below.
  const { items, ...sums } = scored
  // Sellers without scores on that day are skipped, so they affect neither the ranks nor the
  // average.
  const all = allSellers().flatMap(({ id, companyId }) => {
    const total = portraitScores(id, day)?.processAndResultScore
    return total === undefined ? [] : [{ companyId, total }]
  })
  const own = { companyId: seller.companyId, total: sums.processAndResultScore }
  const about = aboutSeller(seller)
  const month = periodOf(day, 'month')
  const { planned, signed, delivered, lost } = dealsOf([seller], month)
  // The difference counts completed months. Someone who began on 15 January is still new on 14
  // July, with 5 months, and no longer on 15 July, with 6.
  return {
    ...about,
    personalData: {
      ...items,
      ...sums,
      name: seller.name,
      newerFlag: dayjs(day).diff(about.enterMarketDateStr, 'month') < 6,
      holidayVisitDayCount: workedHolidaysOf(seller, month),
    },
    scoreAndRank: {
      countryRank: rankOf(own, all, one => one.total),
      companyRank: rankOf(
        own,
        all.filter(one => one.companyId === own.companyId),
        one => one.total,
      ),
      countryAvgScore: round(
        meanBy(all, one => one.total),
        1,
      ),
    },
    planOrderCount: targetCount(planned),
    orderCount: targetCount(signed),
    deliverCount: targetCount(delivered),
    lostOrderCount: targetCount(lost),
  }
})

/**
 * Divides the item's score among the target customers. A customer whose goal is reached gets twice as much as
 * one without a truck.
 */
serve(targetCustomerDeliverAchieveDate, salesForce, ({ dateStr, accountId }, call) => {
  const seller = readableSeller(call, accountId)
  const day = dayIn(dateStr)
  const totalScore = portraitScores(accountId, day)?.items.targetCustomerDeliverAchieveScore ?? 0
  const { planned, delivered } = dealsOf(compact([seller]), periodOf(day, 'month'))
  const counts = planned.map(({ customer }) => countOf(delivered, one => one.customer.id === customer.id))
  // The weight runs from 1 without a delivery to 2 at the goal. Two of four trucks give 1.5, and
  // deliveries beyond the goal add nothing.
  const weights = planned.map(({ goal }, nth) => 1 + Math.min(1, divide(counts[nth], goal)))
  // The total of all shares before a row. Each row gets the difference between two of these
  // totals, so rounding can't make the rows drift from the whole. A score of 6 with weights 2, 1
  // and 1 gives totals of 0, 3, 4.5 and 6, and so shares of 3, 1.5 and 1.5.
  const scoreBefore = (nth: number) => divide(totalScore * sum(weights.slice(0, nth)), sum(weights))
  const dataList = planned.map(({ customer, goal }, nth) => ({
    customerName: customer.name,
    planDeliverCount: goal,
    deliverCount: counts[nth],
    deliverCountDelta: counts[nth] - goal,
    deliverCountDeltaRate: `${rate(counts[nth] - goal, goal)}%`,
    score: minus(scoreBefore(nth + 1), scoreBefore(nth)),
  }))
  return { dataList, totalScore }
})
