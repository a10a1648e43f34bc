/*
 * Registers the sales market's dictionaries, monthly visit plans, plan reviews and plan scoring
 * when the module loads. servePlans gets the market description with its checks and hands back
 * salesPlans, which the demo reviews and the score handler then read. Submitted customer rows pass
 * through checkRow, while a plan due for review is looked up in reviews to decide whether the
 * reminder is returned. Reviews are tied to plans by planId and to customers by id, so a customer
 * merge has to carry the answers along.
 */
import dayjs from 'dayjs'
import { range, sumBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  closeReasons,
  demandChanges,
  salesPlanApi,
  visitPlanCalScore,
  type ReviewAnswers,
} from '@/api/marketing/monthPlans'
import { isKept, trucksOf, unreviewed, wholeTrucks, type PlanCustomer } from '@/api/monthPlans'
import { inMonths, thisMonth } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { planSeeds } from './demoPlans'
import { salesDictionaries } from './dictionaries'
import { servePlans } from './monthPlans'
import {
  goalOf,
  isApproved,
  monthOf,
  openMonth,
  planMarketOf,
  type Plan,
  type PlanMarket,
} from './monthPlans/plans'
import { isCount } from './monthPlans/saving'
import { salesMarket } from './salesCustomers'
import { salesVisits } from './salesVisits'

// The end of range is exclusive, so the frequencies run from 1 to 30 visits a month.
salesDictionaries.add({
  visit_plan_customer_change_type: { 1: '移除客户', 2: '更换客户', 3: '修改计划', 4: '新增客户' },
  visit_plan_customer_change_reason: { 1: '客户延后购车', 2: '客户无需求', 3: '丢单', 4: '其他' },
  visit_plan_customer_frequency: Object.fromEntries(range(1, 31).map(count => [count, `${count}次/月`])),
  vehicleSalesMode: { [wholeTrucks]: '整车销售', 2: '车电分离', 3: '经营性租赁' },
})

/**
 * Number keeps goals that arrive as strings from being concatenated, and a null or absent goal
 * adds zero.
 */
const totalOf = (rows: PlanCustomer[]) => sumBy(rows, row => Number(row.goal ?? 0))

/** A review adds customers who buy again, but not yet the trucks, so only a submitted plan needs these. */
function checkRow(row: PlanCustomer, isSubmit: boolean) {
  const trucks = trucksOf(row)
  // The row's own counts and those of its trucks go through the same isCount test. The goals must
  // also agree: trucks with goals 2 and 3 need a row goal of 5. An undefined row goal becomes NaN,
  // which equals no sum, so that condition holds even for a row without trucks.
  const counts = [row.goal, row.totalBuyNum, row.buyNum, row.haveOrderNum, row.lostOrderNum]
  refuseWrong([
    [![...counts, ...trucks.flatMap(one => [one.buyNum, one.goal])].every(isCount), '台数应为不小于0的整数'],
    [isSubmit && !trucks.length, `请选择${row.customerName}的需求车型`],
    [trucks.some(one => !one.predictBuyCarName), '请选择需求车型'],
    [
      Number(row.goal) !== sumBy(trucks, one => Number(one.goal ?? 0)),
      '该客户下的销售目标与车型的销售目标总数不一致',
    ],
  ])
}

/** A saved review, with the answers about each customer by his id. */
interface Review {
  planId: number
  savedAt: string
  answers: Record<number, ReviewAnswers>
  nonTargetVisitReason: string
}

const demoReasons = ['老客户回访，了解车辆运营情况', '客户来电咨询换电车型', '同行转介绍，初次上门']

/**
 * The callback reads salesPlans, a const declared further down, so it must not run before this
 * module has finished loading.
 */
