import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { getMyClueDetail } from '@/api/digitalMarketing/leads'
import { getLabelList, getVisitCycleList, levels } from '@/api/digitalMarketing/options'
import DatePicker from '@/areas/digitalMarketing/clue/uni-datePickerAddNotes.vue'
import { changeTagList } from '@/areas/digitalMarketing/components/chosenLabels'
import PlaceSheet from '@/areas/digitalMarketing/components/PlaceSheet.vue'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { stateOf } from '@server/digitalMarketing/lead'
import { leads } from '@server/digitalMarketing/records'
import { signInAs } from '@server/testing'
import FollowUp from './addFollowUp/index.vue'
import LeadPicker from './components/LeadPicker.vue'
import Notes from './components/addNotes.vue'
import Detail from './detail.vue'

async function ownLead() {
  const { id: ownerId } = await signInAs(cast.salesperson)
  return String(leads.all(one => one.ownerId === ownerId && stateOf(one) === 'followed')[0].id)
}

test('a note begins with the labels that its lead has', async () => {
  const id = await ownLead()
  const [label] = (await getLabelList()).categoryLabelList[0].labelList
  leads.update(Number(id), { labelIds: [label.id] })
  const note = await mountPage(Notes, { id })
  await note.shows(label.name)
})

test('a note that opens anew takes the labels that were chosen for it', async () => {
  const id = await ownLead()
  changeTagList.set({ clueId: id, labelIds: [], defineLabel: '*,*急用车', selectList: [] })
  const note = await mountPage(Notes, { id })
  await note.shows('急用车')
})

test('after a restart, a note still has the day of the next call and the place that the lead goes to, and warns its user', async () => {
  const id = await ownLead()
  const open = async () => {
    const page = await mountPage(Notes, { id })
    await vi.waitUntil(() => page.findComponent(DatePicker).props('pickerValue'))
    return page
  }
  const page = await open()
  const data = dayjs().add(40, 'day').format('YYYY-MM-DD')
  page.findComponent(DatePicker).vm.$emit('callbackPickerValue', { data })
  const place = { registrationCity: '2', registrationCityName: '临港' }
  page.findComponent(PlaceSheet).vm.$emit('choose', place, { id: '999', name: '临港店' })
  await endApp()
  const after = await open()
  expect(after.findComponent(DatePicker).props('pickerValue')).toBe(data)
  await after.tap('提交')
  expect(after.text()).toContain('转出到临港店')
})

test.each<[string, Component]>([
  ['follow-up', FollowUp],
  ['note', Notes],
])('a %s that is finished some days later has the next call counted from then', async (_, view) => {
  vi.setSystemTime('2026-12-27T10:00:00+08:00')
  const id = await ownLead()
  const open = async () => {
    const page = await mountPage(view, { id })
    const box = await vi.waitUntil(() => page.findAll('textarea').at(-1))
    return { box: box!, nextCall: () => page.findComponent(DatePicker).props('pickerValue') }
  }
  const { intentionLevel } = await getMyClueDetail({ id })
  const { returnVisitCycle } = (await getVisitCycleList()).find(one => one.id === intentionLevel)!
  const inCycle = () => dayjs().add(returnVisitCycle, 'day').format('YYYY-MM-DD')
  const before = await open()
  await expect.poll(before.nextCall).toBe(inCycle())
  await before.box.setValue('客户下周到店')
  await endApp()
  vi.setSystemTime('2026-12-30T10:00:00+08:00')
  const after = await open()
  expect(after.box.element.value).toBe('客户下周到店')
  await expect.poll(after.nextCall).toBe(inCycle())
})

test.each<[string, Component, before: string[], save: string]>([
  ['a note', Notes, [], '提交'],
  ["a lead's page", Detail, ['编辑'], '保存'],
])('%s that gives a buyer up shows that its reason is missing', async (_, view, before, save) => {
  const page = await mountPage(view, { id: await ownLead(), ismanager: 'false' })
  for (const button of before) await page.tap(button)
  const picker = page.getComponent(LeadPicker)
  Object.assign(picker.props('lead'), { intentionLevel: levels.none, followRemark: '已购其他品牌' })
  picker.vm.$emit('chosen', 'select_level')
  await page.tap(save)
  await expect.poll(() => page.find('[data-wrong] .label').exists()).toBe(true)
  expect(page.get('[data-wrong] .label').text()).toBe('暂败原因')
})

test("the reason for giving a buyer up goes with that level, also on a lead's page", async () => {
  const page = await mountPage(Detail, { id: await ownLead(), ismanager: 'false' })
  await page.tap('编辑')
  const picker = page.getComponent(LeadPicker)
  const lead = picker.props('lead')
  Object.assign(lead, { intentionLevel: levels.none, failReason: 'FAIL_5', failReasonName: '选择其它品牌' })
  picker.vm.open('select_level')
  await (await vi.waitUntil(() => page.choice('较高'))).trigger('click')
  expect(lead).toMatchObject({ intentionLevelName: '较高', failReason: '', failReasonName: '' })
})

test('a look at the intention levels leaves the next call where the user has put it', async () => {
  const page = await mountPage(Notes, { id: await ownLead() })
  const picker = page.getComponent(LeadPicker)
  const lead = picker.props('lead')
  const nextFollowTime = dayjs().add(20, 'day').format('YYYY-MM-DD')
  Object.assign(lead, { nextFollowTime })
  picker.vm.open('select_level')
  await vi.waitUntil(() => page.find('[role=option][aria-selected=true]').exists())
  await page.get('[role=option][aria-selected=true]').trigger('click')
  expect(lead.nextFollowTime).toBe(nextFollowTime)
  picker.vm.open('select_level')
  await page.get('[role=option][aria-selected=false]').trigger('click')
  expect(lead.nextFollowTime).not.toBe(nextFollowTime)
})
