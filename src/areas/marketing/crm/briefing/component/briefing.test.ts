import { flushPromises } from '@vue/test-utils'
import { mapValues } from 'es-toolkit'
import { expect, test } from 'vitest'
import { mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { salesCast } from '@server/marketing/cast'
import { breakDown, signInAs } from '@server/testing'
import CompanyBriefing from '@/areas/marketing/crm/briefing/companyBriefing.vue'
import Info from '@/areas/marketing/crm/briefing/info.vue'
import Trend from '@/areas/marketing/crm/briefing/trend.vue'
import { pointLabel, tooltipOf } from './monthTrend'
import { cellsOf } from './salesmanCells'

const point = { dateStr: '2026-12-31', count: 2, curMonthAccrue: 9 }

test.each([
  [undefined, '{value|2台}'],
  [0, '{value|2台}{rise|(0)}'],
  [1, '{value|2台}{rise|(+1)}'],
  [-1, '{value|2台}{fall|(-1)}'],
])('a day that differs by %s from last month is labelled %s', (countDelta, label) => {
  expect(pointLabel({ ...point, countDelta })).toBe(label)
})

test("a day that last month didn't have tells only of this month", () => {
  const markup = tooltipOf('签单', undefined, { ...point, countDelta: 0, accrueDelta: -3 })
  expect(markup.replace(/<\/?b( [^>]*)?>/g, '').split('<br>')).toEqual([
    '31日当天签单数：',
    '12月2台，',
    '较上月+0',
    '',
    '截止31日累计签单数：',
    '12月9台，',
    '较上月-3',
  ])
})

test("a salesman's cells split their wholes, and show a stroke for no losses and no holidays", () => {
  const cells = (row: object) =>
    [1, 3, 9, 15].map(nth => Object.values(cellsOf({ accountName: '陈立', ...row }))[nth])
  const busy = {
    companyName: '华东',
    saleTotalNum: 4,
    lostNum: 3,
    targetLostNum: 1,
    holidayVisitNum: 2,
    holidayTotalTime: 3.5,
  }
  expect(cells(busy)).toEqual(['华东-陈立', '4 ( 0 / 4 )', '2 / 3.5', '3 ( 1 / 2 )'])
  expect(cells({})).toEqual(['陈立', '0 ( 0 / 0 )', '/', '/'])
})

test('branches that failed to load come with another try', async () => {
  await signInAs(cast.branchHead)
  const recover = breakDown(/deptDist/)
  const page = await mountPage(Trend, { companyId: '301' })
  await page.shows('当月累计')
  expect(page.text()).not.toContain('华东分公司')
  recover()
  await page.tap('重试')
  await page.shows('华东分公司')
})

test('the head of two branches reads the briefing and the trend of either', async () => {
  await signInAs(salesCast.twoBranchesHead)
  const page = await mountPage(CompanyBriefing)
  await page.tap('战略大客户部')
  page.getComponent({ name: 'PickSheet' }).vm.$emit('confirm', { id: 306, name: '华南分公司' })
  await flushPromises()
  await page.tap('查看趋势')
  const query = mapValues(testRouter.currentRoute.value.query, String)
  expect(query.companyId).toBe('306')

  const trend = await mountPage(Trend, query)
  await trend.shows('当月累计')
  expect(trend.text()).toContain('华南分公司')
})

test('the attendance board offers no end before its start', async () => {
  await signInAs(cast.branchHead)
  const page = await mountPage(Info, { queryDate: '2026-06-20' })
  await page.tap('2026-06-01')
  expect(page.text()).toMatch(/5月\s*6月(?!\s*7月)/)
  await page.tap('2026-06-20')
  expect(page.text()).toMatch(/(?<!5月\s*)6月\s*7月/)
})
