import { expect, test } from 'vitest'
import { discountTypes } from '@/api/serviceStation/payment'
import { discountParts } from './payment'

const { byFraction, byAmount, designated } = discountTypes

test.each([
  [undefined, ['无折扣']],
  [{ discountType: byFraction, discount: 0.85 }, ['自定义折扣', '8.5折']],
  [{ discountType: byFraction, discount: 1 }, ['无折扣']],
  [{ discountType: designated, discount: 0.88 }, ['指定折扣', '88%']],
  [{ discountType: byAmount, discount: 0.9, reduceAmount: 30 }, ['优惠金额', '30元']],
])('the discount %o reads %j', (discount, words) => {
  expect(discountParts(discount)).toEqual(words)
})
