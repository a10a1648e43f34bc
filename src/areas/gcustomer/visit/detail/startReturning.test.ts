import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { internationalVisitApi as api } from '@/api/gcustomer/visits'
import DateRow from '@/kit/form/DateRow.vue'
import { mountPage, switchApps } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { holdUp, signInAs } from '@server/testing'
import returnRecord from './returnRecord.vue'
import startReturning from './startReturning.vue'

/** Opens a page of the visit whose trip home is under way. */
async function open(page: Component) {
  vi.setSystemTime('2026-12-27T17:00:00Z')
  await signInAs(internationalCast.representative)
  const { data } = await api.visitList({ pageNum: 1, pageSize: 100 })
  return mountPage(page, { id: String(data.list.find(one => one.hasEndTrip === 0)!.id) })
}

test("the time of return is chosen on the visit's clock, which shows it, also while the visit loads", async () => {
  const answer = holdUp(/newVisitDetail/)
  const row = (await open(returnRecord)).getComponent(DateRow)
  expect(row.props('modelValue')).toBe('')
  row.vm.$emit('update:modelValue', '2026-12-28 09:30:00')
  answer()
  await vi.waitUntil(() => row.text().includes('UTC+7'))
  const { modelValue, min } = row.props()
  expect([dayjs(min).hour(), modelValue]).toEqual([0, '2026-12-28 09:30:00'])
})

test('the way home has its rows from the start, so that nothing moves when the visit is there', async () => {
  const answer = holdUp(/newVisitDetail/)
  const page = await open(startReturning)
  const labels = () => page.texts('.row .label')
  const before = labels()
  expect(page.text()).not.toContain('2026-')
  answer()
  await vi.waitUntil(() => page.text().includes('UTC+7'))
  expect(labels()).toEqual(before)
})

test('the present time on the way home is that of the last look', async () => {
  const page = await open(startReturning)
  const shown = () => page.row('当前时间').text()
  const before = await vi.waitUntil(shown)
  vi.setSystemTime('2026-12-27T18:00:00Z')
  await switchApps()
  expect(shown()).not.toBe(before)
})
