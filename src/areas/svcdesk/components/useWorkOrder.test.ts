import { expect, test } from 'vitest'
import {
  applyClose,
  feedbackDetails as askFeedback,
  feedbackList,
  getIssueAddDellabel,
  getIssuelabel,
  getIssuelabelArr,
  issueStates,
  orderExclusiveList,
  orderFilters,
} from '@/api/svcdesk/workOrders'
import exclusiveDetails from '@/areas/svcdesk/exclusive/order/details.vue'
import feedbackDetails from '@/areas/svcdesk/feedback/details.vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { loseAnswer, signInAs } from '@server/testing'

const firstPage = { pageNum: 1, pageSize: 30 }

test('a label joins those that a colleague has set meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  const [{ id }] = (await feedbackList({ feedbackStatus: '0', ...firstPage })).list
  const page = await mountPage(feedbackDetails, { id: String(id) })
  const [mine, theirs] = (await getIssuelabelArr({ id })).flatMap(one => one.childLabels!)
  await getIssueAddDellabel({ id, labels: [theirs] })
  await page.tap(mine.labelName)
  await expect.poll(() => getIssuelabel({ id })).toEqual([theirs, mine])
})

test("a department's answer that is corrected after a lost one takes its place", async () => {
  await signInAs(cast.serviceAdvisor)
  const [{ id }] = (await feedbackList({ feedbackStatus: '0', ...firstPage })).list
  const page = await mountPage(feedbackDetails, { id: String(id) })
  loseAnswer(/submitDepart/)
  for (const [text, told] of [
    ['已联系供应商', '网络超时'],
    ['已联系供应商，三天内到货', '反馈内容成功'],
  ]) {
    await page.get('textarea').setValue(text)
    await page.tap('提交反馈')
    await expect.poll(() => shownToast.value?.message).toBe(told)
  }
  const { replyList } = await askFeedback({ id })
  expect(replyList.map(one => one.content)).toEqual(['已联系供应商，三天内到货'])
})

test('an order that a colleague has closed meanwhile shows this after the refusal', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await orderExclusiveList({ status: orderFilters.open, ...firstPage })
  const [{ id }] = list.filter(one => one.status === issueStates.open)
  const page = await mountPage(exclusiveDetails, { id: String(id) })
  await page.tap('关闭工单')
  await applyClose({ id, unanimousStatus: 1 })
  await page.tap('立即关闭')
  await page.tap('确定')
  await expect.poll(() => page.text()).toContain('已关闭')
  expect(page.findAll('button').map(one => one.text())).not.toContain('关闭工单')
})
