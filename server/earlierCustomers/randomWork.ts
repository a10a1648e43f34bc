/*
 * Makes random but plausible requests on the earlier pages, and states what must hold of the
 * stored rounds and annexes whatever was done. The steps act as people who own customers, and go
 * through the real calls, so a round passes through marking, moving, finishing and filing in
 * varying orders.
 */
import { expect } from 'vitest'
import { cast } from '@server/core/cast'
import { internationalCast } from '@server/gcustomer/cast'
import type { RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { earlierBooks, roundOf } from './books'
import { stages } from './stageTable'
import { stageStateOf } from './stages'

const people = [
  cast.salesperson,
  cast.secondSalesperson,
  internationalCast.representative,
  internationalCast.colleague,
].map(person)

export const randomWork: RandomWork = {
  steps: {
    "go on with a customer's stages"(dice) {
      const who = dice.oneOf(people)
      // Takes the first book in which this person has customers. Each of the people above needs at
      // least one, or there is no book to go on with.
      const book = earlierBooks.find(
        ({ market }) => market.customers.where('accountId', who.member.id).length,
      )!
      const { api, customers } = book.market
      const customer = dice.oneOf(customers.where('accountId', who.member.id).slice(-6))
      const { id } = customer
      const round = roundOf(book, customer)
      // A finished round refuses further work, so filing it is the one way on.
      if (round.finishTime) return who(api.historyWork, { id })
      if (round.completions.length > 1 && dice.isLucky()) return who(api.competFinish, { id })
      // A round without moves reports stage 0 and is treated as being in the first.
      const from = stageStateOf(round).stageSort || 1
      const workItemId = dice.oneOf(stages[from - 1].workItems).id
      // A move from the first stage can ask for 0, and one from the sixth for 7. The server
      // refuses both.
      return dice.isLucky()
        ? who(api.markWorkItem, { id, workItemId, isDone: dice.isLucky(0.8) })
        : who(api.changWorkStage, { id, stageSort: from + dice.oneOf([1, -1]), workStageId: from })
    },
    async 'change a customer on an earlier page'(dice) {
      const who = dice.oneOf(people)
      const { market } = earlierBooks.find(
        ({ market }) => market.customers.where('accountId', who.member.id).length,
      )!
      const { id } = dice.oneOf(market.customers.where('accountId', who.member.id).slice(-6))
      // The record is read and sent back whole, so what differs is one field of the annex and one
      // finding of the round.
      const form = await who(market.api.getCustomerDetail, { id })
      return who(market.api.putCustomerMy, {
        ...form,
        wechatNum: `wx${dice.upTo(99)}`,
        purchaseBudget: '300万',
      })
    },
  },

  rules: {
    'a customer has at most one open round of stages, and one annex': () => () => {
      for (const { annexes, rounds, market } of earlierBooks) {
        const open = rounds.all(one => !one.isFiled).map(one => one.customerId)
        const described = annexes.all().map(one => one.customerId)
        for (const ids of [open, described]) {
          // A set drops duplicates: the ids 3, 5, 3 would give a size of 2 against a length of 3.
          expect(new Set(ids).size, market.title).toBe(ids.length)
          // No round or annex may outlive its customer, for instance after a merger.
          expect(ids.filter(id => !market.customers.get(id))).toEqual([])
        }
      }
    },
  },
}
