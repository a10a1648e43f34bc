import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast, orgs } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import Station from './station.vue'

test('a station that has no scores yet shows its tools', async () => {
  await signInAs(cast.headquarters)
  intercept(url => (url.includes('indicators/stations') ? Response.json({ code: 0, data: [] }) : undefined))
  const page = await mountPage(Station, { stationId: String(orgs.dealer.id) })
  await page.shows('工具总数')
  expect(page.text()).toContain('综合评分0')
})
