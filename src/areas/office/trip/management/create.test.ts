import { flushPromises } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import { initTripCalendar, saveTripWorkMatters, tripSignClock } from '@/api/office/trip'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import MonthCalendar from '@/kit/form/MonthCalendar.vue'
import { mountPage, testRouter } from '@/testing/page'
import Create from './create.vue'
import TripManage from './TripManage.vue'

async function newSurvey() {
  await signInAs(cast.salesperson)
  const { id: calendarId } = await initTripCalendar({})
  return saveTripWorkMatters({
    calendarId,
    planStartTime: '2026-12-16 09:00',
    planEndTime: '2026-12-16 11:00',
    matterTypeId: 2,
    matterSubTypeIdList: [21],
    extCode1: '岚川车桥有限公司',
    contactName: '张建军',
    contactPhone: '13857160021',
    workBrief: '',
    workSummary: '',
    workSummaryRemark: '',
  })
}

test('a matter has the clocks of its stored type, whatever type it was opened with', async () => {
  const id = await newSurvey()
  const page = await mountPage(Create, { id: String(id), matterTypeId: '1' })
  await flushPromises()
  expect(page.findAll('b.grow').map(step => step.text())).toEqual(
    expect.arrayContaining(['到达', '现场', '离开']),
  )
})

test('a matter that goes on past midnight can still be opened and clocked', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-16T23:50'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const busiId = await newSurvey()
  const spot = { area: '330106', longitude: 120, latitude: 30, address: '', additionalAddress: '' }
  const clock = (signUpConfigId: number) =>
    tripSignClock({ ...spot, signUpType: 'MATTER', busiId, signUpConfigId, picList: ['a'] })
  await clock(3)

  vi.setSystemTime(new Date('2026-12-17T04:59'))
  const page = await mountPage(TripManage)
  page.findComponent(MonthCalendar).vm.$emit('update:modelValue', '2026-12-16')
  const card = await vi.waitUntil(() => page.findAll('article').find(one => one.text().includes('进行中')))
  await card.trigger('click')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/office/trip/management/create')
  await clock(4)

  vi.setSystemTime(new Date('2026-12-17T05:00'))
  await card.trigger('click')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/office/trip/management/detail')
  await expect(clock(5)).rejects.toThrow('只能为今天打卡')
})
