/*
 * Checks what the to-do page shows and offers while the server's records change under it. The
 * tests pick open to-dos of the signed-in member from salesVisits, mount the page by to-do id or
 * by customer id, and alter records directly between steps. Whether .action-bar exists tells if
 * the page still lets the user act.
 */
import { expect, test, vi } from 'vitest'
import { endsWithVisit } from '@/api/visits'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { customerWith } from '@server/marketing/customerBook/customers'
import { makeResponsible } from '@server/marketing/customerBook/rights'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesVisits } from '@server/marketing/salesVisits'
import { signInAs } from '@server/testing'
import Details from './details.vue'

test('a conclusion can still be read when the customer has gone to a colleague meanwhile', async () => {
  const { id: memberId } = await signInAs(cast.salesperson)
  const { id, customerId } = salesVisits.todos.find(
    one => one.memberId === memberId && one.subType === 301 && one.state === 'open',
  )!
  const visit = salesVisits.visits.find(one => one.memberId === memberId && one.status === 3)!
  // The visit is linked before the page is mounted, so the page loads the to-do with its visit
  // already there.
  salesVisits.todos.update(id, { visitId: visit.id })
  const page = await mountPage(Details, { id: String(id) })
  const summary = await vi.waitUntil(() => page.findAll('textarea').at(-1))
  await summary.setValue('写了很久的结论')
  // Comes after the typing and before the submission, so the server refuses while the conclusion
  // is on the screen.
  makeResponsible(salesMarket, customerWith(salesMarket, customerId), cast.secondSalesperson.memberId)
  await page.tap('提交待办')
  await page.shows('待办不存在')
  await page.shows('已转给他人或已删除，不能再修改')
  expect(page.find('.action-bar').exists()).toBe(false)
  // The text of a page doesn't include the value typed into a textarea, so the conclusion has to
  // stand there as plain text by now.
  expect(page.text()).toContain('写了很久的结论')
})

test.each([
  [102, /自动完成/, []],
  [301, /解决方案/, ['提交待办']],
])('an open to-do of kind %i offers what settles it', async (subType, text, buttons) => {
  const { id: memberId } = await signInAs(cast.salesperson)
  const { id } = salesVisits.todos.find(
    one => one.memberId === memberId && one.subType === subType && one.state === 'open',
  )!
  const page = await mountPage(Details, { id: String(id) })
  await page.shows(text)
  // Read only after the text of the kind has shown, because the empty list expected for 102 would
  // also match a page that is still loading.
  expect(page.texts('.action-bar button')).toEqual(buttons)
})

test("the page of a customer's to-do stays with that once it is settled, though he has another one", async () => {
  const { id: memberId } = await signInAs(cast.salesperson)
  const { todos } = salesVisits
  const [first, next] = todos.all(
    one => one.memberId === memberId && one.state === 'open' && !endsWithVisit(one),
  )
  // Gives the second to-do to the same customer, so the customer id in the query fits two open
  // to-dos and could lead to next once first is done.
  todos.update(next.id, { customerId: first.customerId })
  const page = await mountPage(Details, { customerId: String(first.customerId) })
  await expect.poll(() => page.find('.action-bar').exists()).toBe(true)
  todos.update(first.id, { state: 'done' })
  // The page has to look at its to-do again on return: the bar goes because first is done, and the
  // content of first shows that the page did not move on to next.
  await switchApps()
  await expect.poll(() => page.find('.action-bar').exists()).toBe(false)
  expect(page.text()).toContain(first.content)
})
