import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import {
  closeReasons,
  demandChanges,
  reviewChecks,
  visitPlanReplaySave,
  type PlanReview,
  type ReviewCustomerRow,
} from '@/api/marketing/monthPlans'
import { endApp, lookElsewhere, mountPage } from '@/testing/page'
import { firstWrong } from '@/utils/checks'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { lostOrders } from '@server/marketing/lostOrders/lostOrders'
import { planOf } from '@server/marketing/monthPlans/plans'
import { reviews, salesPlans } from '@server/marketing/salesPlans'
import { salesVisits } from '@server/marketing/salesVisits'
import { isCompleted } from '@server/marketing/visits/visits'
import { intercept, loseAnswer, signInAs } from '@server/testing'
import Edit from './edit.vue'
import { followChoice } from './review'
import ReviewForm from './ReviewForm.vue'

test('an open review asks about a customer whose visit has been completed since, and sends his whole row', async () => {
  const { id: memberId } = await signInAs(cast.salesperson)
  const [{ planId }] = reviews.all()
  const { month, rows } = salesPlans.plans.get(planId)!
  const page = await mountPage(Edit, { visitPlanId: String(planId), visitMonth: month })
  const sees = (text: string) => expect.poll(() => document.body.textContent).toContain(text)
  await sees('未签单客户复盘')

  const { visits, book } = salesVisits
  const known = [...rows, ...visits.where('memberId', memberId)].map(one => one.customerId)
  const customer = book.customers.find(one => !known.includes(one.id))!
  const visit = visits
    .where('memberId', memberId)
    .find(one => isCompleted(one) && one.endAddress!.actTime!.startsWith(month))!
  visits.insert({ ...visit, customerId: customer.id })

  await page.tap('保存')
  await sees('请输入理由（2-200字）')
  await sees(customer.name)
  const reason = page.findAll('textarea').find(one => !one.element.value)!
  await reason.setValue('顺路拜访')
  await endApp()
  const again = await mountPage(Edit, { visitPlanId: String(planId), visitMonth: month })
  const texts = () => again.findAll('textarea').map(one => one.element.value)
  await expect.poll(() => texts()).toContain('顺路拜访')
  let sent = ''
  intercept((url, { body }) => void (url.includes(visitPlanReplaySave.path) && (sent = String(body))))
  await again.tap('保存')
  await sees('保存成功')
  const row = { name: customer.name, visitCount: 1, visitReason: '顺路拜访' }
  expect(JSON.parse(sent).nonTargetVisitCustomerList).toContainEqual(expect.objectContaining(row))
})

test('what a review has rolled into the next plan and reported as lost is stored once when its answer got lost', async () => {
  setClock('2026-12-26 10:00')
  const { id: memberId } = await signInAs(cast.secondSalesperson)
  const plan = planOf(salesPlans, memberId, '2026-12')!
  const page = await mountPage(Edit, { visitPlanId: String(plan.id), visitMonth: plan.month })
  const review = await vi.waitUntil(() => page.findComponent(ReviewForm).props('review'))
  const [first, second] = review.targetNoOrderCustomerList
  const closed = { noOrderCode: demandChanges.closed, closeReasonCode: closeReasons.givenUp, rollMonth: '' }
  for (const row of review.targetNoOrderCustomerList) Object.assign(row, closed)
  for (const row of review.haveOrderCustomerList) row.repurchaseMonth = ''
  for (const row of review.nonTargetVisitCustomerList) row.visitReason = '顺路拜访'
  const earlier = lostOrders.all()
  Object.assign(first, { noOrderCode: demandChanges.rolled, rollMonth: '2027-01', rollReason: '预算延后' })
  Object.assign(second, {
    closeReasonCode: closeReasons.lostOrder,
    lostOrderReq: { ...earlier[0], customerId: second.customerId, quantity: 3 },
  })

  loseAnswer(new RegExp(visitPlanReplaySave.path))
  await page.tap('保存')
  await page.tap('是')
  await page.shows('网络超时')
  await lookElsewhere()
  await page.shows('点击查看') // the report is stored, and can be read
  await page.tap('保存')
  await page.tap('确定') // sends again, though the first save may be stored
  await page.shows('保存成功')
  const { rows } = planOf(salesPlans, memberId, '2027-01')!
  expect(rows.map(row => row.customerId)).toEqual([first.customerId])
  expect(lostOrders.all()).toHaveLength(earlier.length + 1)
})

test.each([
  ['targetNoOrderCustomerList', {}, /未签单原因类型|需求是否有变动/],
  ['nonTargetVisitCustomerList', { visitReason: '顺' }, /拜访理由/],
] as const)('what the second customer of %s lacks is marked in his card', async (list, answers, label) => {
  await signInAs(cast.salesperson)
  const [{ planId }] = reviews.all()
  const { month } = salesPlans.plans.get(planId)!
  const page = await mountPage(Edit, { visitPlanId: String(planId), visitMonth: month })
  const review = page.getComponent(ReviewForm).props('review')
  const [row] = review.targetNoOrderCustomerList
  const blank = { ...row, noOrderCode: '', needChangeCode: '' }
  Object.assign(review, { targetNoOrderCustomerList: [], haveOrderCustomerList: [] })
  review.nonTargetVisitCustomerList = []
  review[list] = [
    { ...blank, customerId: 1, name: '恒远物流', isSelfCustomer: 0, visitReason: '顺路拜访' },
    { ...blank, customerId: 2, name: '3号车队（湖州）', isSelfCustomer: 1, ...answers },
  ]
  await page.tap('保存')
  await expect.poll(() => page.find('[data-wrong]').exists()).toBe(true)
  expect(page.get('.card:has([data-wrong]) h2').text()).toContain('3号车队')
  expect(page.get('[data-wrong]').text()).toMatch(label)
})

test.each(['2024-01', '2024-1', '2024-01-01 00:00:00'])(
  'a demand of this month, which comes as %s, needs no other answer than the page asks for',
  needMonth => {
    const row = { isSelfCustomer: 1, needMonth, noOrderCode: demandChanges.closed, closeReasonCode: '1' }
    const review = {
      targetNoOrderCustomerList: [row],
      haveOrderCustomerList: [],
      nonTargetVisitCustomerList: [],
    }
    expect(firstWrong(reviewChecks(review as unknown as PlanReview, '2024-01'))).toBeUndefined()
  },
)

test('a report on a lost order is back after a tap on the wrong answer', () => {
  const closed = { closeReasonCode: closeReasons.lostOrder, lostOrderReq: { brand: '竞品' } }
  const row = reactive({ ...closed, closeReasonStr: '丢单' } as unknown as ReviewCustomerRow)
  followChoice(row, demandChanges.rolled)
  expect(row).toMatchObject({ closeReasonCode: '', lostOrderReq: null })
  followChoice(row, demandChanges.closed)
  expect(row).toMatchObject(closed)
})
