import { fromExclusive } from './components/derivedOrder'
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import {
  closeOrderApi,
  contactStates,
  exclusiveServiceList,
  getExclusiveIssueTypeList,
  postExclusiveServiceUpdateState,
  repackOrderApi,
  returnVisitList,
  visitDetail,
} from '@/api/svcdesk/exclusive'
import { applyClose } from '@/api/svcdesk/workOrders'
import DictRow from '@/kit/form/DictRow.vue'
import { shownToast } from '@/runtime/feedback'
import { endApp, lookElsewhere, mountPage, switchApps, type Page } from '@/testing/page'
import { cast } from '@server/core/cast'
import { serviceRecords } from '@server/svcdesk/contacts'
import { allAnswered, intercept, loseAnswer, signInAs } from '@server/testing'
import detail from './back/detail.vue'
import ProblemTypeRow from './components/ProblemTypeRow.vue'
import service from './service/detail.vue'

async function rateAll(page: Page) {
  for (const rating of page
    .findAll('[role=radio]')
    .filter(one => /^(满意|5星)$/.test(one.text() || one.attributes('aria-label')!)))
    await rating.trigger('click')
}

async function recordResult(view: typeof detail | typeof service, id: number) {
  const page = await mountPage(view, { id: String(id) })
  await page.tap('记录结果')
  return page
}
/** A customer who has been called, and the page on which the result is recorded. */
async function calledVisit() {
  await signInAs(cast.serviceAdvisor)
  const { list } = await returnVisitList({ state: contactStates.called, pageNum: 1, pageSize: 1 })
  const { visitId: id } = list[0]
  return { id, open: () => recordResult(detail, id) }
}
/** A customer who waits for a call, and the page on which the result is recorded. */
async function waitingRequest() {
  await signInAs(cast.serviceAdvisor)
  const { list } = await exclusiveServiceList({ state: contactStates.waiting, pageNum: 1, pageSize: 1 })
  const { businessId: id } = list[0]
  return { id, open: () => recordResult(service, id) }
}

/** Sends a text whose answer gets lost, and then another text. */
async function correct(page: Page, box: string, button: string, meanwhile: () => unknown) {
  const enter = (text: string) => page.get(`[placeholder=${box}]`).setValue(text)
  await enter('等报价')
  loseAnswer(/closeOrder/)
  await page.tap(button)
  await page.shows(/关闭(服务|回访)单失败/)
  await meanwhile()
  await allAnswered()
  await enter('等新报价')
  await page.tap(button)
  await page.tap('确定')
}

test('after a long call, the next one is still proposed an hour ahead', async () => {
  vi.setSystemTime('2026-12-28 09:00')
  await signInAs(cast.serviceAdvisor)
  const { list } = await returnVisitList({ state: contactStates.called, pageNum: 1, pageSize: 1 })
  const page = await mountPage(detail, { id: String(list[0].visitId) })
  vi.setSystemTime('2026-12-28 11:00')
  await page.tap('记录结果')
  await page.get('[aria-label=是否下次回访]').trigger('click')
  expect(page.text()).toContain('2026-12-28 12:00')
})

test('a request that was closed elsewhere shows so after the refusal', async () => {
  const { id, open } = await waitingRequest()
  const page = await open()
  await rateAll(page)
  await postExclusiveServiceUpdateState({ id, state: contactStates.done })
  await page.tap('关闭服务')
  await expect.poll(() => page.find('.action-bar').exists()).toBe(false)
})

test('a talk that takes the place of another can be agreed on again after a lost answer and a look at another app', async () => {
  const { id, open } = await waitingRequest()
  const talk = {
    id,
    isBack: false,
    state: '',
    commentFlag: 1,
    commentContent: '',
    serviceProblem: '',
  } as const
  const next = {
    nextVisitFlag: 1,
    nextVisitTime: '2030-01-02 10:00:00',
    nextVisitReason: '等客户回国',
  } as const
  await closeOrderApi({ ...talk, ...next })
  const page = await open()
  await rateAll(page)
  await page.get('[aria-label=是否下次沟通]').trigger('click')
  await correct(page, '原因说明', '下次沟通', switchApps)
  await page.shows('确定下次沟通')
  expect(serviceRecords.get(id)!.next!.reason).toBe('等新报价')
})

