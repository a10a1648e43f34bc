/*
 * Checks how amounts that arrive as null are shown: as 0 in the bonus list, and as a dash in the
 * details.
 */
import { expect, test } from 'vitest'
import { awardAmounts, queryAwardList } from '@/api/marketing/bonus'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leaveNull, signInAs } from '@server/testing'
import BonusDetail from './detail.vue'
import BonusList from './index.vue'

test('amounts that the server does not name are zeros in the list, and unknown in the details', async () => {
  await signInAs(cast.salesperson)
  // Set before either page loads, so that both meet the nulls.
  leaveNull('amount', 'orderNum', ...awardAmounts.map(([field]) => field))
  const list = await mountPage(BonusList)
  await list.shows('预计可提奖：0')
  const { data } = await queryAwardList({ type: 1, pageNum: 1, pageSize: 1 })
  const page = await mountPage(BonusDetail, { id: String(data!.contractList!.list[0].id) })
  await page.shows('预计可提奖：-')
  expect(page.text()).toMatch(/提奖金额\s*-/)
  // The colon is optional in the pattern, so a zero right after any of these labels fails the
  // test.
  expect(page.text()).not.toMatch(/(奖|现|息|池)：?0/)
})
