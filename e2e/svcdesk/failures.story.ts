/*
 * Stories about a load that fails at first. Service desk requests are answered with status 400
 * until the retry button 重试 shows; then the route is removed, the button is tapped, and content
 * that depends on those requests has to appear.
 */
import { appealList } from '@/api/svcdesk/workOrders'
import { cast, expect, spare, test } from '@e2e/support'
import { firstPage } from './orders'

const centre = '**/api/svcdesk/**'

test('another try brings the approvals with the order', async ({ phone, page, backend }) => {
  const [{ issueId }] = (await backend.as(cast.supervisor)(appealList, { status: 0, ...firstPage })).list
  await page.route(centre, route => route.fulfill({ status: 400, json: {} }))
  await phone.signIn(cast.supervisor, '/svcdesk/appeal/details', { id: issueId })
  // The route may go only once the failure is on the screen. Removed earlier, it could let the
  // first load succeed, and there would be nothing to retry.
  await expect(phone.button('重试')).toBeVisible()
  await page.unroute(centre)
  await phone.tap('重试')
  await expect(phone.button('审核')).toBeVisible()
})

test('another try brings the tabs with the return visits', async ({ phone, page }) => {
  spare('slow', 'a load fails after the other try')
  await page.route(centre, route => route.fulfill({ status: 400, json: {} }))
  await phone.signIn(cast.serviceAdvisor, '/svcdesk/exclusive/back/index')
  await expect(phone.button('重试')).toBeVisible()
  await page.unroute(centre)
  await phone.tap('重试')
  await expect(phone.tab('回访完成')).toBeVisible()
})
