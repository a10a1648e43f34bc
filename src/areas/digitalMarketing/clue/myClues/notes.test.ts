import dayjs from 'dayjs'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Component } from 'vue'
import { getMyClueDetail } from '@/api/digitalMarketing/leads'
import { getLabelList, getVisitCycleList, levels } from '@/api/digitalMarketing/options'
import DatePicker from '@/areas/digitalMarketing/clue/uni-datePickerAddNotes.vue'
import Revisit from '@/areas/digitalMarketing/clue/visit/addVisit.vue'
import { chosenLabels } from '@/areas/digitalMarketing/components/chosenLabels'
import PlaceSheet from '@/areas/digitalMarketing/components/PlaceSheet.vue'
import QuantityStepper from '@/kit/form/QuantityStepper.vue'
import { doubleTap } from '@/runtime/taps'
import { endApp, installTestRouter, mountPage, startAnew } from '@/testing/page'
import { cast } from '@server/core/cast'
import { stateOf } from '@server/digitalMarketing/lead'
import { leads } from '@server/digitalMarketing/records'
import { allAnswered, intercept, loseAnswer, signInAs } from '@server/testing'
import FollowUp from './addFollowUp/index.vue'
import LeadPicker from './components/LeadPicker.vue'
import Notes from './components/addNotes.vue'
import Detail from './detail.vue'

async function ownLead() {
  const { id: ownerId } = await signInAs(cast.salesperson)
  return String(leads.all(one => one.ownerId === ownerId && stateOf(one) === 'followed')[0].id)
}

test.each<[string, Component, answers: string[]]>([
  ['a follow-up', FollowUp, []],
  ['a note', Notes, []],
  ['a revisit', Revisit, ['已接通', '满意']],
])(
  'what was typed into %s during a call is there again after the phone has ended the app',
  async (_, view, answers) => {
    const id = await ownLead()
    const open = () => mountPage(view, { id, visitType: '1' })
    const textIn = (page: Awaited<ReturnType<typeof open>>) =>
      vi.waitUntil(() => page.findAll<HTMLTextAreaElement>('textarea').at(-1))
    const page = await open()
    for (const answer of answers) await page.tap(answer)
    await (await textIn(page))!.setValue('客户下周到店')
    await endApp()
    expect((await textIn(await open()))!.element.value).toBe('客户下周到店')
  },
)

test('so is what closes a hotline order', async () => {
  const id = await ownLead()
  async function openSheet() {
    const page = await mountPage(Detail, { id, ismanager: 'false', isfour: 'true' })
    await page.tap('关闭工单')
    return page.get('textarea')
  }
  await (await openSheet()).setValue('已联系')
  await endApp()
  expect((await openSheet()).element.value).toBe('已联系')
})

test('a note begins with the labels that its lead has', async () => {
  const id = await ownLead()
  const [label] = (await getLabelList()).categoryLabelList[0].labelList
  leads.update(Number(id), { labelIds: [label.id] })
  const note = await mountPage(Notes, { id })
  await note.shows(label.name)
})

test('a note that opens anew takes the labels that were chosen for it', async () => {
  const id = await ownLead()
  chosenLabels(id).set({ clueId: id, labelIds: [], defineLabel: '*,*急用车', selectList: [] })
  const note = await mountPage(Notes, { id })
  await note.shows('急用车')
})

const fates: [string, stored: string[]][] = [
  ['counts once, also when it is corrected half an hour later', ['客户周三到店']],
  ['stays when the app is started anew, and the next one written over it', ['客户下周到店', '客户周三到店']],
]
const entries: [string, Component, RegExp][] = [
  ['follow-up', FollowUp, /follow-eight/],
  ['note', Notes, /new-follow-record/],
]
test.each(entries.flatMap(([name, ...entry]) => fates.map(fate => [name, ...fate, ...entry] as const)))(
  'a %s whose answer got lost before the phone ended the app %s',
  async (_, _fate, texts, view, address) => {
    doubleTap.limit = 0
    vi.setSystemTime('2026-12-27T10:00:00+08:00')
    installTestRouter()
    onTestFinished(() => void (doubleTap.limit = 300))
    const id = await ownLead()
    const { notes } = leads.get(Number(id))!
    async function send(text: string, isLost = false) {
      const page = await mountPage(view, { id })
      const box = await vi.waitUntil(() => page.findAll('textarea').at(-1))
      await box!.setValue(text)
      if (isLost) loseAnswer(address)
      await page.tap('提交')
    }
    const stored = () =>
      leads
        .get(Number(id))!
        .notes.slice(notes.length)
        .map(({ text }) => text)
    await send('客户下周到店', true)
    await expect.poll(() => document.body.textContent).toMatch(/操作失败|网络超时/)
    await (texts.length > 1 ? startAnew() : endApp())
    vi.setSystemTime('2026-12-27T10:30:00+08:00')
    await send('客户周三到店')
    await expect.poll(stored).toEqual(texts)
  },
)

test('so are the day of the next call and a place that passes the lead on, and the user is still warned', async () => {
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

test('one that had found no line by then proposes no day that is over', async () => {
  vi.setSystemTime('2026-12-27T10:00:00+08:00')
  const id = await ownLead()
  const { intention } = leads.get(Number(id))!
  leads.update(Number(id), { nextCall: '2027-01-20', intention: { ...intention, intentionLevel: 'LEVEL_5' } })
  const open = async () => {
    const page = await mountPage(Notes, { id })
    await allAnswered()
    return page
  }
  const page = await open()
  await page.get('textarea').setValue('客户下周到店')
  intercept(() => Promise.reject(new TypeError('Failed to fetch')))
  await page.tap('提交')
  await page.shows('网络超时')
  intercept(() => undefined)
  await endApp()
  vi.setSystemTime('2026-12-31T10:00:00+08:00')
  await (await open()).tap('提交')
  await expect.poll(() => leads.get(Number(id))!.nextCall).toBe('2027-01-02')
})

test('so is an intention that is being edited', async () => {
  const id = await ownLead()
  async function edit() {
    const page = await mountPage(Detail, { id, ismanager: 'false' })
    await page.tap('编辑')
    return page.findComponent(QuantityStepper)
  }
  ;(await edit()).vm.$emit('update:modelValue', 17)
  await endApp()
  expect((await edit()).props('modelValue')).toBe(17)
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

test.each(
  entries.flatMap(([name, ...entry]) => [false, true].map(isLost => [name, isLost, ...entry] as const)),
)(
  'a %s keeps what its user has stored about the lead since he opened it, also after a lost answer and a restart: %s',
  async (_, isLost, view, address) => {
    const id = Number(await ownLead())
    async function open() {
      const page = await mountPage(view, { id: String(id) })
      return { page, box: (await vi.waitUntil(() => page.findAll('textarea').at(-1)))! }
    }
    let { page, box } = await open()
    await box.setValue('客户下周到店')
    if (isLost) {
      loseAnswer(address)
      await page.tap('提交')
      await page.shows(/操作失败|网络超时/)
      await endApp()
    }
    leads.update(id, { intention: { ...leads.get(id)!.intention, intentionCarNum: 17 } })
    if (isLost) ({ page, box } = await open())
    await box.setValue('客户周三到店')
    await page.tap('提交')
    await expect.poll(() => leads.get(id)!.notes.at(-1)?.text).toBe('客户周三到店')
    expect(leads.get(id)!.intention.intentionCarNum).toBe(17)
  },
)
