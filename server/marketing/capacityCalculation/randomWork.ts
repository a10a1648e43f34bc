/*
 * Supplies random steps and a rule for the transport plans. The steps save, correct and delete
 * plans and change the settings as one salesperson, who also owns the demo plans. The rule then
 * compares the totals of each plan with its rows.
 */
import { pick } from 'es-toolkit'
import { expect } from 'vitest'
import * as api from '@/api/marketing/capacityCalculation'
import { plus } from '@/utils/money'
import { cast } from '@server/core/cast'
import { expectEqual, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { plans } from './plans'

const chen = person(cast.salesperson)

export const randomWork: RandomWork = {
  steps: {
    async 'plan a fleet, or correct the plan'(dice) {
      // Picks among the last four plans, so corrections mostly meet recent ones.
      const plan = dice.oneOf(plans.all().slice(-4))
      // Takes the inputs without the figures, which the save has to work out anew.
      const inputs = {
        ...pick(plan, [...api.planInputNames, 'truckModelCarId', 'truckModel']),
        projectTitle: `短倒方案${dice.upTo(1000)}`,
        truckQuantity: dice.upTo(30),
        tonFee: dice.upTo(40),
      }
      const { id } = await chen(api.costCalcSave, { ...inputs, id: dice.isLucky() ? plan.id : null })
      expect(plans.get(id)).toMatchObject(inputs)
    },
    'drop the plan of a fleet': dice => chen(api.costCalcDelete, { id: dice.oneOf(plans.all().slice(3)).id }),
    'reckon with other taxes and prices': dice =>
      chen(api.setParameter, [
        { keyUni: 'trailerTaxDiscount', value: 50 },
        { keyUni: 'stationUnitPrice', value: dice.upTo(20) },
        { keyUni: 'taxRatio', value: dice.upTo(9) },
      ]),
  },

  rules: {
    "a fleet's costs and its gain follow from what stands above them": () => () => {
      // Holds for plans saved under different settings, because it compares stored figures with
      // each other and never reckons with the current settings.
      for (const plan of plans.all()) {
        const { truckTotalCost, trailerTotalCost, trailerTotalTax, stationTotalCost } = plan
        const investment = plus(truckTotalCost, trailerTotalCost, trailerTotalTax, stationTotalCost)
        expectEqual(plan.projectCost, investment, plan.projectTitle)
        // Costs and profit must add up to the income exactly, also when the profit is negative.
        expectEqual(plus(plan.totalCost, plan.monthGrossProfit), plan.monthIncome, plan.projectTitle)
      }
    },
  },
}
