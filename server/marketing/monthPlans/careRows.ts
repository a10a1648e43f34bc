/*
 * Serves the customers a member only keeps in touch with in a month, next to his visit plan. Rows
 * hold just the customer's id and the planned number of visits, and labels are added from the
 * customer book when a row is read. Saving and deleting are both refused while the member's plan
 * for that month waits for approval.
 */
import { planStatuses, type PlanCustomer } from '@/api/monthPlans'
import type { Stored } from '@server/core/database'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { withChange } from '@server/marketing/changes'
import { customerToChange, customerToRead, customerWith } from '@server/marketing/customerBook/customers'
import { dealCounts, labelsOf, monthOf, planOf, type CareRow, type PlanMarket } from './plans'

export const careRowOf = (
  { book }: PlanMarket,
  { id, customerId, planVisitCount }: Stored<CareRow>,
): PlanCustomer => ({
  ...labelsOf(book, customerWith(book, customerId)),
  id,
  planVisitCount,
})

/** Serves the list of customers who are only kept in touch with. */
export function serveCareRows(market: PlanMarket) {
  const { api, audience, book, careRows } = market
  const mine = visible(careRows, '客情维护客户', (one, { member }) => one.memberId === member.id)

  // A month without a plan is no obstacle. The status is taken after withChange, not straight from
  // the stored plan.
  function refuseWhileWaiting({ memberId, month }: CareRow) {
    const plan = planOf(market, memberId, month)
    refuseUnless(!plan || withChange(plan).status !== planStatuses.waiting, '拜访计划正在审批中，不能修改')
  }

  /** The figures of the fleets are demo data, which follow from their ids. */
  serve(api.getCareFigures, audience, ({ customerId }, { member }) => {
    const { id } = customerToRead(book, customerId, member)
    const { orderCount: orderNum, deliverCount: deliverNum } = dealCounts(book, id)
    // For a fleet with id 500 this gives 180 + 80 = 260 and 78 + 0 = 78.
    const fleetOperationalDatas = book.customers.where('sceneCustomerId', id).map(one => ({
      fleetName: one.name,
      avgTotalMileage: 180 + (one.id % 140),
      attendanceRate: 78 + (one.id % 20),
    }))
    return { orderNum, deliverNum, fleetOperationalDatas }
  })

  serve(api.saveCustomerRelationship, audience, ({ customerId, visitMonth, planVisitCount: count }, call) => {
    // Needs the right to change the customer; reading him isn't enough.
    const { id } = customerToChange(book, customerId, call.member)
    const month = monthOf(visitMonth)
    const planVisitCount = Number(count)
    // The count may come as text: '3' passes, 0 and 1.5 don't.
    refuseUnless(Number.isInteger(planVisitCount) && planVisitCount > 0, '请选择计划拜访次数')
    // `canceled` is set explicitly, so saving a cancelled row again brings it back.
    const row = { memberId: call.member.id, month, customerId: id, planVisitCount, canceled: undefined }
    refuseWhileWaiting(row)
    // Looks for the row of the same month and customer, so saving twice changes the count instead
    // of adding a second row.
    const [before] = mine(call).all(one => one.month === month && one.customerId === id)
    return careRowOf(market, careRows.upsert(before, row))
  })

  serve(api.deleteCustomerRelationship, audience, ({ id }, call) => {
    const row = mine(call).need(id)
    refuseWhileWaiting(row)
    careRows.remove(row.id)
  })
}
