/*
 * Tests a fleet's daily report when the server sends null, fails for one request or leaves counts
 * out.
 */
import { expect, it } from 'vitest'
import { getFleetList } from '@/api/marketing/electrification'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { lastDay } from '@server/marketing/fleets/fleets'
import { breakDown, intercept, leaveNull, signInAs } from '@server/testing'
import Report from './fleetDailyReport.vue'

/**
 * Returns a function that mounts the page, not the page itself: each test disturbs the server
 * after the fleet was picked, but before the page loads.
 */
async function openReport() {
  await signInAs(cast.branchHead)
  const date = lastDay()
  const [{ fleetId }] = (await getFleetList({ date, pageNum: 1, pageSize: 1 })).list
  return () => mountPage(Report, { fleetId: String(fleetId), date })
}

it('has no offline trucks where the server sends nothing', async () => {
  const open = await openReport()
  intercept(url => (url.includes('offline-vehicle') ? Response.json(null) : undefined))
  await (await open()).shows('暂无离线车辆')
})

it("shows a fleet's trucks though its figures have failed", async () => {
  const open = await openReport()
  breakDown(/single-daily-report/)
  const page = await open()
  await page.shows('加载失败')
  // The tables must not depend on the request that has failed, so they stand beside the error.
  await expect.poll(() => page.findAll('table')).toHaveLength(2)
})

it('shows "-" where the server doesn\'t count the trucks', async () => {
  const open = await openReport()
  leaveNull('operateVehicleCount', 'vehicleTotal')
  await (await open()).shows('-/-运营数')
})
