/*
 * Checks that the sheet asking for a customer category goes away, and a notice appears, once the
 * lead on the page no longer belongs to the user.
 */
import { expect, test } from 'vitest'
import { clueNewList } from '@/api/marketing/regionalLeadPool'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { regionalLeads } from '@server/marketing/leads/leads'
import { signInAs } from '@server/testing'
import details from './details.vue'

test('a lead that went to a colleague meanwhile is no longer asked a category for', async () => {
  await signInAs(cast.salesperson)
  const [{ clueNum }] = (await clueNewList({ clueStatus: 10, pageNum: 1, pageSize: 1 })).list
  const page = await mountPage(details, { clueNum })
  await page.tap('转客户')
  await page.shows('请选择新增客户类型')
  const { id } = regionalLeads.where('number', clueNum).at(0)!
  // The owner is cleared only after the sheet is open, so the page has loaded the lead as the
  // user's own and must find out about the change when the user returns.
  await switchApps(() => regionalLeads.update(id, { memberId: undefined }))
  await page.shows('线索不存在，或已转给他人')
  expect(page.text()).not.toContain('请选择新增客户类型')
})
