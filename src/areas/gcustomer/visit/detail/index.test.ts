import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { internationalBook } from '@/api/gcustomer/crm'
import { internationalVisitApi as api } from '@/api/gcustomer/visits'
import { simulate } from '@/device/platform'
import { results } from '@/features/customerBook/results'
import PlaceRows from '@/features/visits/rows/PlaceRows.vue'
import DateRow from '@/kit/form/DateRow.vue'
import LocateButton from '@/kit/places/LocateButton.vue'
import OptionSheet from '@/kit/sheets/OptionSheet.vue'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { internationalVisits } from '@server/gcustomer/visits'
import { breakDown, http, intercept, signInAs } from '@server/testing'
import AddVisit from './add.vue'
import VisitPage from './index.vue'

test('a hotline visit abroad is answered by a call from its page', async () => {
  await signInAs(internationalCast.representative)
  const { data } = await api.visitList({ status: 6, pageNum: 1, pageSize: 50 })
  const { id } = data.list.find(one => Number(one.source) === 2)!
  const page = await mountPage(VisitPage, { id: String(id) })
  await page.shows(/电话\+7 \d+.*未回访/s)
  await page.tap('呼叫')
  await expect.poll(async () => (await api.newVisitDetail({ id })).responseTime).toBeTruthy()
})

test('the customer whom a bad line has kept away comes at another try', async () => {
  await signInAs(internationalCast.representative)
  const { list } = await internationalBook.getCustomerList({ pageNum: 1, pageSize: 1, filterOwner: '1' })
  const recover = breakDown(/companyDetail/)
  results.selectdCeneCustomer.set(list[0])
  const page = await mountPage(AddVisit, { visitType: '1' })
  await page.shows('部分内容未能加载')
  await page.tap('保存')
  await page.shows('加载失败') // without the customer, nothing is planned
  recover()
  await page.tap('重试')
  await page.shows(list[0].name)

  await endApp()
  const again = await mountPage(AddVisit, { visitType: '1' })
  await again.shows(list[0].name)
})

test('the customer who was still awaited when the phone ended the app is there after its start', async () => {
  await signInAs(internationalCast.representative)
  const { list } = await internationalBook.getCustomerList({ pageNum: 1, pageSize: 1, filterOwner: '1' })
  let isSlow = true
  intercept(url => (isSlow && url.includes('companyDetail') ? new Promise<void>(() => {}) : undefined))
  results.selectdCeneCustomer.set(list[0])
  await mountPage(AddVisit, { visitType: '1' })
  await endApp()
  isSlow = false
  await (await mountPage(AddVisit, { visitType: '1' })).shows(list[0].name)
})

test('the steps that were taken show the time and the zone of their place', async () => {
  await signInAs(internationalCast.representative)
  const { id, timeZone, startAddress } = internationalVisits.visits.find(
    one => one.version === 3 && one.visitType === 1 && one.status === 3,
  )!
  const elsewhere: Record<string, string> = { actTime: '2020-01-01 00:00:00', timeZone: 'UTC-5' }
  intercept(async (url, call) => {
    if (!url.includes('newVisitDetail')) return
    const answer = await (await http(url, call)).text()
    return Response.json(JSON.parse(answer, (name, value) => elsewhere[name] ?? value))
  })
  const page = await mountPage(VisitPage, { id: String(id) })
  await page.shows('开始打卡')
  expect(page.text()).not.toContain('2020-01-01')
  for (const button of page.findAll('button')) if (button.text() === '展开') await button.trigger('click')
  expect(page.row('开始拜访时间').text()).toContain(startAddress!.actTime!.slice(0, 16) + timeZone)
})

test('after midnight, the activities of a visit under way take the times of the new day', async () => {
  vi.setSystemTime('2026-12-31 23:50')
  await signInAs(internationalCast.representative)
  const { data } = await api.visitList({ status: 2, pageNum: 1, pageSize: 50 })
  const { id } = data.list.find(one => one.version === 3 && one.visitType === 1)!
  const page = await mountPage(VisitPage, { id: String(id) })
  const latest = () =>
    page
      .findAllComponents(DateRow)
      .filter(one => one.text().startsWith('活动'))
      .map(one => dayjs(one.props('max')).format('YYYY-MM-DD'))
  await expect.poll(() => latest()).toEqual(['2026-12-31', '2026-12-31'])
  vi.setSystemTime('2027-01-01 00:10')
  await switchApps()
  expect(latest()).toEqual(['2027-01-01', '2027-01-01'])
})

test('a place that was entered where the phone finds none is there again after it has ended the app', async () => {
  simulate({ position: 'refused' })
  await signInAs(internationalCast.representative)
  const { data } = await api.visitList({ status: 1, pageNum: 1, pageSize: 50 })
  const { id } = data.list.find(one => one.version === 3 && one.visitType === 1)!
  async function open() {
    const page = await mountPage(VisitPage, { id: String(id) })
    const rows = await vi.waitUntil(() => page.findAllComponents(PlaceRows).at(0))
    await expect.poll(() => rows.getComponent(LocateButton).props('busy')).toBe(false)
    return rows
  }
  const entered = { provinceName: '阿根廷', areaName: '罗萨里奥', address: '港口路1号' }
  const rows = await open()
  rows.getComponent(OptionSheet as Component).vm.$emit('confirm', [{ latinCode: 'ARG', name: '阿根廷' }])
  Object.assign(rows.props('point'), entered)
  await endApp()
  expect((await open()).props('point')).toMatchObject(entered)
})

test('whoever departs while the phone is still looking for its place is not asked to choose that', async () => {
  simulate({ position: { longitude: 76.95, latitude: 43.24, after: 300 } })
  await signInAs(internationalCast.representative)
  const { data } = await api.visitList({ status: 1, pageNum: 1, pageSize: 50 })
  const { id } = data.list.find(one => one.version === 3 && one.visitType === 1)!
  const page = await mountPage(VisitPage, { id: String(id) })
  await page.tap('出发拜访')
  await expect.poll(() => document.body.textContent).toContain('请确定是否出发拜访')
})
