import { expect, test, vi } from 'vitest'
import { salesCompanyAll } from '@/api/marketing/salesAnalysis'
import { mountPage } from '@/testing/page'
import { salesCast } from '@server/marketing/cast'
import { intercept, signInAs } from '@server/testing'
import SalesAnalysis from './index.vue'

test('companies that are still on their way do not pass for none', async () => {
  await signInAs(salesCast.administrator)
  const { list: [company] = [] } = await salesCompanyAll({ pageNum: 1, pageSize: 100 })
  let send = () => {}
  intercept(url =>
    url.includes(salesCompanyAll.path)
      ? new Promise<undefined>(resolve => (send = () => resolve(undefined)))
      : undefined,
  )
  const page = await mountPage(SalesAnalysis)
  await page.tap('全国')
  expect(page.findAll('[role=option]')).toHaveLength(0)
  send()
  await page.shows(company.name)
})

test('the trend offers no end before its start', async () => {
  vi.setSystemTime('2026-12-16 10:00')
  await signInAs(salesCast.administrator)
  const page = await mountPage(SalesAnalysis)
  await page.tap('12.16')
  expect(page.text()).toMatch(/(?<!9日\s*)10日\s*11日/)
})
