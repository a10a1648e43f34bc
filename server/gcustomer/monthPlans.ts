/*
 * Sets up the monthly visit plans of the sales force abroad by giving servePlans the market's
 * customer book, visits, demo plans and rules. The rules check the rows and total of a plan that
 * is saved, and find a colleague's plan that already claims a customer. Two further queries count
 * a member's visits to a customer in a month and pick out the customers that aren't the member's
 * own.
 */
import { internationalForce } from '@/api/gcustomer/crm'
import {
  customerVisitCount,
  internationalPlanApi,
  isGoal,
  notSelfCustomer,
  totalGoalOf,
} from '@/api/gcustomer/monthPlans'
import { planStatuses, trucksOf, type PlanCustomer } from '@/api/monthPlans'
import { members } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { findCustomer, isOwnedBy } from '@server/marketing/customerBook/customers'
import { salesDictionaries, tablesOf } from '@server/marketing/dictionaries'
import { servePlans } from '@server/marketing/monthPlans'
import { monthOf, planMarketOf, visitCountOf, type PlanMarket } from '@server/marketing/monthPlans/plans'
import { isCount } from '@server/marketing/monthPlans/saving'
import '@server/marketing/salesPlans'
import { internationalMarket as book } from './customers'
import { planSeeds, priorities } from './demoPlans'
import { internationalDictionaries } from './dictionaries'
import { internationalVisits as visits } from './visits'

internationalDictionaries.add({
  ...tablesOf(
    salesDictionaries,
    'visit_plan_customer_change_type',
    'visit_plan_customer_change_reason',
    'visit_plan_customer_frequency',
  ),
  visit_plan_customer_priority: priorities,
  brand: { 1: '宏途', 2: '远征', 3: '长驰', 4: '其他' },
})

/**
 * Applies to drafts as well as submitted plans, since check calls it for each row whatever
 * isSubmit says.
 */
function checkRow(row: PlanCustomer) {
  const trucks = trucksOf(row)
  const counts = [
    row.totalBuyNum,
    row.buyNum,
    row.haveOrderNum,
    row.lostOrderNum,
    ...trucks.map(one => one.buyNum),
  ]
  // A row without trucks needs its own condition, because some is false for an empty list and
  // would let it pass.
  refuseWrong([
    [!isGoal(row.goal), '请输入销售目标金额'],
    [!row.priorityName, '请选择拜访优先级'],
    [!counts.every(isCount), '台数应为不小于0的整数'],
    [!trucks.length || trucks.some(one => !one.predictBuyCarName), '请选择需求车型'],
  ])
}

export const internationalPlans: PlanMarket = servePlans(
  planMarketOf({
    name: 'international',
    root: '/gcustomer/monthPlan',
    api: internationalPlanApi,
    audience: internationalForce,
    book,
    visits,
    seeds: planSeeds,
    totalOf: totalGoalOf,
    explainsRemovals: true,
    // The total is compared with the target only on submission, so a draft may fall short. A plan
    // without a target is measured against 0.
    check({ customerList, isSubmit }, goal) {
      customerList.forEach(checkRow)
      refuseUnless(
        !isSubmit || totalGoalOf(customerList) >= (goal ?? 0),
        '填报目标不得少于下达目标，请返回修改',
      )
    },
    // Finds the first plan of another member for the same month that is waiting or approved and
    // has the customer in a row. Plans in other states claim nothing. It reads internationalPlans
    // from within that constant's own definition, so it must not be called before servePlans has
    // returned.
    claimOn(customerId, { memberId, month }) {
      const plan = internationalPlans.plans.find(
        one =>
          one.month === month &&
          one.memberId !== memberId &&
          [planStatuses.waiting, planStatuses.approved].some(status => status === one.status) &&
          one.rows.some(row => row.customerId === customerId),
      )
      // Undefined if nobody else has claimed the customer.
      return (
        plan && {
          targetMonthFlag: true,
          subCompanyName: book.staff.unitOf(plan.memberId)?.name,
          accountName: members.get(plan.memberId)?.name,
        }
      )
    },
  }),
)

// Counts for the calling member alone, whoever else has visited the customer.
serve(customerVisitCount, internationalForce, ({ customerId, monthStr }, { member }) =>
  visitCountOf(visits, { memberId: member.id, month: monthOf(monthStr) }, Number(customerId)),
)

// The ids arrive as one text with commas. Empty pieces are dropped before the conversion, since
// Number('') is 0 and would be reported as a customer: '5,,7' is read as 5 and 7.
serve(notSelfCustomer, internationalForce, ({ customerIdList }, { member }) =>
  customerIdList
    .split(',')
    .filter(Boolean)
    .map(Number)
    .filter(id => {
      const customer = findCustomer(book, id)
      // An id that isn't in the book counts as not the member's own.
      return !customer || !isOwnedBy(customer, member)
    }),
)
