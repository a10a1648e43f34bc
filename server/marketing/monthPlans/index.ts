/*
 * Serves monthly visit plans for whichever market is passed in, which brings its own API,
 * audience, customer book and collections. Lists show a member his own plans, while details and
 * the change log also open to those who manage him. Both pick the version of a plan that suits the
 * reader before anything is derived from it. At the end, the plans are linked to the customer
 * book, and the care rows and the saving of plans are served for the same market.
 */
import { maxBy, omit, partition, pick } from 'es-toolkit'
import { maker } from '@/api/audience'
import { firstOfMonth, planStatuses, type PlanSummary } from '@/api/monthPlans'
import { isSame } from '@/utils/form'
import { openTasks } from '@server/core/approvalFlow'
import { approvals } from '@server/core/approvals'
import { inMonths, thisMonth } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { latestBy, pageOf } from '@server/core/lists'
import { nameOf, type Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { serve, type Call } from '@server/core/serve'
import { versionFor, withChange } from '@server/marketing/changes'
import { customerToRead, customerWith, isOwnedBy } from '@server/marketing/customerBook/customers'
import { linkToBook } from './bookLinks'
import { careRowOf, serveCareRows } from './careRows'
import {
  dealCounts,
  goalOf,
  isOf,
  monthOf,
  openMonth,
  planOf,
  visitCountOf,
  withNames,
  type Plan,
  type PlanMarket,
} from './plans'
import { servePlanSaving } from './saving'

/**
 * Call this once per market: linking adds handlers to the book's lists, and a second call would
 * cancel and join rows twice.
 */
export function servePlans(market: PlanMarket) {
  const { api, audience, book, visits, plans, careRows } = market
  // Plans can be read by their owner and by whoever manages him.
  const seenPlans = visible(
    plans,
    '拜访计划',
    ({ memberId }, { member }) => memberId === member.id || visits.book.staff.manages(member.id, memberId),
    plan => [plan.auditId, plan.change?.auditId],
  )

  /** A plan as this person reads it. */
  const versionOf = (plan: Stored<Plan>, call: Pick<Call, 'member'>) =>
    versionFor(plan, plan.memberId, plan.change?.auditId, call)

  // Counts come from the version passed in, so callers have to choose it first.
  function summaryOf(plan: Stored<Plan>): PlanSummary {
    return {
      ...pick(plan, ['id', 'status', 'submitTime', 'passTime', 'rejectTime']),
      visitMonth: firstOfMonth(plan.month),
      customerCount: plan.rows.length,
      buyNum: market.totalOf(plan.rows),
      changeCount: plan.changes.length,
    }
  }

  serve(api.monthVisitList, audience, ({ year, status, ...page }, { member }) => {
    // withChange runs before the filter, so the status searched for is the one the list shows.
    const found = plans
      .where('memberId', member.id)
      .map(withChange)
      .filter(
        one =>
          // In the last week of a year, its list also has the plan for next January, which can be made then.
          (one.month.startsWith(`${year}-`) ||
            (one.month === openMonth() && thisMonth().startsWith(`${year}-`))) &&
          (!status || isSame(status, one.status)),
      )
      .sort(latestBy('month'))
    return pageOf(found, page, summaryOf)
  })

  serve(api.checkAddMonth, audience, (_, { member }) => {
    // Gives nothing if no month is open or the member already has a plan for it.
    const month = openMonth()
    return month && !planOf(market, member.id, month) ? firstOfMonth(month) : undefined
  })

  serve(api.visitPlanDetail, maker, ({ id }, call) => {
    // The right to read is checked on the stored plan first; only then is the reader's version
    // chosen.
    const plan = versionOf(seenPlans.readableBy(call).need(id), call)
    const { memberId, month } = plan
    // partition puts the rows that meet the test first, hence the cancelled ones before the
    // others.
    const [cancelDtos, dtos] = partition(careRows.all(isOf(memberId, month)), one =>
      Boolean(one.canceled),
    ).map(some => some.map(one => careRowOf(market, one)))
    const approval = approvals.get(plan.auditId)
    // While tasks are open, `auditor` below names the people who hold them. Once none are, it
    // names those of the last step, and a plan without an approval has no auditor.
    const waiting = approval && openTasks(approval)
    // `lastMonthMarketShare` comes from the owner's plan one month earlier, so a plan for 2026-01
    // looks at 2025-12. `canSubmit` is true only for the owner, and not while the plan waits.
    return {
      ...summaryOf(plan),
      goal: goalOf(market, memberId, month),
      marketShare: plan.marketShare,
      lastMonthMarketShare: planOf(market, memberId, inMonths(-1, month))?.marketShare,
      auditId: plan.auditId,
      creatorName: memberId === call.member.id ? undefined : nameOf(memberId),
      auditor: (waiting?.length ? waiting : approval?.steps.at(-1)!.tasks)?.map(task => task.name).join('、'),
      canSubmit: memberId === call.member.id && plan.status !== planStatuses.waiting,
      needSubmit: true,
      customerList: withNames(book, plan.rows),
      canceledList: withNames(book, plan.canceled),
      dtos,
      cancelDtos,
    }
  })

  /** The rows of last month's plan for customers that are still the member's own. */
  const lastMonthRows = (member: Stored<Member>, month: string) =>
    withNames(book, planOf(market, member.id, month)?.rows ?? [])
      .filter(row => isOwnedBy(customerWith(book, row.customerId), member))
      .map(row => ({
        ...row,
        ...dealCounts(book, row.customerId, month),
        visitCount: visitCountOf(visits, { memberId: member.id, month }, row.customerId),
      }))

  serve(api.getLastMonthCustomer, audience, ({ visitMonth }, { member }) =>
    lastMonthRows(member, monthOf(visitMonth)),
  )

  serve(api.getLastMonthCustomerNew, audience, ({ visitMonth }, { member }) => {
    // The page sends the earlier month: for 2026-03 the rows come from the March plan, while the
    // goal and the care rows are those of April.
    const month = monthOf(visitMonth)
    const plan = planOf(market, member.id, month)
    const goal = goalOf(market, member.id, inMonths(1, month))
    // `unreviewed` is optional for a market. Without it, or without a plan, the last spread adds
    // nothing.
    return {
      code: 1,
      goal,
      dtos: careRows
        .all(one => isOf(member.id, inMonths(1, month))(one) && !one.canceled)
        .map(one => careRowOf(market, one)),
      list: lastMonthRows(member, month),
      ...(plan && market.unreviewed?.(plan)),
    }
  })

  /** The log begins with the changes that haven't passed yet, for their author and whoever decides about them. */
  serve(api.getChangeLogList, maker, ({ visitPlanId, ...page }, call) =>
    pageOf(versionOf(seenPlans.readableBy(call).need(visitPlanId), call).changes.toReversed(), page, one =>
      omit(one, ['from', 'into']),
    ),
  )

  serve(api.visitPlanCustomerCheck, audience, ({ customerId, visitMonth }, { member }) => {
    // Goes first, so a customer the member may not read is refused before any deals or claims are
    // looked up.
    const { id } = customerToRead(book, customerId, member)
    // The deal signed last. A customer without deals gives undefined, and both `latest` fields
    // stay empty.
    const latest = maxBy(book.deals.of(id).customerResps ?? [], one => Date.parse(one.signDate))
    // `claimOn` exists only in some markets. It gets the month as its first seven characters, such
    // as 2026-03 from 2026-03-01.
    return {
      ...market.claimOn?.(id, { memberId: member.id, month: visitMonth.slice(0, 7) }),
      deliverAccrue: dealCounts(book, id).deliverCount,
      latestBuyMonth: latest?.signDate.slice(0, 7),
      latestBuyNum: latest?.totalProductCount,
    }
  })

  serve(
    api.customerTransport,
    audience,
    ({ customerId }, { member }) => customerToRead(book, customerId, member).transport,
  )

  // From here on, the book's handovers and merges also update the plans and care rows.
  linkToBook(market)
  serveCareRows(market)
  servePlanSaving(market)
  return market
}
