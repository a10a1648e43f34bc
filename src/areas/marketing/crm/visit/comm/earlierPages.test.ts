import { beforeEach, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import * as device from '@/device/phone'
import { simulate } from '@/device/platform'
import { results } from '@/features/customerBook/results'
import LocateRow from '@/kit/places/LocateRow.vue'
import { shownModals } from '@/runtime/feedback'
import { endApp, mountPage, switchApps, testRouter } from '@/testing/page'
import { emptyRegion } from '@/utils/regions'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { salesVisits } from '@server/marketing/salesVisits'
import { breakDown, intercept, loseAnswer, signInAs } from '@server/testing'
import Flat from './details.vue'
import VersionOne from './newDetail.vue'

beforeEach(() => signInAs(cast.salesperson))

const { visits } = salesVisits
const demo = (status: number, version?: number) =>
  visits.find(
    one =>
      one.memberId === cast.salesperson.memberId &&
      one.version === version &&
      one.status === status &&
      one.visitType === 1,
  )!

test.each([
  ['its day is over', '已过期', () => setClock(Date.now() + 86_400_000)],
  [
    'a colleague has got it',
    '已转给他人',
    (id: number) => visits.update(id, { memberId: cast.secondSalesperson.memberId }),
  ],
])('what was typed about a flat visit until %s can still be read', async (_, said, happens) => {
  const { id } = visits.update(demo(2).id, { buyWill: 0 })
  const page = await mountPage(Flat, { id: String(id) })
  const summary = await vi.waitUntil(() => page.findAll('textarea').at(-1))
  await summary.setValue('写了很久的总结')
  happens(id)
  await page.tap('保存')
  await page.shows(said)
  await expect.poll(() => page.text()).not.toContain('保存')
  expect(page.text()).toContain('写了很久的总结')
})

test.each([
  ['a flat visit', Flat, undefined],
  ['a visit of version 1', VersionOne, 1],
])('who comes back to %s that a colleague has got reads why it offers nothing', async (_, view, version) => {
  const { id } = demo(0, version)
  const page = await mountPage(view, { id: String(id) })
  await page.shows('保存')
  visits.update(id, { memberId: cast.secondSalesperson.memberId })
  await switchApps()
  await page.shows('已转给他人或已删除，不能再修改')
  expect(page.text()).not.toContain('保存')
})

async function tapOn(view: Component, id: number, text: string) {
  const page = await mountPage(view, { id: String(id) })
  const button = await vi.waitUntil(() => page.findAll('button').find(one => one.text().includes(text)))
  await button.trigger('click')
}

const arrivesAt = (path: string) =>
  expect.poll(() => testRouter.currentRoute.value.path).toBe(`/marketing/crm/visit/${path}`)

test.each([
  [1, 'comm/newDetail', Flat],
  [3, 'detail/index', Flat],
  [2, 'detail/detail', VersionOne],
])('a visit of version %i is handed on to its own page, %s', async (version, path, view) => {
  await mountPage(view, { id: String(demo(0, version).id) })
  await arrivesAt(path)
})

test("a customer who was picked for a flat visit goes on to today's form", async () => {
  results.visitData.set({ id: 7, phone: '' })
  await mountPage(Flat, { isAdd: 'true' })
  await arrivesAt('detail/add')
  expect(results.selectdCeneCustomer.get()).toEqual({ id: 7, phone: '' })
})

test.each([
  ['a flat visit', Flat],
  ['a visit of version 1', VersionOne],
])('a save of %s after its departure adds no planned time', async (_, view) => {
  const { id, planAddress } = demo(1)
  visits.update(id, { planAddress: { ...planAddress, actTime: '' } })
  await tapOn(view, id, '保存')
  await expect.poll(() => document.body.textContent).toContain('编辑成功')
  expect(visits.get(id)!.planAddress!.actTime).toBe('')
})

test('an early visit that has begun marks no contact as needed, since it ends without one', async () => {
  const page = await mountPage(VersionOne, { id: String(demo(2, 1).id) })
  const row = await vi.waitUntil(() => page.row('联系人'))
  expect(row.find('.required').exists()).toBe(false)
})

test('a look at the planned day of a flat visit leaves its time as it is', async () => {
  const { id, planAddress } = demo(0)
  const page = await mountPage(Flat, { id: String(id) })
  const row = await vi.waitUntil(() => page.row('计划拜访日期'))
  await row.trigger('click')
  await page.tap('确定')
  await page.tap('保存')
  await page.shows('编辑成功')
  expect(visits.get(id)!.planAddress!.actTime).toBe(planAddress!.actTime)
})

test('whoever has called a hotline customer back reads so on his return', async () => {
  vi.spyOn(device, 'dial').mockImplementation(() => {})
  const { id } = visits.update(demo(1).id, { source: 2, opportunityNo: 'SJ1', responseTime: undefined })
  const page = await mountPage(Flat, { id: String(id) })
  await page.shows('未回访')
  await page.tap('呼叫')
  await expect.poll(() => device.dial).toHaveBeenCalled()
  await switchApps()
  await expect.poll(() => page.text()).not.toContain('未回访')
})

test('a call after the departure leaves its time alone', async () => {
  const { id, departAddress } = demo(1)
  await tapOn(Flat, id, '呼叫')
  await vi.waitUntil(() => visits.get(id)!.responseTime)
  expect(visits.get(id)!.departAddress).toEqual(departAddress)
})

test.each([
  ['is slow', () => new Promise<void>(() => {})],
  ['is down', () => Promise.reject(new TypeError('Failed to fetch'))],
])('a call from a flat visit goes out though the line %s', async (_, answer) => {
  const dial = vi.spyOn(device, 'dial').mockImplementation(() => {})
  const { id, intervieweePhone } = demo(1)
  const page = await mountPage(Flat, { id: String(id) })
  const call = await vi.waitUntil(() => page.findAll('button').find(one => one.text().includes('呼叫')))
  intercept((_, { method }) => (method === 'GET' ? undefined : answer()))
  await call.trigger('click')
  await expect.poll(() => dial).toHaveBeenCalledExactlyOnceWith(intervieweePhone)
})

test('a step of a flat visit is not offered again where only the reload has failed', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  const { id } = demo(1)
  const page = await mountPage(Flat, { id: String(id) })
  await expect.poll(() => page.findAllComponents(LocateRow).at(-1)!.text()).toContain('杭州市')
  breakDown(/getVisitDetails/)
  await page.tap('开始拜访')
  await vi.waitFor(() => shownModals[0].answer(true))
  await page.shows('拜访详情（进行中）')
  expect(visits.get(id)!.status).toBe(2)
})