export const reviews = collection<Review>('planReviews', () =>
  salesPlans.plans
    .demo(one => isApproved(one) && one.month < inMonths(-1))
    .map(({ id, memberId, month, rows }) => {
      const closed = {
        noOrderCode: demandChanges.closed,
        noOrderStr: '需求关闭',
        closeReasonCode: closeReasons.givenUp,
        closeReasonStr: '客户取消购车计划',
      }
      const unchanged = { needChangeCode: demandChanges.none, needChangeStr: '无变动' }
      // The first two rows of a plan get a closed demand and the rest stay unchanged, so a demo
      // plan with three or more customers shows both kinds of answer.
      const answers = rows.map((row, nth) => [
        row.customerId,
        { ...(nth < 2 ? closed : unchanged), repurchaseMonth: '' },
      ])
      const others = salesVisits.visits
        .where('memberId', memberId)
        .flatMap(one => one.customerId ?? [])
        .map(customerId => [
          customerId,
          { visitReason: demoReasons[customerId % demoReasons.length], repurchaseMonth: '' },
        ])
      // Later entries win in Object.fromEntries, so a customer who was both visited and planned
      // keeps the answer about the plan, not the visit reason.
      return {
        planId: id,
        savedAt: `${inMonths(1, month)}-02 10:00:00`,
        answers: Object.fromEntries([...others, ...answers]),
        nonTargetVisitReason: '目标客户集中在月初拜访，其余时间走访了沿线的老客户。',
      }
    }),
)

/**
 * Gives undefined for a plan without a review, which the unreviewed check below relies on.
 */
export const reviewOf = ({ id }: Pick<Stored<Plan>, 'id'>) => reviews.where('planId', id).at(0)

salesMarket.onMerge.push((fromId, customerId) => {
  // Spreading answers last lets an answer already stored for the remaining customer win over the
  // one copied from fromId.
  for (const { id, answers } of reviews.all(one => fromId in one.answers))
    reviews.update(id, { answers: { [customerId]: answers[fromId], ...answers } })
})

/** Whether a plan is to be reviewed: it is approved, and the next month can already be planned. */
export const isDueForReview = (plan: Plan) => isApproved(plan) && plan.month < (openMonth() ?? thisMonth())

export const monthText = (month: string) => dayjs(month).format('YYYY年M月')

export const salesPlans: PlanMarket = servePlans(
  planMarketOf({
    name: 'sales',
    root: '/marketing/crm/visit/monthPlan',
    api: salesPlanApi,
    audience: salesForce,
    book: salesMarket,
    visits: salesVisits,
    seeds: planSeeds,
    totalOf,
    check({ marketShare, customerList, isSubmit }) {
      // The share must be a finite number above zero; text that is no number fails too, as NaN is
      // not greater than zero. There is no upper limit here.
      refuseUnless(Number(marketShare) > 0 && Number.isFinite(Number(marketShare)), '请填写市占率目标')
      for (const row of customerList) checkRow(row, isSubmit)
    },
    unreviewed: plan =>
      isDueForReview(plan) && !reviewOf(plan)
        ? { code: unreviewed, unReplayMonthStr: monthText(plan.month), unReplayVisitPlanId: plan.id }
        : undefined,
  }),
)

/** A plan has the full score if it reaches its target with three customers, among them a new one and a big deal. */
serve(visitPlanCalScore, salesForce, ({ visitMonth, customerList }, { member }) => {
  const rows = customerList.filter(isKept)
  const targetSales = goalOf(salesPlans, member.id, monthOf(visitMonth)) ?? 0
  // Returns the rounded points and the rounded percentage. Two of three customers for 20 points
  // give 13 and 67. Testing reached >= wanted first caps the share at 1 and avoids dividing by
  // zero when the target is 0 and nothing is planned.
  const scoreFor = (points: number, reached: number, wanted: number) => {
    const share = reached >= wanted ? 1 : Math.max(0, reached / wanted)
    return [Math.round(points * share), Math.round(100 * share)]
  }
  // The weights 60, 20, 10 and 10 add up to 100. Changing one means adjusting another to keep that
  // maximum.
  const [totalSalesScore, totalSalesScorePercent] = scoreFor(60, totalOf(rows), targetSales)
  const [totalCustomerScore, totalCustomerScorePercent] = scoreFor(20, rows.length, 3)
  const [pclassScore, pclassScorePercent] = scoreFor(10, rows.filter(row => row.typeName === 'P类').length, 1)
  const [bigDealScore, bigDealScorePercent] = scoreFor(
    10,
    rows.filter(row => Number(row.buyNum) >= 10).length,
    1,
  )
  return {
    totalScore: totalSalesScore + totalCustomerScore + pclassScore + bigDealScore,
    targetSales,
    totalSalesScore,
    totalSalesScorePercent,
    totalCustomerScore,
    totalCustomerScorePercent,
    pclassScore,
    pclassScorePercent,
    bigDealScore,
    bigDealScorePercent,
  }
})
