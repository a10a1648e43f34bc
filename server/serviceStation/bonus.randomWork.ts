/*
 * Checks that the bonus figures agree with one another and with the payments behind them. It adds
 * no steps of its own, just a read and a rule.
 */
import { sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import * as rewards from '@/api/serviceStation/bonus'
import { busiTypes } from '@/api/serviceStation/payment'
import { expectEqual, type RandomWork } from '@server/randomWork'
import { bonuses } from './bonus'
import { paymentOrders } from './payment'
import { managers } from './testing'

const firstPage = { pageNum: 1, pageSize: 20 }

export const randomWork: RandomWork = {
  steps: {},
  reads: {
    async 'read the bonuses'(dice) {
      const who = dice.oneOf(managers)
      const months = { commitMonthStart: '200001', commitMonthEnd: '209912' }
      // The page is made large so that the list isn't cut off, or its sums would fall short of the
      // statistics.
      const { list } = await who(rewards.getPartBonusList, { ...firstPage, pageSize: 10_000 })
      const totals = (await who(rewards.getPartBonusStatistics, months))!
      // Rounds each amount to whole cents before adding, so 0.1 and 0.2 make exactly 30.
      const cents = (...yuan: (number | undefined)[]) => sumBy(yuan, one => Math.round(100 * one!))
      expect(cents(totals.waitConfirmAmount, totals.nextMonthBonus, totals.totalPaidBonus)).toBe(
        cents(...list.map(one => one.bonusAmount)),
      )
      expect(cents(totals.currMonthSale, totals.otherMonthSale)).toBe(
        cents(...list.map(one => one.orderAmount)),
      )
    },
  },

  rules: {
    'a bonus is reckoned on what a sale has brought': () => () => {
      // A paid sale of 10000 cents with 2500 refunded must have bonus records whose `cents` add up
      // to 7500.
      for (const { linkBusiNo, cents, refundedCents = 0 } of paymentOrders.all(
        one => one.busiType === busiTypes.sale && Boolean(one.payTime),
      ))
        expectEqual(
          sumBy(
            bonuses.all(one => one.orderNo === linkBusiNo),
            one => one.cents,
          ),
          cents - refundedCents,
          linkBusiNo,
        )
    },
  },
}
