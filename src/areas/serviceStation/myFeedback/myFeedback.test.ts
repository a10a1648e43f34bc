import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { feedbackEvaluate, feedbackStates, getFeedBackList } from '@/api/svcdesk/feedback'
import { issueStates } from '@/api/svcdesk/workOrders'
import { t } from '@/locale'
import { topPopup } from '@/runtime/popups'
import { pressBack } from '@/runtime/stack'
import { cast } from '@server/core/cast'
import { workOrders } from '@server/svcdesk/workOrders'
import { leaveNull, person, signInAs } from '@server/testing'
import { mountPage } from '@/testing/page'
import Detail from './detail.vue'
import Evaluate from './evaluate.vue'
import Feedback from './index.vue'

test('a new feedback needs a person, a text and a type, and stands first in the list', async () => {
  await signInAs(cast.serviceAdvisor)
  const form = await mountPage(Detail, { id: '' })
  const choose = async (text: string) => {
    await form
      .findAll('.row, .van-picker-column__item')
      .find(one => one.text().includes(text))!
      .trigger('click')
    await flushPromises()
  }
  const refusal = async () => {
    await form.tap('提交')
    return form.get('[role=status]').text()
  }
  await form.get('input').setValue('  ')
  expect(await refusal()).toBe('联系人不能为空')
  await form.get('input').setValue('林晓航')
  expect(await refusal()).toBe('内容不能为空')
  await form.get('textarea').setValue('待办打不开')
  expect(await refusal()).toBe('请选择工单类型')
  await choose('工单类型')
  await choose('数据不正确')
  await form.tap('确定')
  expect(await refusal()).toBe('提交反馈成功')

  const list = await mountPage(Feedback)
  expect(list.get('.card').text()).toMatch(/待处理.*待办打不开/s)
})

test('a feedback without pictures shows', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await getFeedBackList({ status: '', pageNum: 1, pageSize: 1 })
  leaveNull('attachment')
  const page = await mountPage(Detail, { id: String(list![0].id) })
  await page.shows(list![0].content)
})

test('an answer to what the service centre has closed meanwhile is left without a question', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await getFeedBackList({ status: feedbackStates.open, pageNum: 1, pageSize: 1 })
  const page = await mountPage(Detail, { id: String(list![0].id) })
  await page.tap('继续反馈')
  await page.findAll('textarea').at(-1)!.setValue('还是打不开')
  workOrders.update(list![0].id, { status: issueStates.closed })
  await page.tap('提交')
  await page.shows('该工单已关闭')
  await expect.poll(() => topPopup()).toBeUndefined()
  expect(pressBack()).toBe(false)
})

test('a feedback that its reporter has rated on another phone is left without a question', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await getFeedBackList({ status: feedbackStates.open, pageNum: 1, pageSize: 1 })
  const { id } = workOrders.update(list![0].id, { status: issueStates.closed })
  const page = await mountPage(Evaluate, { id: String(id) })
  await page.get('textarea').setValue('很快就解决了')
  const attachment = { imageUrlList: [], videoUrlList: [] }
  const value = { timeliness: 5, technique: 5, attitude: 5 }
  await person(cast.serviceAdvisor)(feedbackEvaluate, { issueId: id, content: '', value, attachment })
  await page.tap('提交')
  await page.shows('该工单已评价')
  await page.shows(t('record.ended'))
  expect(pressBack()).toBe(false)
})
