import { sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import { getSignAndDeliverSummary, queryOrderAndDeliver } from '@/api/marketing/briefing'
import * as api from '@/api/marketing/nationalReports'
import { querySaleAnalysisStatistic } from '@/api/marketing/salesAnalysis'
import { inDays } from '@server/core/clock'
import type { RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { salesCast } from '../cast'

const admin = person(salesCast.administrator)

/** The report of a day, each figure of which equals the list that it opens, and the same figure of other reports. */
export async function readReport(queryDate: string) {
  const report = await admin(api.queryNationalReport, { queryDate })
  const buyers = async (type: number) =>
    (await admin(api.queryNewCustomerSale, { queryDate, type })).customerNum
  const headcounts = await admin(api.queryNationalSalesList, { queryDate })
  const absentees = await admin(api.querySkipOffList, { queryDate })
  const buyMonth = Number(queryDate.slice(5, 7))
  const visits = async (targetCustomerFlag: string) =>
    (await admin(api.queryVisitTargetTable, { queryDate, targetCustomerFlag })).total
  const days = async (attendanceFlag: string) =>
    (await admin(api.queryAttendanceTable, { queryDate, attendanceFlag })).total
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
  expect(sumBy(headcounts, one => one.offNum + one.skipNum)).toBe(absentees.length)

  const { monthSignCarNum, monthFinishCarNum, yearFinishCarNum } = report
  const analysis = await admin(querySaleAnalysisStatistic, { queryDate, statisticType: '1' })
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
  expect([sign?.unitsNum, deliver?.unitsNum]).toEqual([briefing.dayOrderNum, briefing.dayDeliverNum])
  return report
}

export const randomWork: RandomWork = {
  steps: {},
  reads: { 'read the reports of a day': dice => readReport(inDays(1 - dice.upTo(40))) },
  rules: {},
}
