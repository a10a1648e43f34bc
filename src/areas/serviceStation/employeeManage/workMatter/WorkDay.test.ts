import dayjs from 'dayjs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { initCalendar, submitSignClock } from '@/api/serviceStation/employeeManage'
import MonthCalendar from '@/kit/form/MonthCalendar.vue'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { matters } from '@server/serviceStation/employeeManage/records'
import { signInAs } from '@server/testing'
import Matter from './addWorkMatter.vue'
import WorkDay from './WorkDay.vue'

const today = dayjs().format('YYYY-MM-DD')
const yesterday = dayjs().subtract(1, 'day').format('YYYY-MM-DD')

test('a day keeps its summary through a look at another one, to which a new matter then goes', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(WorkDay)
  const summary = () => vi.waitUntil(() => page.find<HTMLTextAreaElement>('textarea').element)
  const turnTo = (day: string) => page.findComponent(MonthCalendar).vm.$emit('update:modelValue', day)
  await summary()
  await page.get('textarea').setValue('库存已盘')
  turnTo(yesterday)
  const { id } = await initCalendar({ createDate: yesterday })
  await vi.waitFor(() => expect(page.text()).toContain('添加事项'))
  await page.tap('添加事项')
  await vi.waitFor(() =>
    expect(testRouter.currentRoute.value.query).toEqual({ calendarId: String(id), date: yesterday }),
  )
  turnTo(today)
  await vi.waitFor(async () => expect((await summary()).value).toBe('库存已盘'))
})

test('who ends at midnight can still clock out, as long as the day takes clocks', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-16T23:58'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await signInAs(cast.serviceAdvisor)
  const { id } = await initCalendar({})
  const spot = {
    area: '330106',
    longitude: 120,
    latitude: 30,
    address: '',
    additionalAddress: '',
    picList: ['a'],
  }
  await submitSignClock({ ...spot, signUpType: 'CALENDAR', busiId: id!, signUpConfigId: 1 })
  const page = await mountPage(WorkDay)
  const offers = (button: string) => expect.poll(() => page.text()).toContain(button)
  await offers('下班打卡')

  vi.setSystemTime(new Date('2026-12-17T00:01'))
  await switchApps() // to the camera
  await offers('下班打卡')
  vi.setSystemTime(new Date('2026-12-17T05:00'))
  await switchApps()
  await offers('上班打卡')
})

test('a voice is for the saved customer, whatever the form says by now', async () => {
  const { id: memberId } = await signInAs(cast.serviceAdvisor)
  const { id, extCode1, extCode2, customerId } = matters.find(
    one => one.memberId === memberId && !one.workId,
  )!
  const page = await mountPage(Matter, { id: String(id) })
  const contact = await vi.waitUntil(() => page.findAll('input').find(one => one.element.value === extCode2))
  await contact.setValue('别人')
  const voice = await vi.waitUntil(() => page.findAll('.row').find(one => one.text().includes('客户声音')))
  await voice.trigger('click')
  const handed = { id: String(id), visitName: extCode2, customerName: extCode1, customerId }
  await vi.waitFor(() => expect(testRouter.currentRoute.value.query).toEqual(handed))
})
