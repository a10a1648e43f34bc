import { expect, test } from 'vitest'
import { getFranchiseeEngineers } from '@/api/toolManagement/service'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import StationSelect from './StationSelect.vue'

test('stations that are still on their way, or got lost, do not pass for none', async () => {
  await signInAs(cast.headquarters)
  const [{ franchiseeName }] = await getFranchiseeEngineers()
  let lose = () => {}
  intercept(url =>
    url.includes(getFranchiseeEngineers.path)
      ? new Promise((_, reject) => (lose = () => reject(new Error())))
      : undefined,
  )
  const page = await mountPage(StationSelect)
  await page.tap('全部直服站')
  expect(page.findAll('[role=option]')).toHaveLength(0)
  lose()
  await page.shows('重试')
  intercept(() => {})
  await page.tap('重试')
  await page.shows(franchiseeName)
})
