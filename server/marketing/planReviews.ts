import dayjs from 'dayjs'
import { omit, partition, pick, uniq } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  answerFields,
  customersToAdd,
  isDemandClosed,
  isDemandRolled,
  isOrderLost,
  reviewChecks,
  reviewReason,
  reviewStatuses,
  visitPlanReplayDetail,
  visitPlanReplayList,
  visitPlanReplaySave,
  type PlanReview,
  type ReviewAnswers,
  type ReviewCustomerRow,
} from '@/api/marketing/monthPlans'
import { firstOfMonth, planStatuses, type PlanCustomer } from '@/api/monthPlans'
import { inMonths, nowText, thisMonth } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { latestBy } from '@server/core/lists'
import type { Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { todoSources } from '@server/office/todos'
import { contracts } from './contracts/contracts'
import { customerWith, isOwnedBy } from './customerBook/customers'
import { salesDictionaries } from './dictionaries'
import { fileLostOrder } from './lostOrders/lostOrders'
import { dealCounts, labelsOf, planningDay, planOf, visitCountOf, type Plan } from './monthPlans/plans'
import { newPlan, storedRow } from './monthPlans/saving'
import { salesMarket } from './salesCustomers'
import { isDueForReview, monthText, reviewOf, reviews, salesPlans } from './salesPlans'
import { salesVisits } from './salesVisits'
import { endTimeOf, isCompleted } from './visits/visits'

salesDictionaries.add({
  visit_plan_replay_no_order: { 1: '需求关闭', 2: '需求滚动' },
  visit_plan_replay_need_change: { 1: '需求关闭', 2: '需求滚动', 3: '无变动' },
  visit_plan_replay_close_reason: { 1: '客户取消购车计划', 2: '资金未到位', 3: '丢单' },
})

const { plans } = salesPlans
/**
 * List, detail and saving all go through this view, so a member reaches only his own plans, and
 * only once they are due for review.
 */
const duePlans = visible(
  plans,
  '复盘',
  (plan, { member }) => plan.memberId === member.id && isDueForReview(plan),
)

todoSources.push(member =>
  plans
    .where('memberId', member.id)
    .filter(isDueForReview)
    .map(({ id, month, passTime = month }) => ({
      bizNo: `FP${id}`,
      bizTypeDesc: '计划复盘',
      title: `${monthText(month)}的拜访计划待复盘`,
      appUrl: `/marketing/crm/visit/planReview/${reviewOf({ id }) ? 'details' : 'edit'}?visitPlanId=${id}&visitMonth=${month}`,
      // The review begins on the planning day, not when the plan was approved.
      submitted: [passTime, `${month}-${planningDay}`].sort().at(-1)!,
      due: dayjs(inMonths(1, month)).endOf('month'),
      finished: reviewOf({ id })?.savedAt,
    })),
)

/** A plan's review from the present records, with the saved answers. */
function presentReview(plan: Stored<Plan>, member: Stored<Member>): PlanReview {
  const { month, rows } = plan
  const saved = reviewOf(plan)

  // Works for planned and unplanned customers alike. Without a planned row, the roll label, needed
  // month and needed count stay undefined.
  function rowOf(customerId: number): ReviewCustomerRow {
    const customer = customerWith(salesMarket, customerId)
    const planned = rows.find(row => row.customerId === customerId)
    const answers = saved?.answers[customerId]
    // The order of the spreads matters: a saved answer replaces the null default, and the present
    // customer data and counts come last, so they win over anything saved under the same name.
    return {
      repurchaseMonth: null,
      ...answers,
      ...pick(labelsOf(salesMarket, customer), ['customerId', 'customerCateName', 'typeLevelName']),
      name: customer.name,
      rollMonthLabel: planned?.rollMonthLabel,
      needMonth: planned?.buyMonth?.slice(0, 7),
      needCount: planned && Number(planned.buyNum),
      orderCount: dealCounts(salesMarket, customerId, month).orderCount,
      visitCount: visitCountOf(salesVisits, plan, customerId),
      isSelfCustomer: isOwnedBy(customer, member) ? 1 : 0,
    }
  }

  const targets = rows.map(row => row.customerId)
  const buyers = contracts.where('ownerId', member.id).filter(one => Boolean(one.signDate?.startsWith(month)))
  // A planned customer who also signed a contract is in both lists, hence `uniq`. The section
  // depends on the order count of the month, not on the list the customer came from.
  const [signed, unsigned] = partition(
    uniq([...targets, ...buyers.map(one => one.customerId)]).map(rowOf),
    row => row.orderCount! > 0,
  )
  // Only completed visits that ended in the plan's month count. A visit without a customer yields
  // an empty array, which `flatMap` drops.
  const visited = salesVisits.visits
    .where('memberId', member.id)
    .filter(one => isCompleted(one) && endTimeOf(one).startsWith(month))
    .flatMap(one => one.customerId ?? [])
  // Only planned customers are left out. An unplanned buyer who was visited stays here and also
  // has a row in one of the order sections.
  const others = uniq(visited).filter(id => !targets.includes(id))

  const addMonth = inMonths(1, month)
  const next = planOf(salesPlans, member.id, addMonth)
  // Customers can be added while the next plan doesn't exist yet, is a draft or was rejected. In
  // any other status its rows must not change.
  const isFillable = !next || next.status === planStatuses.draft || next.status === planStatuses.rejected
  // An empty `addMonth` tells that nothing can be added. That is also so when the month has
  // passed: a plan of 2024-05 reviewed in July would add to 2024-06, which is before the present
  // month.
  return {
    targetNoOrderCustomerList: unsigned,
    haveOrderCustomerList: signed,
    nonTargetVisitCustomerList: others.map(rowOf),
    nonTargetVisitCustomerCount: others.length,
    nonTargetVisitReason: saved?.nonTargetVisitReason ?? '',
    addMonth: isFillable && addMonth >= thisMonth() ? addMonth : '',
    addMonthExistCustomerList: next?.rows.map(row => row.customerId) ?? [],
  }
}

/** The fields of a plan's row that are taken over when the customer is to buy again. */
const lastingFields = [
  'visitFrequencyNum',
  'sceneType',
  'sceneTypeName',
  'customerProperty',
  'customerPropertyName',
  'transportScale',
  'onewayMileage',
  'transportDesc',
  'haveStation',
  'stationCount',
  'chargingGunCount',
  'meetRequire',
  'nextPlan',
  'haveStationPlan',
  'haveStationPlanDetail',
] as const

/** Adds customers to the next plan. The representative completes their rows in the draft. */
function addToPlan(plan: Plan, month: string, added: ReviewCustomerRow[]) {
  const next = planOf(salesPlans, plan.memberId, month) ?? plans.insert(newPlan(plan.memberId, month))
  const rows = added.map(({ customerId, name, rollMonth }) => {
    const planned = plan.rows.find(row => row.customerId === customerId)
    const { transport } = customerWith(salesMarket, customerId)
    // A rolled demand is the old purchase put off, so the whole planned row is kept. For a
    // repurchase only the lasting fields carry over, laid over the transport data of the customer
    // record.
    const known: Partial<PlanCustomer> | undefined = rollMonth
      ? planned
      : { ...transport, ...(planned && pick(planned, lastingFields)) }
    // The zeros are defaults that a known row overrides, while the fields after `known` replace
    // those of the old plan. The label names the month the customer came from: a plan of 2024-05
    // gives 5月滚动 for a rolled demand and 5月复购 for a repurchase.
    return storedRow(salesPlans, {
      goal: 0,
      buyNum: 0,
      ...known,
      // The planned weeks and days are those of the old month.
      intentionList: known?.intentionList?.map(one => omit(one, ['day', 'weeklyPlan', 'weeklyPlanName'])),
      customerId,
      customerName: name,
      buyMonth: firstOfMonth(month),
      isSyncOrderCustomer: undefined,
      rollMonthLabel: `${Number(plan.month.slice(5))}月${rollMonth ? '滚动' : '复购'}`,
    })
  })
  plans.update(next.id, { rows: [...next.rows, ...rows] })
}

serve(visitPlanReplayList, salesForce, ({ year }, call) =>
  duePlans(call)
    .all(plan => plan.month.startsWith(`${year}-`))
    .sort(latestBy('month'))
    .map(plan => ({
      id: plan.id,
      visitPlanId: plan.id,
      monthStr: monthText(plan.month),
      status: reviewOf(plan) ? reviewStatuses.reviewed : reviewStatuses.toReview,
    })),
)

serve(visitPlanReplayDetail, salesForce, ({ visitPlanId }, call) =>
  presentReview(duePlans(call).need(visitPlanId), call.member),
)

/** Refuses answers that the page can't send: other months than the next two, and longer reasons. */
function checkAnswers(
  { rollMonth, repurchaseMonth, rollReason, visitReason }: ReviewCustomerRow,
  { month }: Plan,
) {
  // An empty month is a valid answer, and a missing one counts as empty. For a plan of 2024-11 the
  // others are 2024-12 and 2025-01.
  const months = ['', inMonths(1, month), inMonths(2, month)]
  refuseWrong([
    [[rollMonth, repurchaseMonth].some(one => !months.includes(one ?? '')), '月份不正确'],
    [[rollReason, visitReason].some(one => (one ?? '').length > reviewReason.longest), reviewReason.hint],
  ])
}

serve(visitPlanReplaySave, salesForce, (save, call) => {
  const plan = duePlans(call).need(save.visitPlanId)
  const review = { ...presentReview(plan, call.member), nonTargetVisitReason: save.nonTargetVisitReason }
  const answers: Record<number, ReviewAnswers> = {}

  for (const section of Object.keys(answerFields) as (keyof typeof answerFields)[]) {
    // The loop runs over the rows of the rebuilt review, not over those sent, so an answer for a
    // customer who isn't in that section is ignored.
    for (const row of review[section]) {
      const sent = save[section].find(one => one.customerId === row.customerId)
      // Each answer field gets a key even if nothing was sent. The undefined value then clears an
      // earlier saved answer on the row.
      const said = Object.fromEntries(answerFields[section].map(field => [field, sent?.[field]]))
      Object.assign(row, said)
      // This must come before the check, so that a month left over from another choice neither
      // gets refused nor reaches `customersToAdd`.
      if (!isDemandRolled(row)) row.rollMonth = ''
      checkAnswers(row, plan)
      // The id of a lost order filed earlier comes back with the saved answers, so saving the
      // review again doesn't file a second one.
      if (sent?.lostOrderReq && !row.lostOrderId && isDemandClosed(row) && isOrderLost(row))
        row.lostOrderId = fileLostOrder(
          { ...sent.lostOrderReq, id: '', customerId: row.customerId },
          call.member,
        )
      // A customer who has bought without being planned can stand in two sections, with answers in both.
      answers[row.customerId] = { lostOrderId: row.lostOrderId, ...answers[row.customerId], ...said }
    }
  }
  // These checks need the complete review, so they run after the answers of all sections are in
  // place.
  refuseWrong(reviewChecks(review, plan.month))

  // An existing review of the plan is passed in and replaced, so a plan keeps a single review.
  reviews.upsert(reviewOf(plan), {
    savedAt: nowText(),
    planId: plan.id,
    answers,
    nonTargetVisitReason: save.nonTargetVisitReason,
  })

  const added = customersToAdd(review)
  if (save.addToNextMonth && added.length) addToPlan(plan, review.addMonth, added)
})
