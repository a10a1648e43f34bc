/*
 * Checks that reports which show the same figure agree on it, by asking for them as the
 * administrator or a manager would. `readReport` compares the report of one day with the lists
 * behind its figures and with other reports. The entries in `randomWork` let dice choose the day,
 * and where needed a unit or branch, and compare totals at different levels: unit, branch, country
 * and seller. Nothing here changes data, so the checks can run in any order.
 */
import { mapValues, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import {
  getFunnelData,
  getSignAndDeliverSummary,
  queryOrderAndDeliver,
  simpleReport,
} from '@/api/marketing/briefing'
import { customerSummary } from '@/api/marketing/customerResourceMap'
import * as api from '@/api/marketing/nationalReports'
import { querySaleAnalysisStatistic } from '@/api/marketing/salesAnalysis'
import { companyProvenceAccountList, quadrantPersonalDate } from '@/api/marketing/scores'
import { inDays } from '@server/core/clock'
import type { RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { salesCast } from '../cast'
import { branches, salesUnits } from '../salesOrganisation'

const admin = person(salesCast.administrator)

/**
 * Reads the report of a day, and checks that each figure equals the list that it opens, and the same figure in other
 * reports.
 */
export async function readReport(queryDate: string) {
  const report = await admin(api.queryNationalReport, { queryDate })
  // The types 1, 2 and 3 used below stand for new, repeat and reversal purchases, matching the
  // three customer counts of the report.
  const buyers = async (type: number) =>
    (await admin(api.queryNewCustomerSale, { queryDate, type })).customerNum
  const headcounts = await admin(api.queryNationalSalesList, { queryDate })
  const absentees = await admin(api.querySkipOffList, { queryDate })
  // The month as a number without its leading zero: '2024-03-15' gives 3.
  const buyMonth = Number(queryDate.slice(5, 7))
  // The flag '1' asks for visits to target customers and '0' for the others.
  const visits = async (targetCustomerFlag: string) =>
    (await admin(api.queryVisitTargetTable, { queryDate, targetCustomerFlag })).total
  const days = async (attendanceFlag: string) =>
    (await admin(api.queryAttendanceTable, { queryDate, attendanceFlag })).total
  // Compares only the fields named here, so ratios, branch rows and score lists may differ
  // unnoticed. The year's deliveries are held against the report's own branch rows, which fails if
  // a delivery belongs to no branch or to two.
  expect(report).toMatchObject({
    totalManagerNum: sumBy(headcounts, one => one.totalManagerNum),
    workManagerNum: sumBy(headcounts, one => one.workManagerNum),
    monthRepayment: (await admin(api.queryReturnPaymentDetail, { queryDate, type: 1 })).totalMoney,
    monthTargetCustomerNum: (await admin(api.queryTargetCustomersAndPlan, { queryDate })).detailList.total,
    monthTargetCarNum: (await admin(api.queryTargetSaleList, { queryDate, buyMonth })).customerNum,
    monthSignCarNum: (await admin(api.queryCustomerProductList, { queryDate })).saleNum,
    monthFinishCarNum: (await admin(api.queryCustomerSaleList, { queryDate })).saleNum,
    yearFinishCarNum: sumBy(report.companyYearList, one => one.orderNum),
    totalCustomerNum: (await admin(api.queryCustomerTotal, { queryDate })).list.total,
    bigCustomerNum: (await admin(api.queryCustomerTotal, { queryDate, isBig: 1 })).list.total,
    newPurchaseCustomerNum: await buyers(1),
    repurchaseCustomerNum: await buyers(2),
    typeVCustomerNum: await buyers(3),
    todayAttendanceSuccess: await days('1'),
    todayAttendanceFail: await days('0'),
    todayVisitTargetCustomerNum: await visits('1'),
    todayVisitOtherCustomerNum: await visits('0'),
  })
  // Each day off and each skipped day in the headcounts must have its own line in the list of
  // absentees.
  expect(sumBy(headcounts, one => one.offNum + one.skipNum)).toBe(absentees.length)

  const { monthSignCarNum, monthFinishCarNum, yearFinishCarNum } = report
  const analysis = await admin(querySaleAnalysisStatistic, { queryDate, statisticType: '1' })
  // The figures are compared as arrays, so their order must be the same on both sides.
  expect([analysis.monthSign, analysis.monthSale, analysis.yearSale]).toEqual([
    monthSignCarNum,
    monthFinishCarNum,
    yearFinishCarNum,
  ])
  const briefing = await admin(queryOrderAndDeliver, { dateStr: queryDate })
  expect([briefing.monthOrderNum, briefing.monthDeliverNum, briefing.yearDeliverNum]).toEqual([
    monthSignCarNum,
    monthFinishCarNum,
    yearFinishCarNum,
  ])
  const { sign, deliver } = await admin(getSignAndDeliverSummary, { queryDate })
  // The report has no such daily figures, so the two other sources are checked against each other.
  expect([sign?.unitsNum, deliver?.unitsNum]).toEqual([briefing.dayOrderNum, briefing.dayDeliverNum])
  return report
}

/**
 * A company alone means the whole branch, and a `deptId` narrows it to one department.
 */
type Units = { companyId: number; deptId?: number }

/** The figures of a unit in a briefing and on the map. */
const readUnit = (who: ReturnType<typeof person>, queryDate: string, units: Units) =>
  Promise.all([
    who(queryOrderAndDeliver, { dateStr: queryDate, ...units }),
    who(getSignAndDeliverSummary, { queryDate, ...units }),
    who(getFunnelData, { queryDate, ...units }),
    who(simpleReport, { queryDate, ...units, pageNum: 1, pageSize: 999 }),
    who(customerSummary, units),
  ])

export const randomWork: RandomWork = {
  steps: {},
  reads: {
    'read the reports of a day': dice => readReport(inDays(1 - dice.upTo(40))),
    async 'read of a unit what its manager and the administrator read'(dice) {
      // Units without managers are left out, as there would be nobody to read as.
      const unit = dice.oneOf(salesUnits.all(one => one.managerIds.length > 0))
      const { id, parentId, name } = unit
      const manager = person({ memberId: dice.oneOf(unit.managerIds) })
      // A unit with a parent is a department and needs both ids, while a unit without one is
      // itself the company.
      const units = parentId ? { companyId: parentId, deptId: id } : { companyId: id }
      // The dice reach back from today: a roll of 1 gives an offset of 0 days, a roll of 5 an
      // offset of -4.
      const day = inDays(1 - dice.upTo(40))
      // The scope of a manager must not change the figures of his unit. The name tells which unit
      // failed.
      expect(await readUnit(manager, day, units), name).toEqual(await readUnit(admin, day, units))
    },
    async 'read what the branches have sold, which is what the country has'(dice) {
      const dateStr = inDays(1 - dice.upTo(40))
      const sold = await Promise.all(
        branches().map(({ id: companyId }) => admin(queryOrderAndDeliver, { dateStr, companyId })),
      )
      const country = await admin(queryOrderAndDeliver, { dateStr })
      // Goes through the figures of the country, so a new figure in that reply is checked without
      // a change here. Each must be a number that can be added up: branches with 2, 0 and 5 trucks
      // require 7 for the country.
      expect(mapValues(country, (_, figure) => sumBy(sold, one => one[figure]))).toEqual(country)
    },
    async 'read what each seller has sold and lost, which is what his branch has'(dice) {
      // The list calls the branch's id `deptId`, but the funnel expects it as `companyId`. A
      // branch without departments yields no people, and its sums are then 0.
      const { deptId: companyId, name, deptList = [] } = dice.oneOf(await admin(companyProvenceAccountList))
      const people = deptList.flatMap(one => one.employeeList ?? [])
      const queryDate = inDays(1 - dice.upTo(40))
      const { sign, deliver, lost } = await admin(getFunnelData, { queryDate, companyId })
      const portraits = await Promise.all(
        people.map(({ accountId }) => admin(quadrantPersonalDate, { dateStr: queryDate, accountId })),
      )
      // A seller without a portrait or without the field counts as 0.
      const sumOf = (field: 'orderCount' | 'deliverCount' | 'lostOrderCount') =>
        sumBy(portraits, one => one?.[field]?.unitsNum ?? 0)
      // The branch's side has no such fallback: a missing count there is undefined and fails even
      // against a sum of 0.
      expect([sumOf('orderCount'), sumOf('deliverCount'), sumOf('lostOrderCount')], name).toEqual(
        [sign, deliver, lost].map(one => one?.unitsNum),
      )
    },
  },
}
