/*
 * Drives the staged page of one demo customer, and in the last two tests the oldest page too,
 * against the test server. The tests sign in before they mount, because the page loads the
 * customer as the signed-in person. They then work through tabs and taps and read the outcome from
 * the page, from the toast or from the server's own record. Several of them make a request fail or
 * lose its answer, to see what the page does with typed data afterwards.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { demoCustomerId } from '@/api/earlierCustomers'
import { salesBook } from '@/api/marketing/crm'
import { useLostOrderStore } from '@/features/lostOrders/store'
import DateRow from '@/kit/form/DateRow.vue'
import { shownToast } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { mountPage, switchApps } from '@/testing/page'
import { chineseNumeral } from '@/utils/format'
import { cast } from '@server/core/cast'
import { customerWith } from '@server/marketing/customerBook/customers'
import { makeResponsible } from '@server/marketing/customerBook/rights'
import { salesMarket } from '@server/marketing/salesCustomers'
import { allAnswered, loseAnswer, signInAs } from '@server/testing'
import detail from './detail.vue'
import newDetail from './newDetail.vue'

/** The page of a customer with whom all stages of the work are done, so that they can begin anew. */
async function openFinished() {
  await signInAs(cast.salesperson)
  // Finishing goes straight to the server and comes before mounting, so that the page already
  // loads the finished state.
  await salesBook.competFinish({ id: demoCustomerId })
  return mountPage(newDetail, { id: String(demoCustomerId) })
}

test('a purchase time that is chosen without any truck stays, and asks for one', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(newDetail, { id: String(demoCustomerId) })
  await flushPromises()
  await page.tab('客户需求').trigger('click')
  // A function, not a list, because the rows change with every deletion. A row is counted by its
  // delete button.
  const rows = () => page.findAll('[aria-label^=删除采购需求]')
  while (rows().length) {
    await rows()[0].trigger('click')
    await page.tap('确定')
  }
  const time = () => page.findAllComponents(DateRow).find(one => one.text().includes('预计购车时间'))!
  await time().setValue('2030-05-01 00:00:00')
  expect(time().text()).toContain('2030-05-01')
  // The rows went down to none above, so this one was added by choosing the time. The missing
  // truck still has to be filled in there.
  expect(rows()).toHaveLength(1)
})

test('a decision maker without a name is marked in his own card, whatever tab is open', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(newDetail, { id: String(demoCustomerId) })
  await flushPromises()
  await page.tab('购车决策者').trigger('click')
  const cards = () => page.findAll('[aria-label^=删除决策者]').length
  // The new card's number follows from this count: with two known decision makers its heading ends
  // in the numeral for three.
  const known = cards()
  await page.tap('新增决策者')
  expect(cards()).toBe(known + 1)
  // Leaves the tab of the incomplete card, so that the save has to find the missing name on a tab
  // that is not open.
  await page.tab('公司信息').trigger('click')
  await page.tap('保存')
  await expect.poll(() => page.find('[data-wrong]').exists()).toBe(true)
  expect(page.get('[data-wrong]').text()).toContain('客户姓名')
  expect(page.get('.card:has([data-wrong]) h2').text()).toBe(`决策者${chineseNumeral(known + 1)}`)
})

test('a lost-order report that is refused is told last, after the save that goes on', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(newDetail, { id: String(demoCustomerId) })
  await flushPromises()
  const store = useLostOrderStore()
  // Puts the store into the state in which a save also sends a lost-order report, without going
  // through its dialog.
  Object.assign(store, { isSetModalParams: true, params: {} })
  vi.spyOn(store, 'saveLostOrder').mockRejectedValue({ refused: true, message: '请选择丢单时间' })
  await page.tap('保存')
  await expect.poll(() => shownToast.value?.message).toBe('请选择丢单时间')
  // The toast is checked again once the other requests are answered, since a message from the save
  // could have replaced the refusal in the meantime.
  await allAnswered()
  expect(shownToast.value?.message).toBe('请选择丢单时间')
})

test('a new round that was begun without an answer shows at the next tap', async () => {
  const page = await openFinished()
  await page.tab('客户需求').trigger('click')
  const time = page.findAllComponents(DateRow).find(one => one.text().includes('预计购车时间'))!
  await time.setValue('2030-05-01 00:00:00')
  await page.get('.stage').trigger('click')
  const begin = async () => {
    await page.tap('开启新阶段')
    await page.tap('确定')
    await allAnswered()
  }
  // The answer is dropped on its way back, so the page sees a timeout and can't tell whether the
  // round has begun.
  loseAnswer(/historyWork/)
  await begin()
  expect(shownToast.value?.message).toBe('网络超时')
  await begin()
  expect(page.text()).not.toMatch(/同事|开启新阶段/)
  // Two entries after two taps: the second tap found the round that the first one had begun, and
  // did not add another.
  expect(await salesBook.historyWorkItem({ id: demoCustomerId })).toHaveLength(2)
})

test('a save after a new round was begun without an answer takes no demand into that round', async () => {
  const page = await openFinished()
  await page.tab('备注').trigger('click')
  await page.get('.stage').trigger('click')
  // The `$` spares longer addresses that merely contain historyWork.
  loseAnswer(/historyWork$/)
  await page.tap('开启新阶段')
  await page.tap('确定')
  await allAnswered()
  // One press closes the question, the next one the sheet beneath it, and the page is free for
  // typing again.
  for (const _ of ['question', 'sheet']) pressBack()
  await page.get('textarea').setValue('下月再谈')
  await page.tap('保存')
  await allAnswered()
  const { remark, procurements, purchaseDemands } = await salesBook.getCustomerDetail({ id: demoCustomerId })
  // The remark arrives, but the demands of the finished round do not come along. A missing list of
  // procurements counts as an empty one.
  expect([remark, procurements ?? [], purchaseDemands]).toEqual(['下月再谈', [], undefined])
})

test('nobody hands a customer on together with what he has just typed about him, unless he says so', async () => {
  await signInAs(cast.salesperson)
  const staged = await mountPage(newDetail, { id: String(demoCustomerId) })
  await (await vi.waitUntil(() => staged.tab('备注'))).trigger('click')
  await staged.get('textarea').setValue('春节后再联系')
  await staged.tap('转让')
  expect(staged.text()).toContain('未保存的修改')
  await staged.tap('取消')
  // Cancelling the warning must not lead on to the dialog that hands the customer over.
  expect(staged.text()).not.toContain('转让客户')

  const oldest = await mountPage(detail, { id: String(demoCustomerId) })
  await vi.waitUntil(() => oldest.text().includes('转让'))
  await oldest.tap('编辑')
  // This page has no warning to show: the button itself is gone while the customer is being
  // edited.
  expect(oldest.text()).not.toContain('转让')
})

test('what was typed on the oldest page of a customer who went to another region can only be read', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(detail, { id: String(demoCustomerId) })
  await page.tap('编辑')
  await page.tab('备注').trigger('click')
  await page.get('textarea').setValue('春节后再联系')
  const { memberId } = cast.jiangsuSalesperson
  // Changes the owner on the server behind the page's back. The page learns of it when the user
  // returns to the app.
  makeResponsible(salesMarket, customerWith(salesMarket, demoCustomerId), memberId)
  await switchApps()
  await expect.poll(() => page.texts('button').join()).not.toMatch(/提交|编辑|转让/)
  expect(page.text()).toContain('春节后再联系')
  // Nothing catches the press, so no question about unsaved changes holds the user on a page he
  // can no longer save.
  expect(pressBack()).toBe(false)
})
