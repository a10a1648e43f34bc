import { expect, test, vi } from 'vitest'
import { getFranchiseesList } from '@/api/serviceStation/station'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { reviews } from '@server/stations/reviews'
import { signInAs } from '@server/testing'
import StationStand from './index.vue'

test('a station whose customers are all satisfied has four of five stars', async () => {
  await signInAs(cast.stationManager)
  for (const { id } of reviews.all()) reviews.update(id, { maintenanceResult: '满意' })
  const page = await mountPage(StationStand, { franchiseeType: 'FRANCHISEE' })
  await vi.waitFor(() => expect(page.get('article').text()).toContain('4.0分'))
})

test('of stations that are equally far, the better ones come first', async () => {
  await signInAs(cast.stationManager)
  const { list } = await getFranchiseesList({ pageNum: 1, pageSize: 100 })
  const scores = list.map(one => one.score ?? 0)
  expect(scores).toEqual(scores.toSorted((a, b) => b - a))
  expect(new Set(scores).size).toBeGreaterThan(3)
})
