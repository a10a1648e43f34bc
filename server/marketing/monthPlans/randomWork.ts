/*
 * Plays the daily planning work of salespeople and their managers at random, and checks that its
 * results hold together. The steps read the stored plans, targets and customers directly to find
 * something to work on, but change data only through requests made as one of the members. What the
 * steps leave behind is what the read compares between two pages and what the rules test in the
 * collections. The dice make the choices, so a step must cope with whatever state earlier ones
 * have left.
 */
import { omit, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import { customerCates } from '@/api/customerBook'
import * as targets from '@/api/marketing/dailyWork'
import * as keys from '@/api/marketing/keyCustomers'
import { salesBook } from '@/api/marketing/crm'
import { visitPlanReplayDetail, visitPlanReplaySave } from '@/api/marketing/monthPlans'
import { isSame } from '@/utils/form'
import { thisMonth } from '@server/core/clock'
import { cast } from '@server/core/cast'
import type { Dice, RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { demoLostOrders } from '@server/marketing/lostOrders/demo'
import { keyCustomers } from '../keyCustomers'
import { salesMarket } from '../salesCustomers'
import { isDueForReview, reviews, salesPlans } from '../salesPlans'
import { visitTargets } from '../visitTargets'

/**
 * Each of these is called with an operation and its parameters to send a request as that person,
 * whose record is in `member`.
 */
const people = [cast.salesperson, cast.secondSalesperson, cast.thirdSalesperson].map(person)
const firstPage = { pageNum: 1, pageSize: 20 }
/**
 * The kind of key customer goes with the person who chooses it, so the two are drawn as a pair.
 */
const choosers = [
  [person(cast.provinceManager), keys.keyKinds.important],
  [person(cast.branchHead), keys.keyKinds.key],
] as const
/**
 * Compares the member alone, so it finds his plans or targets of any month.
 */
const isOf =
  ({ member }: (typeof people)[number]) =>
  (one: { memberId: number }) =>
    one.memberId === member.id

/** The answers about a customer who hasn't ordered. */
const answers = [
  { closeReasonCode: '1', needChangeCode: '1', noOrderCode: '1' },
  { closeReasonCode: '3', needChangeCode: '1', noOrderCode: '1', lostOrderReq: demoLostOrders()[1] },
]

/**
 * A target made of the member's own customers: one scene customer and one fleet under it. Drawing
 * both from `own` is what keeps the rule about a salesman's own customers true.
 */
function someTarget({ oneOf, upTo }: Dice, { member }: (typeof people)[number]) {
  const own = salesMarket.customers.where('accountId', member.id)
  const ofCate = (cate: string) => own.filter(one => isSame(one.customerCate, cate))
  const scenes = ofCate(customerCates.scene)
  const fleets = ofCate(customerCates.fleet)
  return { customerId: oneOf(scenes).id, carNum: upTo(9), sonCustomerId: [oneOf(fleets).id] }
}

export const randomWork: RandomWork = {
  steps: {
    async 'review a plan of visits'(dice) {
      const who = dice.oneOf(people)
      // Draws from at most the last two of his plans that are due for review.
      const { id: visitPlanId } = dice.oneOf(
        salesPlans.plans.all(one => isOf(who)(one) && isDueForReview(one)).slice(-2),
      )
      const review = await who(visitPlanReplayDetail, { visitPlanId })
      // The month into which an order can be put off. If the review names none, `rolled` is left
      // out of the possible answers below.
      const { addMonth: rollMonth } = review
      const rolled = { noOrderCode: '2', needChangeCode: '2', rollMonth, rollReason: '预算延后' }
      // The review is sent back as it was read, with the answers filled in. The order of the
      // spreads matters: a row that already has a `lostOrderId` must end with `lostOrderReq`
      // undefined, even if the drawn answer brought one.
      return who(visitPlanReplaySave, {
        ...review,
        visitPlanId,
        addToNextMonth: dice.isLucky() ? 1 : 0,
        nonTargetVisitReason: '顺路拜访',
        targetNoOrderCustomerList: review.targetNoOrderCustomerList.map(row => ({
          ...omit(row, ['visitReason']),
          ...dice.oneOf([...answers, ...(rollMonth ? [rolled] : [])]),
          ...(row.lostOrderId && { lostOrderReq: undefined }),
        })),
        haveOrderCustomerList: review.haveOrderCustomerList.map(row => ({
          ...omit(row, ['visitReason']),
          repurchaseMonth: dice.isLucky() ? rollMonth : '',
        })),
        nonTargetVisitCustomerList: review.nonTargetVisitCustomerList.map(row => ({
          ...row,
          visitReason: '客户来电',
        })),
      })
    },
    async 'choose key customers, or drop one'(dice) {
      const [who, type] = dice.oneOf(choosers)
      // The key customers' month has no hyphen: "2025-03" is sent as "202503".
      const month = { type, buyMonth: thisMonth().replace('-', '') }
      const chosen = await who(keys.getKeyCustomerList, { ...month, ...firstPage })
      // Dropping needs a customer chosen earlier this month, so with an empty list the step always
      // goes on to choose one.
      if (chosen.list.length && dice.isLucky(0.3))
        return who(keys.removeKeyCustomer, { type, id: dice.oneOf(chosen.list).id })
      const { list } = await who(keys.getRecommendCustomerList, { ...month, ...firstPage })
      const ids = [dice.oneOf(list).id]
      // The kind decides under which name the ids are sent, and the month is called `month` here
      // but `buyMonth` in the lists.
      return who(keys.postRecommendCustomer, {
        type,
        month: month.buyMonth,
        [type === keys.keyKinds.key ? 'recommendImportCustomerIds' : 'visitPlanCustomerIdList']: ids,
      })
    },
    'choose a customer for the month'(dice) {
      const who = dice.oneOf(people)
      return who(targets.visitTargetAdd, { targetTime: thisMonth(), dataList: [someTarget(dice, who)] })
    },
    'choose another customer for the month, or drop one'(dice) {
      const who = dice.oneOf(people)
      // The target may be of any month. It is deleted, or overwritten under the same id with newly
      // drawn customers.
      const { id } = dice.oneOf(visitTargets.all(isOf(who)))
      return dice.isLucky()
        ? who(targets.visitTargetDel, { id })
        : who(targets.visitTargetModify, { ...someTarget(dice, who), id })
    },
  },

  reads: {
    async "read in a plan's review what the pages of its customers say"(dice) {
      const who = dice.oneOf(people)
      const { id: visitPlanId, month } = dice.oneOf(
        salesPlans.plans.all(one => isOf(who)(one) && isDueForReview(one)).slice(-2),
      )
      const review = await who(visitPlanReplayDetail, { visitPlanId })
      const others = review.nonTargetVisitCustomerList
      // A customer outside the plan is listed because he was visited, so a count of zero would be
      // wrong here.
      expect(others.filter(one => !one.visitCount)).toEqual([])
      // Only rows marked as the member's own customers are compared, since the customer's page is
      // requested as the same member.
      const row = dice.oneOf(
        [...review.targetNoOrderCustomerList, ...review.haveOrderCustomerList, ...others].filter(
          one => one.isSelfCustomer,
        ),
      )
      const page = await who(salesBook.companyDetail, { id: row.customerId })
      // Counts the visits as the review should: by this visitor, and by the month in which they
      // ended. A visit ending on "2025-03-31" counts for "2025-03", whenever it was planned.
      const ownVisits = page.visitDetailsResps.filter(
        one => one.actualVisitorName === who.member.name && one.endVisitTime.startsWith(month),
      )
      // A customer without deals may lack these records, which then count as 0 trucks.
      const signed = page.contractDealRecordResp?.customerResps?.filter(one => one.signDate.startsWith(month))
      expect([row.name, row.visitCount, row.orderCount]).toEqual([
        page.name,
        ownVisits.length,
        sumBy(signed ?? [], one => one.totalProductCount),
      ])
    },
  },

  todos: {
    // The plan's id is taken from the to-do's address: "visitPlanId=12" gives 12. An address
    // without it makes this throw.
    计划复盘: ({ appUrl = '' }, who) =>
      who(visitPlanReplayDetail, { visitPlanId: Number(/visitPlanId=(\d+)/.exec(appUrl)![1]) }),
  },

  rules: {
    'a key customer is chosen once': () => () => {
      const chosen = keyCustomers.all().map(one => one.rowId)
      expect(new Set(chosen).size).toBe(chosen.length)
    },
    'a plan is reviewed once': () => () => {
      const planIds = reviews.all().map(one => one.planId)
      expect(new Set(planIds).size).toBe(planIds.length)
    },
    "a customer chosen for this month is his salesman's own, and chosen once": () => {
      // The targets from this month on with a customer or fleet that belongs to somebody else. A
      // customer who no longer exists counts as astray, too.
      const astray = () =>
        visitTargets
          .all(one => one.month >= thisMonth())
          .filter(({ memberId, customerId, fleetIds }) =>
            [customerId, ...fleetIds].some(id => salesMarket.customers.get(id)?.accountId !== memberId),
          )
          .map(one => one.id)
      // Taken before the returned check runs, so that only targets that went astray in between
      // fail it.
      const before = astray() // the demo data may have some
      return () => {
        expect(astray().filter(id => !before.includes(id))).toEqual([])
        // Unlike the ownership above, this covers every month: the same member, month and customer
        // may occur only once.
        const chosen = visitTargets.all().map(one => `${one.memberId} ${one.month} ${one.customerId}`)
        expect(new Set(chosen).size).toBe(chosen.length)
      }
    },
  },
}
