import { expect, test } from 'vitest'
import { getStatisticsToApp } from '@/api/svcdesk/workOrders'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import index from './index.vue'
import { keptReport, todayAndTomorrow } from './report'

test('a department that is on its way comes, though the user looks at another app meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  keptReport.set({ form: { ...todayAndTomorrow(), startTime: '2020-01-01', deptId: '' }, Department: {} })
  const page = await mountPage(index)
  await expect.poll(() => page.findAll('article').length).toBeGreaterThan(0)
  let arrive = () => {}
  const held = new Promise<void>(resolve => (arrive = resolve))
  intercept(url => (url.includes(getStatisticsToApp.path) ? held : undefined))
  await page.get('article button').trigger('click')
  await switchApps()
  arrive()
  await expect.poll(() => page.find('article .avatar').exists()).toBe(true)
})
