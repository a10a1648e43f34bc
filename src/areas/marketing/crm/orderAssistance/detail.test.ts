/*
 * Tests the page on which a salesperson answers an order for help, while the order changes on the
 * server behind his back. The tests write to the server's visits directly, then either switch
 * apps, so that the page looks again, or submit from a page that is out of date. What the user has
 * typed must survive both, even where it can't be sent any more.
 */
import { expect, it } from 'vitest'
import { queryAssitDetail, queryAssitList, updateAssit } from '@/api/marketing/dailyWork'
import { visitStatuses } from '@/api/visits'
import { shownToast } from '@/runtime/feedback'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { customerWith } from '@server/marketing/customerBook/customers'
import { makeResponsible } from '@server/marketing/customerBook/rights'
import { salesVisits } from '@server/marketing/salesVisits'
import { leaveNull, signInAs } from '@server/testing'
import Detail from './detail.vue'

/** An order for help that waits for the user's answer. */
async function openOrder() {
  await signInAs(cast.salesperson)
  const { list } = await queryAssitList({ pageNum: 1, pageSize: 20 })
  const id = Number(list.find(one => one.responsed === 0)!.id)
  return { id, page: await mountPage(Detail, { id: String(id) }) }
}

it('keeps a summary through a call, and only to be read once the visit has been cancelled', async () => {
  const { id, page } = await openOrder()
  await expect.poll(() => page.find('textarea').exists()).toBe(true)
  const summary = page.get('textarea')
  await summary.setValue('客户下周看车')

  // The other person's answer is written on the server, so the page has to fetch the order again.
  // That must not empty the summary.
  salesVisits.visits.update(id, { responseTime: '2026-03-02 10:00:00', responsedPosition: 2 })
  await switchApps()
  await page.shows('B岗已响应：2026-03-02 10:00')
  expect(summary.element.value).toBe('客户下周看车')

  // No switch follows here: the page still offers its button and learns of the cancelling only
  // when the user submits.
  salesVisits.visits.update(id, { status: visitStatuses.cancelled })
  await page.get('.action-bar button').trigger('click')
  await expect.poll(() => page.find('.action-bar button').exists()).toBe(false)
  expect(page.text()).toContain('工单已关闭')
  expect(page.get('.action-bar').text()).toBe('已提交或已结束，不能再修改')
  // The text can still be read on the page, though the server has taken none of it, as the next
  // line proves.
  expect(page.text()).toContain('客户下周看车')
  expect((await queryAssitDetail({ id })).assistVisitedRemark).toBeUndefined()
  // The server refuses a direct call as well, so the rule doesn't hang on the page alone.
  await expect(updateAssit({ id, assistVisitedRemark: 'a' })).rejects.toBeTruthy()
})

it('takes the summary that its writer has begun before the order became his own, and asks for no other', async () => {
  await signInAs(cast.salesperson)
  const query = { pageNum: 1, pageSize: 20 }
  // Asks the server anew at each call, to compare the waiting orders before and after the customer
  // changes hands.
  const listed = async () => (await queryAssitList(query)).list.filter(one => one.responsed === 0)
  const [{ id }] = await listed()
  const page = await mountPage(Detail, { id: String(id) })
  await expect.poll(() => page.find('textarea').exists()).toBe(true)
  await page.get('textarea').setValue('客户下周看车')
  const { book, visits } = salesVisits
  const { customerId } = visits.get(Number(id))!
  // The customer now belongs to the user himself, who therefore no longer counts as his helper.
  makeResponsible(book, customerWith(book, customerId), cast.salesperson.memberId)
  // Proves that the order has left the list before the open page submits to it.
  expect(await listed()).toEqual([])
  await page.get('.action-bar button').trigger('click')
  await expect.poll(() => visits.get(Number(id))!.assistVisitedRemark).toBe('客户下周看车')
})

it('offers no call once the order has gone to somebody else', async () => {
  const { id, page } = await openOrder()
  await page.shows('呼叫')
  // Only the helper changes; the order itself stays open, so the call has to vanish for that
  // reason alone.
  salesVisits.visits.update(id, { assistId: cast.provinceManager.memberId })
  await switchApps()
  await expect.poll(() => page.text()).not.toContain('呼叫')
})

it('shows an order without a planned place, and asks for its summary, where a server writes null for both', async () => {
  await signInAs(cast.salesperson)
  const { list } = await queryAssitList({ pageNum: 1, pageSize: 20 })
  // Set after the list is fetched and before the page is mounted, so the details are loaded with
  // nulls.
  leaveNull('planAddress', 'assistVisitedRemark')
  const page = await mountPage(Detail, { id: String(list.find(one => one.responsed === 0)!.id) })
  await expect.poll(() => page.find('.action-bar').exists()).toBe(true)
  await page.get('.action-bar button').trigger('click')
  // A null summary has to count as empty: the submit is stopped with a request to fill it in.
  await expect.poll(() => shownToast.value?.message).toBe('请填写拜访计划内容')
})