test('an evaluation that was stored before the phone ended the app is not asked for again', async () => {
  const { open } = await calledVisit()
  const page = await open()
  await rateAll(page)
  let isDown = true
  intercept(url => (isDown && url.includes('closeOrder') ? Response.json({}, { status: 500 }) : undefined))
  await page.tap('关闭回访')
  await endApp()
  isDown = false
  const later = await open()
  expect(later.get('.appraisal').attributes()).toHaveProperty('inert')
  await later.tap('关闭回访')
  await later.shows('关闭回访单成功')
})

/** Fills in the problem with a truck of the customer, and asks for a work order. */
async function describeProblem(page: Page) {
  const [{ child }] = await getExclusiveIssueTypeList()
  await rateAll(page)
  await page.get('[aria-label=是否需要派生工单]').trigger('click')
  await page.get('[placeholder=描述问题情况]').setValue('电耗偏高')
  const { id, name: text } = child[0]
  page.getComponent(ProblemTypeRow).vm.$emit('update:modelValue', { id, text })
  const trucks = page.getComponent(DictRow)
  trucks.vm.$emit('update:modelValue', trucks.props('entries')![0].dicCode)
  await flushPromises()
}

test('an order that went out before the phone ended the app is not sent again', async () => {
  const { id, open } = await calledVisit()
  let isDown = true
  intercept(url => (isDown && url.includes('closeOrder') ? Response.json({}, { status: 500 }) : undefined))
  async function derive() {
    const page = await open()
    if (isDown) await describeProblem(page)
    await page.tap('派生工单')
  }
  await derive()
  await expect.poll(async () => (await visitDetail({ id })).issueList).toHaveLength(1)
  await endApp()
  isDown = false
  await derive()
  await expect.poll(() => shownToast.value?.message).toBe('派生工单成功!')
  expect((await visitDetail({ id })).issueList).toHaveLength(1)
})

test('a result that is corrected before its order has gone out is stored as its user sees it', async () => {
  const page = await (await calledVisit()).open()
  await describeProblem(page)
  const results: string[] = []
  let isDown = true
  intercept((url, { body }) => {
    if (url.includes('closeOrder')) results.push(JSON.parse(String(body)).commentContent)
    return isDown && url.includes('repackOrder') ? Response.json({}, { status: 500 }) : undefined
  })
  await page.tap('派生工单')
  await page.get('[placeholder=描述问题情况]').setValue('续航不足')
  isDown = false
  await page.tap('派生工单')
  await page.tap('确定')
  await expect.poll(() => shownToast.value?.message).toBe('派生工单成功!')
  expect(results).toEqual(['电耗偏高', '续航不足'])
})

test('whoever has closed an order that came out of a visit finds it closed there', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await returnVisitList({ state: contactStates.called, pageNum: 1, pageSize: 1 })
  const { visitId: id, custName: customerName, custPhone: customerPhone } = list[0]
  const [{ child }] = await getExclusiveIssueTypeList()
  const source = { thirdBizId: id, thirdBizType: 'EXCLUSIVE_VISIT' } as const
  const order = { content: '电耗偏高', issueTypeId: child[0].id, customerName, customerPhone }
  await repackOrderApi({ ...fromExclusive, ...source, ...order })
  const page = await mountPage(detail, { id: String(id) })
  expect(page.text()).toMatch(/派生工单号.*待处理/s)
  const { issueList } = await visitDetail({ id })
  await lookElsewhere(() => applyClose({ id: issueList[0].id, unanimousStatus: 1 }))
  await page.shows(/派生工单号.*已关闭/s)
})
