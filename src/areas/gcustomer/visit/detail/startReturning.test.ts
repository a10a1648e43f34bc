import { expect, onTestFinished, test, vi } from 'vitest'
import { internationalVisitApi as api } from '@/api/gcustomer/visits'
import { mountPage, switchApps } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { signInAs } from '@server/testing'
import startReturning from './startReturning.vue'

test('the present time on the way home is that of the last look', async () => {
  onTestFinished(() => void vi.useRealTimers())
  vi.setSystemTime('2026-12-27T17:00:00')
  await signInAs(internationalCast.representative)
  const { data } = await api.visitList({ pageNum: 1, pageSize: 100 })
  const page = await mountPage(startReturning, {
    id: String(data.list.find(one => one.hasEndTrip === 0)!.id),
  })
  const shown = () =>
    page
      .findAll('.row')
      .find(one => one.text().startsWith('当前时间'))!
      .text()
  const before = await vi.waitUntil(shown)
  vi.setSystemTime('2026-12-27T18:00:00')
  await switchApps()
  expect(shown()).not.toBe(before)
})
