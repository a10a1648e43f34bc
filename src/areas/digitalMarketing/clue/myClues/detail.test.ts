import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import {
  getClueStatus,
  getLabelDetail,
  getMyClueDetail,
  getMyClueFollowList,
  postAssignClue,
  saveFollowEight,
  stages,
  transferClue,
} from '@/api/digitalMarketing/leads'
import { hotlineChannel } from '@/api/digitalMarketing/options'
import { hotlineStatuses } from '@/api/digitalMarketing/hotline'
import QuantityStepper from '@/kit/form/QuantityStepper.vue'
import { shownToast } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { stateOf } from '@server/digitalMarketing/lead'
import { leads } from '@server/digitalMarketing/records'
import { breakDown, http, intercept, person, signInAs } from '@server/testing'
import Detail from './detail.vue'

/** A lead of the hotline whose order is still open. */
async function openHotlineLead() {
  const { id: ownerId } = await signInAs(cast.salesperson)
  const own = leads.all(one => one.ownerId === ownerId && one.channel === hotlineChannel)
  const details = await Promise.all(own.map(one => getMyClueDetail({ id: String(one.id) })))
  const { id } = details.find(
    one => one.followStatus < stages.won && one.crm400Status !== hotlineStatuses.closed && !one.overdueFlag,
  )!
  const page = await mountPage(Detail, { id: String(id), ismanager: 'false', isfour: 'true' })
  await page.shows('关闭工单')
  return { id, page }
}

/** A salesperson's own lead, which he follows. */
async function openLead() {
  const { id: ownerId } = await signInAs(cast.salesperson)
  const lead = leads.all(one => one.ownerId === ownerId && stateOf(one) === 'followed')[0]
  const page = await mountPage(Detail, { id: String(lead.id), ismanager: 'false' })
  return { ...lead, page }
}

test('a lead whose hotline order is closed can be worked on, also if it fails to load again', async () => {
  const { page } = await openHotlineLead()
  await page.tap('关闭工单')
  await page.get('textarea').setValue('已联系')
  breakDown(new RegExp(getMyClueDetail.path))
  await page.tap('确认')
  await expect.poll(() => shownToast.value?.message).toBe('操作成功')
  await expect.poll(() => page.find('.page').classes()).not.toContain('sending')
})

test('what is being edited outlives the closing of the hotline order', async () => {
  const { id, page } = await openHotlineLead()
  await page.tap('编辑')
  const quantity = () => page.findComponent(QuantityStepper)
  quantity().vm.$emit('update:modelValue', 17)
  await page.tap('关闭工单')
  await page.get('textarea').setValue('已联系')
  await page.tap('确认')
  await expect.poll(async () => (await getMyClueDetail({ id })).crm400Status).toBe(hotlineStatuses.closed)
  await expect.poll(() => page.texts('button')).not.toContain('关闭工单')
  expect(quantity().props('modelValue')).toBe(17)
})

test('a lead that a manager has given to somebody else meanwhile offers nothing more', async () => {
  const { id, page } = await openLead()
  await page.tap('编辑')
  await page.get('.stepper input').setValue('17')
  await page.get('.stepper input').trigger('change')
  const { memberId: salesmanId } = cast.provinceManager
  await person(cast.provinceManager)(postAssignClue, { salesmanId, ids: [String(id)] })
  await page.tap('保存')
  await page.shows('线索不存在，或已转给他人')
  expect(pressBack(), 'asks about nothing that can still be saved').toBe(false)
})

test('steps of a lead that failed to load are not shown as undone, and come with another try', async () => {
  const { page } = await openHotlineLead()
  let isDown = true
  intercept(url => (isDown && url.includes(getClueStatus.path) ? Promise.reject(new Error()) : undefined))
  await page.tap('线索阶段')
  await page.shows('重试')
  expect(page.text()).not.toContain('工作内容')
  isDown = false
  await page.tap('重试')
  await page.shows('工作内容')
})

