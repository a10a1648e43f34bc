import { expect, test, vi } from 'vitest'
import { visitStatuses, visitTypes } from '@/api/visits'
import { simulate } from '@/device/platform'
import { visitLocationInstance } from '@/services/positionReports'
import { mountPage } from '@/testing/page'
import { intercept, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantVisits } from '@server/tenantMarketing/visits'
import VisitPage from './index.vue'

const { visits } = tenantVisits

/** Opens a visit that hasn't departed. The server lacks what only selling has. */
async function openPlanned(answer: Parameters<typeof intercept>[0] = () => {}) {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(tenantCast.officer)
  intercept((url, call) =>
    /checkVisitNotice|newVisitcancel/.test(url) ? new Response('', { status: 404 }) : answer(url, call),
  )
  const { id } = visits.find(
    one => one.version === 3 && one.visitType === visitTypes.offline && one.status === visitStatuses.planned,
  )!
  const page = await mountPage(VisitPage, { id: String(id) })
  const statusOf = () => visits.get(id)!.status
  return { page, id, statusOf }
}

test('a visit departs once the last trip home has ended', async () => {
  const { page, statusOf } = await openPlanned()
  const last = visits.find(one => one.status === visitStatuses.completed)!
  visits.update(last.id, { isReturning: true })
  async function depart() {
    await page.tap('出发拜访')
    await page.tap('确定')
    await page.tap('自驾')
  }
  await depart()
  await page.shows('请先结束上一段拜访的回程')
  expect(statusOf()).toBe(visitStatuses.planned)
  visits.update(last.id, { isReturning: false })
  await depart()
  await page.shows('拜访详情（出发中）')
})

test('a call that the server begins like a visit departs and starts, without goals or places', async () => {
  const { id, statusOf } = await openPlanned()
  visits.update(id, { visitType: visitTypes.phone, goalList: [] })
  const track = vi.spyOn(visitLocationInstance, 'startService')
  const page = await mountPage(VisitPage, { id: String(id) })
  for (const button of ['出发拜访', '确定', '非自驾', '开始拜访', '确定']) await page.tap(button)
  await expect.poll(statusOf).toBe(visitStatuses.started)
  expect(track).not.toHaveBeenCalled()
})

test('a call ends without an answer about goals, also where the server keeps the empty one', async () => {
  const { id } = visits.find(
    one => one.visitType === visitTypes.phone && one.status === visitStatuses.started,
  )!
  await signInAs(tenantCast.officer)
  visits.update(id, {
    goalList: [{ goal: '' }],
    visitedRemark: '客户下周来看厂房',
    nextVisit: 0,
    hasExpense: 0,
    buyWill: 0,
    hasBlock: 0,
  })
  intercept(url => (url.includes('newVisitUpdate') ? Response.json({ code: 200 }) : undefined))
  const page = await mountPage(VisitPage, { id: String(id) })
  for (const button of ['拜访结束', '确定']) await page.tap(button)
  await expect.poll(() => visits.get(id)!.status).toBe(visitStatuses.completed)
})

test('a visit is cancelled unless the server refuses', async () => {
  let refuses = true
  const { page, statusOf } = await openPlanned(url =>
    refuses && url.includes('getVisitCancel')
      ? Response.json({ code: 500, message: '当前状态不能取消拜访' })
      : undefined,
  )
  async function cancel() {
    await page.tap('取消拜访')
    await page.tap('确定')
  }
  await cancel()
  await page.shows('当前状态不能取消拜访')
  refuses = false
  await cancel()
  await page.shows('拜访取消成功')
  expect(statusOf()).toBe(visitStatuses.cancelled)
})
