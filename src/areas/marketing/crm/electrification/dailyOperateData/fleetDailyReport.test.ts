import { it } from 'vitest'
import { getFleetList } from '@/api/marketing/electrification'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { lastDay } from '@server/marketing/fleets/fleets'
import { intercept, signInAs } from '@server/testing'
import Report from './fleetDailyReport.vue'

it('has no offline trucks where the server sends nothing', async () => {
  await signInAs(cast.branchHead)
  const date = lastDay()
  const [{ fleetId }] = (await getFleetList({ date, pageNum: 1, pageSize: 1 })).list
  intercept(url => (url.includes('offline-vehicle') ? Response.json(null) : undefined))
  const page = await mountPage(Report, { fleetId: String(fleetId), date })
  await page.shows('暂无离线车辆')
})