test('a lead that was overdue can be worked on as soon as its owner has it back, and not once it is overdue again', async () => {
  const { id: ownerId } = await signInAs(cast.salesperson)
  const { id } = leads.all(one => one.ownerId === ownerId && stateOf(one) === 'followed')[0]
  let overdueFlag = 1
  intercept(async (url, call) => {
    if (!url.includes(getMyClueDetail.path)) return
    const answer = await (await http(url, call)).json()
    return Response.json({ ...answer, data: { ...answer.data, overdueFlag } })
  })
  const page = await mountPage(Detail, { id: String(id), ismanager: 'false' })
  await page.shows(/已逾期.*需由店长重新分配/s)
  expect(page.text()).not.toContain('新增跟进')
  overdueFlag = 0
  await lookElsewhere()
  await page.shows('新增跟进')
  overdueFlag = 1
  await switchApps()
  await page.shows('已逾期')
})

test('whoever is back from a form finds the lead as he has left it, while it loads again', async () => {
  const { page } = await openLead()
  await page.shows(/客户标签.*跟进记录: /)
  const before = page.text()
  const held = [getLabelDetail.path, getMyClueFollowList.path]
  let asked = 0
  intercept(url => (held.some(path => url.includes(path)) ? new Promise(() => asked++) : undefined))
  await lookElsewhere()
  await expect.poll(() => asked).toBe(2)
  expect(page.text()).toBe(before)
})

test('a lead that was saved says so, though its tags fail to load again', async () => {
  const { page } = await openLead()
  await page.tap('编辑')
  page.findComponent(QuantityStepper).vm.$emit('update:modelValue', 17)
  const asked = vi.fn(() => Response.json({}, { status: 500 }))
  intercept(url => (url.includes(getLabelDetail.path) ? asked() : undefined))
  await page.tap('保存')
  await expect.poll(() => asked).toHaveBeenCalled()
  await expect.poll(() => page.find('.page').classes()).not.toContain('sending')
  expect(shownToast.value?.message).toBe('操作成功')
})

test('whoever takes a change back after its refusal no longer edits', async () => {
  const { intention, page } = await openLead()
  await page.tap('编辑')
  intercept(url => (url.includes(saveFollowEight.path) ? Response.json({}, { status: 400 }) : undefined))
  for (const quantity of [17, intention.intentionCarNum]) {
    page.getComponent(QuantityStepper).vm.$emit('update:modelValue', quantity)
    await page.tap('保存')
    await flushPromises()
  }
  await page.shows('编辑')
})

test('a lead is only transferred once its new place is chosen', async () => {
  const { page } = await openLead()
  await page.tap('线索转移')
  intercept(url => expect(url).not.toContain(transferClue.path))
  await page.tap('确认')
  expect(shownToast.value?.message).toBe('请选择省市区')
})

test('a lead can be handed over once what is being edited is saved', async () => {
  const { page } = await openLead()
  const offered = () => page.texts('button')
  await page.tap('编辑')
  page.findComponent(QuantityStepper).vm.$emit('update:modelValue', 17)
  expect(offered()).not.toContain('转交')
  await page.tap('保存')
  await expect.poll(offered).toContain('转交')
})

test('a lead is not handed to a colleague whom the search for another one hides', async () => {
  const { page } = await openLead()
  await page.tap('转交')
  const people = () => page.findAll('[role=option]')
  const confirm = () => page.findAll('button').find(one => one.text() === '确认')!
  const last = await vi.waitUntil(() => people().length > 1 && people().at(-1))
  await last.trigger('click')
  expect(confirm().attributes('disabled')).toBeUndefined()
  const [first] = people()[0].text().split(' ')
  await page.get('input[type=search]').setValue(first)
  await vi.waitUntil(() => people().length === 1)
  expect(confirm().attributes('disabled')).toBeDefined()
})
