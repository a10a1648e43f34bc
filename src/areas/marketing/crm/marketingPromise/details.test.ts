/*
 * Follows the fulfilment of a promise through the details page: asked for, waiting, approved,
 * refused, corrected and withdrawn. Requests go in through the client's calls or the form, while
 * decisions are made directly on the test server. A mounted page learns of those decisions when
 * switchApps makes it look again. Trucks that wait or are fulfilled can't be asked for again, and
 * a refusal gives them back.
 */
import { expect, test, vi } from 'vitest'
import { commitmentCashIn, commitmentMyQuery } from '@/api/marketing/marketingPromise'
import { myTodoList } from '@/api/office/myTodo'
import { mountPage, switchApps } from '@/testing/page'
import { openTasks } from '@server/core/approvalFlow'
import { approvalWith, decide, withdraw } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { promises } from '@server/marketing/contracts/promises'
import { decideApproval, signInAs } from '@server/testing'
import Details from './details.vue'

/** A promise of which nothing is fulfilled yet. */
async function openPromise() {
  // The sign-in lasts beyond this helper: the calls and mounted pages of the tests rely on it.
  await signInAs(cast.salesperson)
  const { list } = await commitmentMyQuery({ keyWord: '', pageNum: 1, pageSize: 50 })
  return list.find(one => one.commitmentStatusText === '未兑现')!
}

/** What waits for the user about refused fulfilments. */
const todos = async () =>
  (await myTodoList({ queryType: 'MY_PENDING', condition: '营销承诺兑现', pageNum: 1, pageSize: 9 })).list

/** The form for a promise of which one truck waits for its approval. */
async function openForm() {
  const { id } = await openPromise()
  await commitmentCashIn({
    id,
    cashInType: '1',
    cashNum: 1,
    cashDate: '2026-03-02',
    remark: '',
    fileList: [],
  })
  const page = await mountPage(Details, { id: String(id) })
  await page.shows('审批中')
  await page.tap('兑现')
  const { productCount = 0 } = promises.get(id)!
  // The count comes from the server's own promise. With 3 trucks promised and one waiting, the
  // form offers 2.
  await page.shows(`可兑现数量：${productCount - 1}辆`)
  return { page, productCount }
}

test("a truck whose fulfilment waits can't be asked for again, and the page says so once that is approved", async () => {
  const { page } = await openForm()
  await page.tap('关闭')
  decideApproval('营销承诺兑现')
  await switchApps()
  await expect.poll(() => page.text()).not.toContain('审批中')
})

test('nothing is offered for which no truck is left', async () => {
  const { id, productCount = 0 } = await openPromise()
  const page = await mountPage(Details, { id: String(id) })
  // A function, so that each poll reads the buttons afresh.
  const offers = () => page.texts('.action-bar button')
  await expect.poll(offers).toEqual(['兑现'])
  // Asks for all trucks at once, so that none is left over.
  const whole = { id, cashInType: '1', cashNum: productCount, cashDate: '2026-03-02', remark: '' } as const
  await commitmentCashIn({ ...whole, fileList: [] })
  await switchApps()
  // While everything waits, there is nothing more to fulfil and nothing fulfilled yet that could
  // be cancelled.
  await expect.poll(offers).toEqual([])
  decideApproval('营销承诺兑现')
  await switchApps()
  // Approval makes the trucks fulfilled, so cancelling is now the one thing on offer.
  await expect.poll(offers).toEqual(['取消兑现'])
})

test('a truck whose fulfilment is refused meanwhile can be asked for in the open form', async () => {
  const { page, productCount } = await openForm()
  decideApproval('营销承诺兑现', 'reject')
  await switchApps()
  // The form was not opened again: its count has to rise from one less than the promised number to
  // the full number by itself.
  await page.shows(`可兑现数量：${productCount}辆`)
})

test('a refused fulfilment stays with what was written, waits as a to-do, and is corrected in the form', async () => {
  const { id } = await openPromise()
  const sent = { id, cashInType: '1', cashNum: 1, cashDate: '2026-03-02', remark: '已交付车队' } as const
  await commitmentCashIn({ ...sent, fileList: [{ wfxFileId: demoPhoto('交接单'), fileName: '交接单.jpg' }] })
  decideApproval('营销承诺兑现', 'reject')
  expect(await todos()).toMatchObject([{ appUrl: `/marketing/crm/marketingPromise/details?id=${id}` }])

  const page = await mountPage(Details, { id: String(id) })
  // The s flag lets the pattern run across line breaks, as the state and the remark may stand on
  // different lines.
  await page.shows(/审批驳回.*已交付车队/s)
  await page.tap('兑现')
  // Nothing is typed before this tap, so the remark and the file in the new request can only come
  // from the refused one.
  await page.tap('提交审批')
  await page.shows('审批中')
  // The refused request stays first in the list; the correction is added behind it and doesn't
  // replace it.
  const [, again] = promises.get(id)!.requests
  expect(again).toMatchObject({ remark: sent.remark, fileList: [{ wfxFileId: demoPhoto('交接单') }] })
  expect(await todos()).toEqual([])
})

test('a fulfilment that is refused while a later one waits is still to be corrected, until it is sent again', async () => {
  // Only the date is faked. Real timers keep running, which polling needs.
  vi.useFakeTimers({ toFake: ['Date'] })
  // Puts time between the steps, so that a refusal and the request that answers it don't share the
  // same moment.
  const aMinuteLater = () => vi.setSystemTime(Date.now() + 60_000)
  const member = await signInAs(cast.salesperson)
  const { list } = await commitmentMyQuery({ keyWord: '', pageNum: 1, pageSize: 50 })
  // Three trucks leave room for two requests at once and for the correction after the refusal.
  const { id } = list.find(one => one.commitmentStatusText === '未兑现' && one.productCount === 3)!
  const sent = { id, cashInType: '1', cashNum: 1, cashDate: '2026-03-02' } as const
  // Sent one after the other, so the order of the requests below is known.
  for (const remark of ['第一台', '第二台']) await commitmentCashIn({ ...sent, remark, fileList: [] })
  aMinuteLater()
  const [first, second] = promises.get(id)!.requests.map(one => approvalWith(one.auditFlowId))
  decide(first.id, openTasks(first)[0].account, 'reject')
  expect(await todos()).toHaveLength(1)

  const page = await mountPage(Details, { id: String(id) })
  await page.tap('兑现')
  // The form must open with the refused request's remark, not with that of the later one that
  // still waits.
  expect(page.get('textarea').element.value).toBe('第一台')
  aMinuteLater()
  await page.tap('提交审批')
  await expect.poll(() => promises.get(id)!.requests).toHaveLength(3)
  expect(await todos()).toEqual([])
  // Once the correction is withdrawn, the refusal is unanswered again and the to-do comes back.
  withdraw(promises.get(id)!.requests[2].auditFlowId, member)
  expect(await todos()).toHaveLength(1)

  decide(second.id, openTasks(second)[0].account, 'completion')
  // This request cancels a fulfilled truck, which is another kind than the refused one, so it must
  // not pass for its correction.
  await commitmentCashIn({ ...sent, cashInType: '2', remark: '取消第二台', fileList: [] })
  expect(await todos()).toHaveLength(1)
})
