import { expect, test, vi } from 'vitest'
import { checkTravelOrder, getTravelOrderByVisitNo, travelSingleVistors } from '@/api/svcdesk/travel'
import * as scanner from '@/device/scanner'
import { shownModals, shownToast } from '@/runtime/feedback'
import { cast } from '@server/core/cast'
import { inDays, now, setClock, today } from '@server/core/clock'
import { allAnswered, intercept, loseAnswer, signInAs } from '@server/testing'
import { endApp, mountPage } from '@/testing/page'
import ScanAppointmentDetail from './scanAppointmentDetail.vue'

test('a gate without its server doesn’t say that there is no ticket', async () => {
  await signInAs(cast.headquarters)
  intercept(() => new Response('', { status: 503 }))
  const page = await mountPage(ScanAppointmentDetail, { id: '1', currentVisitCode: 'a' })
  await expect.poll(() => page.get('.van-empty__description').text()).toBe('检票查询失败')
})

test('a ticket whose admission got no answer is admitted when it is scanned again', async () => {
  await signInAs(cast.headquarters)
  const { list } = await travelSingleVistors({ currentTime: today() })
  const { visitNo } = list.find(one => one.noCheckNum)!
  const { id, visitorList } = await getTravelOrderByVisitNo({ visitNo })
  const ticket = { id: String(id), currentVisitCode: visitorList![0].visitCode }
  loseAnswer(/check$/)
  const page = await mountPage(ScanAppointmentDetail, ticket)
  await page.shows('检票失败')
  vi.spyOn(scanner, 'scanCode').mockResolvedValueOnce(JSON.stringify({ channel: 'travel', info: ticket }))
  await page.tap('下一个')
  await page.shows('验票成功')
})

test('a ticket whose admission got no answer is admitted, too, when the next visitor was let in meanwhile', async () => {
  await signInAs(cast.headquarters)
  const { list } = await travelSingleVistors({ currentTime: today() })
  const { visitNo } = list.find(one => one.noCheckNum > 1)!
  const { id, visitorList } = await getTravelOrderByVisitNo({ visitNo })
  const [first, next] = visitorList!
    .filter(one => one.status === 10)
    .map(one => ({ id: String(id), currentVisitCode: one.visitCode }))
  loseAnswer(/check$/)
  const page = await mountPage(ScanAppointmentDetail, first)
  await page.shows('检票失败')
  for (const info of [next, first]) {
    vi.spyOn(scanner, 'scanCode').mockResolvedValueOnce(JSON.stringify({ channel: 'travel', info }))
    await page.tap('下一个')
    await page.shows('验票成功')
    await allAnswered()
  }
  expect(shownModals).toHaveLength(0)
})

test('so is a visitor who is found by the number of the booking', async () => {
  await signInAs(cast.headquarters)
  const { list } = await travelSingleVistors({ currentTime: today() })
  const { visitNo } = list.find(one => one.noCheckNum > 1)!
  const page = await mountPage(ScanAppointmentDetail, { manual: 'true' })
  await page.get('input').setValue(visitNo)
  await page.tap('查询')
  await allAnswered()
  const [first, next] = page.findAll('article button:not([disabled])')
  loseAnswer(/check$/)
  for (const [button, told] of [
    [first, '检票失败'],
    [next, '验票成功'],
    [first, '验票成功'],
  ] as const) {
    await button.trigger('click')
    await allAnswered()
    expect(shownToast.value?.message).toBe(told)
  }
})

test.each(['got no answer', 'was answered'])(
  'a ticket whose admission %s doesn’t pass for used by somebody else after a restart, but does when it comes again',
  async how => {
    await signInAs(cast.headquarters)
    const { list } = await travelSingleVistors({ currentTime: today() })
    const { visitNo } = list.find(one => one.noCheckNum)!
    const { id, visitorList } = await getTravelOrderByVisitNo({ visitNo })
    const ticket = {
      id: String(id),
      currentVisitCode: visitorList!.find(one => one.status === 10)!.visitCode,
    }
    if (how === 'got no answer') loseAnswer(/check$/)
    const open = () => mountPage(ScanAppointmentDetail, ticket)
    const page = await open()
    await page.shows(how === 'got no answer' ? '检票失败' : '验票成功')
    await endApp()
    const restarted = await open()
    await restarted.shows('已使用')
    await restarted.shows('验票成功')
    expect(shownModals).toHaveLength(0)
    vi.spyOn(scanner, 'scanCode').mockResolvedValueOnce(JSON.stringify({ channel: 'travel', info: ticket }))
    await restarted.tap('下一个')
    await expect.poll(() => shownModals[0]?.content).toBe('该票已被检过')
  },
)

test('a ticket that another gate has admitted, while this one had no line, is not admitted again after a restart', async () => {
  await signInAs(cast.headquarters)
  const { list } = await travelSingleVistors({ currentTime: today() })
  const { visitNo } = list.find(one => one.noCheckNum)!
  const { id, visitorList } = await getTravelOrderByVisitNo({ visitNo })
  const holder = visitorList!.find(one => one.status === 10)!
  const ticket = { id: String(id), currentVisitCode: holder.visitCode }
  let isGone = true
  intercept(url => (isGone && url.endsWith('check') ? Promise.reject(new TypeError('no line')) : undefined))
  await (await mountPage(ScanAppointmentDetail, ticket)).shows('检票失败')
  await endApp()
  isGone = false
  await checkTravelOrder({ id: holder.id, visitCode: holder.visitCode })
  await (await mountPage(ScanAppointmentDetail, ticket)).shows('该票已被检过')
})

test('a visitor whom another gate has admitted meanwhile is shown so after the refusal', async () => {
  await signInAs(cast.headquarters)
  const { list } = await travelSingleVistors({ currentTime: today() })
  const { visitNo } = list.find(one => one.noCheckNum > 1)!
  const page = await mountPage(ScanAppointmentDetail, { manual: 'true' })
  await page.get('input').setValue(visitNo)
  await page.tap('查询')
  const { id, visitCode } = (await getTravelOrderByVisitNo({ visitNo })).visitorList!.at(-1)!
  await checkTravelOrder({ id, visitCode })
  await page.tap('检票')
  await page.shows('已检票')
})

test('a booking found by its number is completed with its last visitor', async () => {
  await signInAs(cast.headquarters)
  const { list } = await travelSingleVistors({ currentTime: today() })
  const { visitNo, noCheckNum } = list.find(one => one.noCheckNum > 1)!
  const page = await mountPage(ScanAppointmentDetail, { manual: 'true' })
  await page.get('input').setValue(visitNo)
  await page.tap('查询')
  await page.shows('待使用')
  for (let nth = 0; nth < noCheckNum; nth++) await page.tap('检票')
  await page.shows('已完成')
})

test("yesterday's ticket is out of date, and doesn't pass for one that was used", async () => {
  await signInAs(cast.headquarters)
  const { list } = await travelSingleVistors({ currentTime: inDays(1) })
  const { id, visitorList } = await getTravelOrderByVisitNo({ visitNo: list[0].visitNo })
  setClock(now() + 2 * 86_400_000)
  await mountPage(ScanAppointmentDetail, { id: String(id), currentVisitCode: visitorList![0].visitCode })
  await expect.poll(() => shownModals[0]?.content).toBe('该票已过期')
})
