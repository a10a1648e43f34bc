import { expect, test } from 'vitest'
import { getStatisticsToApp } from '@/api/svcdesk/problem'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { holdUp, signInAs } from '@server/testing'
import index from './index.vue'
import { keptReport, statusOf, todayAndTomorrow } from './report'
import ReportPeriod from './ReportPeriod.vue'

test.each([
  ['the present period', '2020-01-01', todayAndTomorrow()],
  ['a chosen one', '2020-01-08', { startTime: '2020-01-01', endTime: '2020-01-02' }],
])('a report that is opened again on another day shows %s', async (_, day, shown) => {
  await signInAs(cast.serviceAdvisor)
  const form = { startTime: '2020-01-01', endTime: '2020-01-02', deptId: '' as const }
  keptReport.set({ form, Department: {}, day })
  await mountPage(index)
  await expect.poll(() => keptReport.get()?.form).toMatchObject(shown)
})

test('a department that is on its way comes, though the user looks at another app meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  keptReport.set({ form: { ...todayAndTomorrow(), startTime: '2020-01-01', deptId: '' }, Department: {} })
  const page = await mountPage(index)
  await expect.poll(() => page.findAll('article').length).toBeGreaterThan(0)
  const arrive = holdUp(new RegExp(getStatisticsToApp.path))
  await page.get('article button').trigger('click')
  await switchApps()
  arrive()
  await expect.poll(() => page.find('article .avatar').exists()).toBe(true)
})

test('a period that is chosen while the first report is still on its way comes after it', async () => {
  await signInAs(cast.serviceAdvisor)
  const arrive = holdUp(new RegExp(getStatisticsToApp.path))
  const page = await mountPage(index)
  const period = { startTime: '2020-01-01', endTime: '2020-01-02' }
  page.getComponent(ReportPeriod).vm.$emit('change', period)
  arrive()
  await expect.poll(() => page.getComponent(ReportPeriod).props('period')).toMatchObject(period)
})

test.each([
  ['商机单', 1, '已跟进'],
  ['咨询单', 1, '已创建'],
  ['服务单', 1, '待派工'],
  [undefined, 7, '异常完工'],
  ['商机单', 5, '5'],
  ['服务单', 0, ''],
  ['服务单', '5' as never, '5'],
])('the status of a %s with the code %j reads "%s"', (bizTypeName, bizStatus, text) => {
  expect(statusOf({ bizTypeName, bizStatus })).toBe(text)
})
