/*
 * Checks that the weekly report asks for the same area that it shows.
 */
import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { salesCast } from '@server/marketing/cast'
import { intercept, signInAs } from '@server/testing'
import WeeklyReport from './index.vue'

test.each([
  ['the whole country', salesCast.administrator, '全国', ''],
  ["a manager's only branch", cast.provinceManager, '华东分公司', '301'],
])('the report of %s is asked for by the area that the page shows', async (_, who, name, id) => {
  await signInAs(who)
  const asked: (string | null)[] = []
  // The callback returns nothing, so the requests are noted and still reach the server.
  intercept(url => {
    if (url.includes('fleet-business/'))
      asked.push(new URL(url, 'http://app').searchParams.get('subCompanyId'))
  })
  const page = await mountPage(WeeklyReport)
  await page.shows('亮点车队')
  await page.shows(name)
  // Exactly two requests may go out; one sent early with another area would show up here.
  await expect.poll(() => asked).toEqual([id, id])
})
