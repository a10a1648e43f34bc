/*
 * Checks the loan figures, a whole plan with round numbers, and who may read which plans and
 * settings. The plans are built by saving a changed copy of the newest demo plan, so inputs that a
 * test leaves out keep the demo's values.
 */
import { expect, it } from 'vitest'
import {
  costCalcCompare,
  costCalcDelete,
  costCalcDetail,
  costCalcPageList,
  costCalcSave,
  getParameter,
  setParameter,
  truckCalculate,
} from '@/api/marketing/capacityCalculation'
import { cast } from '@server/core/cast'
import { person, refused } from '@server/testing'

const [chen, zhou] = [person(cast.salesperson), person(cast.provinceManager)]

it('works out loans, also without interest, but none without instalments', async () => {
  const loan = { truckUnitPrice: 100, downRatio: 40, annualRate: 0, payCycle: 12 }
  expect(await chen(truckCalculate, loan)).toEqual({
    truckDown: 40,
    truckLoan: 60,
    truckMonthSupply: 5,
    truckLoanInterest: 0,
  })
  // At 1% a month the 60 are repaid in twelve equal instalments of 5.33, together 63.97, of which
  // 3.97 is interest.
  expect(await chen(truckCalculate, { ...loan, annualRate: 12 })).toMatchObject({
    truckMonthSupply: 5.33,
    truckLoanInterest: 3.97,
  })
  await refused(chen(truckCalculate, { ...loan, payCycle: 0 }), '还款周期必须是大于0的整数')
  await refused(chen(truckCalculate, { ...loan, downRatio: 101 }), '首付比例应在0到100之间')
})

it('works out a plan, whose principal pays the investment back', async () => {
  const { list } = await chen(costCalcPageList, { pageNum: 1, pageSize: 1 })
  // Ten trucks make 1,000 trips a month.
  const saved = await chen(costCalcSave, {
    ...list[0],
    truckUnitPrice: 56.5,
    downRatio: 20,
    annualRate: 0,
    payCycle: 40,
    trailerUnitPrice: 11.3,
    trailerDownRatio: 100,
    oneWay: 50,
    runDayOfMonth: 25,
    tonEveryTime: 30,
    tonFee: 21.8,
    electricPerKm: 1.5,
    salaryEveryTime: 100,
  })
  expect(await chen(costCalcDetail, saved)).toMatchObject({
    trailerTotalTax: 5,
    projectCost: 653,
    monthIncome: 60,
    electricTotalCost: 12,
    mortgage: 11.3,
    totalCost: 42,
    monthGrossProfit: 18,
    investPaybackPeriod: 1.86,
    returnOfInvestment: 53.84,
  })
})

it('knows no return of a plan without any investment', async () => {
  const { list } = await chen(costCalcPageList, { pageNum: 1, pageSize: 1 })
  // These three inputs make up the whole investment, so a single one left above zero would give a
  // return again.
  const free = { truckUnitPrice: 0, trailerUnitPrice: 0, stationNum: 0 }
  const saved = await chen(costCalcSave, { ...list[0], ...free })
  const { projectCost, returnOfInvestment } = await chen(costCalcDetail, saved)
  expect([projectCost, returnOfInvestment]).toEqual([0, undefined])
})

it('keeps plans and settings to their owner, but for shared links', async () => {
  const { list } = await chen(costCalcPageList, { pageNum: 1, pageSize: 2 })
  const ids = list.map(plan => String(plan.id))
  await refused(zhou(costCalcDetail, { id: list[0].id }), 404)
  await refused(zhou(costCalcCompare, { ids }), 404)
  // Plain ids are no substitute for the secrets of a shared link.
  await refused(zhou(costCalcCompare, { encryptIds: ids }), 404)
  const encryptIds = list.map(plan => plan.encryptId)
  expect(await zhou(costCalcCompare, { encryptIds })).toEqual(list)
  await chen(costCalcDelete, { id: list[0].id })
  // One deleted plan leaves the rest of the link usable.
  expect(await zhou(costCalcCompare, { encryptIds })).toEqual([list[1]])

  const usual = await chen(getParameter)
  // Zero is a valid setting and must not fall back to the default.
  await chen(
    setParameter,
    usual.map(parameter => ({ ...parameter, value: 0 })),
  )
  expect((await chen(getParameter)).map(({ value }) => value)).toEqual([0, 0, 0])
  // The other person's settings are untouched, so nobody writes into the shared defaults.
  expect(await zhou(getParameter)).toEqual(usual)
})
