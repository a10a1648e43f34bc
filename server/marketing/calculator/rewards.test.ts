/*
 * Runs the reward calculation as a salesperson and compares whole results. The cases start from
 * one deal for a new truck with a base price of 480,000 and change a few answers in it.
 */
import { expect, it } from 'vitest'
import { getCalculation } from '@/api/marketing/calculator'
import { cast } from '@server/core/cast'
import { person, refused } from '@server/testing'

const chen = person(cast.salesperson)
const deal = {
  saleType: 1,
  productType: '1',
  minimumCommission: 11,
  carType: 101,
  payType: 1,
  clueAmount: 1,
  saleNum: 2,
  repeatBuy: '0',
  repeatCompanyBuy: '0',
  vCustomer: '0',
}

// At 489,000 the commission is 9,000 × 0.2 = 1,800, above the minimum of 1,500, but the lead fee
// of 500 leaves 1,300, so just the second flag is set.
it.each([
  ['490000', [0, 0, 0]],
  ['489000', [0, 1, 0]],
  ['485000', [1, 1, 0]],
  ['470000', [1, 1, 1]],
])('flags the price %s', async (netPrice, flags) => {
  const { smallMinimumCommission, smallMinimumCommission2, smallZero, suggestPrice } = (await chen(
    getCalculation,
    { ...deal, netPrice },
  ))!
  expect([smallMinimumCommission, smallMinimumCommission2, smallZero]).toEqual(flags)
  expect(suggestPrice).toBe(490_000)
})

// The first case: 40,000 × 0.2 × 0.8 × 0.8 = 5,120 for a truck, and 5,120 × 0.95 − 500 = 4,364
// after deductions, both doubled for two trucks.
it.each([
  [{ netPrice: '520000', saleType: 2, payType: 2, repeatCompanyBuy: '1' }, 10_240, 8728],
  [{ netPrice: '520000', vCustomer: '1', clueAmount: 2 }, 17_600, 17_600],
  [{ rent: '10000', productType: 5, repeatBuy: '1' }, 4320, 3320],
])('rewards %o', async (change, feePolicyAmount, policyAmount) => {
  expect(await chen(getCalculation, { ...deal, ...change })).toMatchObject({ feePolicyAmount, policyAmount })
})

it('refuses a model outside its category', async () => {
  await refused(
    chen(getCalculation, { ...deal, netPrice: '700000', carType: 104 }),
    '销售机型不属于所选车型大类',
  )
})