test.each([
  ['departure', 0, '出发拜访', [true], /getVisitSetOut/, '拜访详情（出发中）', 'departAddress'],
  ['end', 2, '拜访结束', [true, false], /getVisitFinsh/, '结束拜访成功', 'endAddress'],
])(
  'the %s of a flat visit counts, with its place, when the user tries again after a lost answer',
  async (_, status, button, answers, operation, told, point) => {
    simulate({ position: { longitude: 120.15, latitude: 30.27 } })
    const { id } = visits.update(demo(status).id, { buyWill: 0 })
    const page = await mountPage(Flat, { id: String(id) })
    async function takeStep() {
      await page.tap(button)
      for (const answer of answers) await vi.waitFor(() => shownModals[0].answer(answer))
    }
    await expect.poll(() => page.findAllComponents(LocateRow).at(-1)!.text()).toContain('杭州市')
    loseAnswer(operation)
    await takeStep()
    await page.shows('网络超时')
    vi.setSystemTime(Date.now() + 5000)
    await takeStep()
    await page.shows(told)
    expect(visits.get(id)).toMatchObject({ status: status + 1, [point]: { cityName: '杭州市' } })
  },
)

test('where the phone finds itself is told to the server at once, a region chosen by hand is not', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  const { id } = demo(0)
  const page = await mountPage(Flat, { id: String(id) })
  expect(await vi.waitUntil(() => visits.get(id)!.realAddresses)).toMatchObject([
    { addressType: 'departProvince', fullAddress: expect.stringMatching(/^浙江省杭州市\S+$/) },
  ])

  const place = { ...emptyRegion, province: '32', provinceName: '江苏省', address: '', longitude: '' }
  page.findAllComponents(LocateRow).at(-1)!.vm.$emit('change', place, false)
  await page.tap('保存')
  await vi.waitUntil(() => visits.get(id)!.departAddress?.province === '32')
  expect(visits.get(id)!.realAddresses).toHaveLength(1)
})

test('a place that was saved before the step is found anew', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  const { id } = demo(0)
  visits.update(id, { departAddress: { province: '32', provinceName: '江苏省', address: '昨天的酒店' } })
  const page = await mountPage(VersionOne, { id: String(id) })
  await expect.poll(() => page.findAllComponents(LocateRow).at(-1)!.text()).toContain('杭州市')
})

test('a street that was typed for a flat visit is still there at the next opening', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  const { id } = demo(0)
  async function open() {
    const page = await mountPage(Flat, { id: String(id) })
    const street = () => page.row('出发详细位置').get('textarea')
    await expect.poll(() => street().element.value).not.toBe('')
    return { page, street }
  }
  const { page, street } = await open()
  await street().setValue('三号门内停车场')
  await page.tap('保存')
  await page.shows('编辑成功')
  const again = await open()
  await new Promise(later => setTimeout(later, 500))
  expect(again.street().element.value).toBe('三号门内停车场')
  expect(visits.get(id)!.realAddresses).toHaveLength(1)
})

test('a street that is being typed for a flat visit is there again after the phone has ended the app', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  const { id } = demo(0)
  async function streets() {
    const page = await mountPage(Flat, { id: String(id) })
    const fields = () =>
      ['详细地址', '出发详细位置'].map(
        label => page.row(label)?.find('textarea').element as HTMLTextAreaElement,
      )
    await expect.poll(() => fields()[1].value).not.toBe('')
    return { page, fields }
  }
  const { page, fields } = await streets()
  for (const [nth, street] of ['新厂区', '三号门内停车场'].entries()) {
    fields()[nth].value = street
    fields()[nth].dispatchEvent(new Event('input'))
  }
  await page.vm.$nextTick()
  await endApp()
  const again = await streets()
  await new Promise(later => setTimeout(later, 500))
  expect(again.fields().map(one => one.value)).toEqual(['新厂区', '三号门内停车场'])
})
