/*
 * Takes the detail page through the life of a report: viewing, withdrawing, sending again,
 * changing, and cancelling an edit. Most tests find a demo report by its author and audit status,
 * mount the page in the mode that the query names, and then change the server's data directly or
 * disturb a request. The page is then expected to catch up, either through its next request or on
 * return from another app. Polling covers the time until answers have arrived.
 */
import { expect, test, vi } from 'vitest'
import {
  getLostOrderDetail,
  lostOrderStatuses,
  saveLostOrder,
  saveLostOrder2,
  withdrawLostOrderAudit,
} from '@/api/marketing/lostOrders'
import { planReviewDetails } from '@/areas/marketing/crm/components/lostOrderHandOvers'
import { shownModals } from '@/runtime/feedback'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { openTasks } from '@server/core/approvalFlow'
import { approvalWith, decide } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { lostOrders } from '@server/marketing/lostOrders/lostOrders'
import {
  allAnswered,
  decideApproval,
  intercept,
  loseAnswer,
  person,
  signInAs,
  todosOf,
} from '@server/testing'
import Detail from './detail.vue'
import { blankReport } from './report'

test('a report that a manager has passed meanwhile can no longer be withdrawn, but changed', async () => {
  const { id: creatorId } = await signInAs(cast.salesperson)
  const { id, auditFlowId } = lostOrders.only({ creatorId, auditStatus: lostOrderStatuses.waiting })
  const page = await mountPage(Detail, { type: 'view', id: String(id) })
  await page.shows('撤回审批')
  // A report keeps the ids of its approvals in a list, and the last one is decided here.
  const approval = approvalWith(auditFlowId.at(-1))
  // Has to follow the mounting, so that the page still offers a withdrawal that the server no
  // longer allows.
  decide(approval.id, openTasks(approval)[0].account, 'completion')
  await page.tap('撤回审批')
  await page.tap('确定')
  await page.shows('不能撤回')
  // The refused withdrawal makes the page load the report again, which brings the button for a
  // change.
  await expect.poll(() => page.texts('button')).toContain('变更')
  await page.shows('通过')
})

test("a manager who opens a waiting report from his to-dos isn't offered to withdraw it, as its author is", async () => {
  // Both open the same report, each from a to-do list of his own, so only the user can explain the
  // different buttons.
  for (const [actor, list, offered] of [
    [cast.provinceManager, 'MY_PENDING', false],
    [cast.salesperson, 'MY_CREATE', true],
  ] as const) {
    await signInAs(actor)
    const [{ appUrl }] = await todosOf(person(actor), `${cast.salesperson.name}的丢单（5台）`, list)
    // The page gets exactly the query of the to-do's link: "?type=view&id=5" would become type
    // "view" and id "5".
    const page = await mountPage(Detail, Object.fromEntries(new URLSearchParams(appUrl!.split('?')[1])))
    await page.shows(cast.salesperson.name)
    expect(page.texts('button').includes('撤回审批')).toBe(offered)
  }
})

test('a report that was withdrawn without an answer no longer waits for its approval', async () => {
  const { id: creatorId } = await signInAs(cast.salesperson)
  const { id } = lostOrders.only({ creatorId, auditStatus: lostOrderStatuses.waiting })
  const page = await mountPage(Detail, { type: 'view', id: String(id) })
  // The withdrawal still takes effect on the server, and just its answer is lost. The page
  // therefore reports a failure and goes on showing the old status.
  loseAnswer(new RegExp(withdrawLostOrderAudit.path))
  await page.tap('撤回审批')
  await page.tap('确定')
  await page.shows('撤回审批失败')
  expect(page.text()).toContain('待审批')
  // The return to the app loads the report again and reveals that it was withdrawn after all.
  await switchApps()
  await expect.poll(() => page.text()).not.toContain('待审批')
})

test('a change that is passed while the user is elsewhere shows on return, in the approvals too', async () => {
  const { id: creatorId } = await signInAs(cast.salesperson)
  const [{ id }] = lostOrders.all(
    one => one.creatorId === creatorId && one.auditStatus === lostOrderStatuses.passed,
  )
  // Sends the whole stored report with one field replaced, which opens an approval for the change.
  await saveLostOrder2({ ...(await getLostOrderDetail({ id })), lostDetail: '对方首付两成，分两年付清' })
  const page = await mountPage(Detail, { type: 'view', id: String(id) })
  await page.shows('待审批')
  // Decided without a second argument, the approval passes, while the next test rejects one with
  // "reject".
  decideApproval('丢单变更')
  await switchApps()
  await page.shows('对方首付两成')
  await expect.poll(() => page.text()).not.toContain('待审批')
})

test('a change that was refused keeps the customer of the report, as the first one did', async () => {
  const { id: creatorId } = await signInAs(cast.salesperson)
  // Asks the store anew on each call, since the statuses change between the calls.
  const reports = (auditStatus: number) =>
    lostOrders.all(one => one.creatorId === creatorId && one.auditStatus === auditStatus)
  const [passed] = reports(lostOrderStatuses.passed)
  await saveLostOrder2(await getLostOrderDetail({ id: passed.id }))
  // The passed report now has a refused change, but its customer must stay fixed all the same.
  decideApproval('丢单变更', 'reject')
  const [refused] = reports(lostOrderStatuses.rejected)
  const offersCustomers = async ({ id }: { id: number }) => {
    const page = await mountPage(Detail, { type: 'edit', id: String(id) })
    await page.shows('审批记录')
    // The role of the row may depend on answers still under way, so it is read only after they are
    // in.
    await allAnswered()
    return page.row('客户').attributes('role') === 'button'
  }
  // A report that was refused before it ever passed may still get another customer, so its row
  // acts as a button.
  expect(await offersCustomers(refused)).toBe(true)
  expect(await offersCustomers(passed)).toBe(false)
})

test('a report shows its own words where the dictionaries lack them', async () => {
  const { id: creatorId } = await signInAs(cast.salesperson)
  const [{ id }] = lostOrders.all(one => one.creatorId === creatorId)
  const words = {
    salesMode: '以租代购',
    brand: '云岭',
    lostReason: '运价下跌',
    lostReasonSecond: '煤价',
    batteryBrand: '磐石',
  }
  // Written straight into the store, as these words are meant to be absent from the dictionaries
  // that the page looks them up in.
  lostOrders.update(id, { ...words, lostOrderType: '及时性丢单' })
  const page = await mountPage(Detail, { type: 'view', id: String(id) })
  for (const word of Object.values(words)) await page.shows(word)
})

test('a report goes out, too, where the server refuses to tell of an open intention', async () => {
  const { id: creatorId } = await signInAs(cast.salesperson)
  const { id } = lostOrders.only({ creatorId, auditStatus: lostOrderStatuses.rejected })
  // Returning undefined lets the other requests through, so only the question about the intention
  // fails and the submission itself can succeed.
  intercept(url => (url.endsWith('getIntention') ? new Response('{}', { status: 404 }) : undefined))
  const page = await mountPage(Detail, { type: 'edit', id: String(id) })
  await page.shows('丢单信息')
  await page.tap('提交')
  await expect.poll(() => lostOrders.get(id)!.auditStatus).toBe(lostOrderStatuses.waiting)
})

test('a report of a review is whole again when a photo for it has ended the app', async () => {
  await signInAs(cast.salesperson)
  // Handed over in memory before the mount, as the page has no stored report to load for this
  // customer.
  planReviewDetails.set({ ...blankReport(), customerId: 7, lostDetail: '对方承诺两年免费保养' })
  const query = { type: 'edit', fromPage: 'planReview', customerId: '7', customerName: '泰田物流' }
  const texts = async () =>
    (await mountPage(Detail, query)).findAll('textarea').map(({ element }) => element.value)
  expect(await texts()).toContain('对方承诺两年免费保养')
  // The second mount has the same query but gets no new handover, so the text must come from what
  // was kept across the end of the app.
  await endApp()
  expect(await texts()).toContain('对方承诺两年免费保养')
})

test('a cancel takes back what was typed, also while the server can’t be reached', async () => {
  const { id: creatorId } = await signInAs(cast.salesperson)
  const { id, lostDetail } = lostOrders.only({ creatorId, auditStatus: lostOrderStatuses.rejected })
  const page = await mountPage(Detail, { type: 'edit', id: String(id) })
  // Looks the field up on each call, because the page may render it anew.
  const terms = () => page.get('[placeholder^=请填写对方的成交条件]')
  await vi.waitFor(() => terms())
  await terms().setValue('不提交的条件')
  // Set only after the page has loaded. From here on all requests fail, so the stored text can
  // come back only from what the page already has.
  intercept(() => Promise.reject(new TypeError('Failed to fetch')))
  await page.tap('取消')
  await page.tap('确定')
  await page.shows('网络超时')
  // Comparing both at once shows that the old text is back and the typed one gone.
  expect([page.text().includes(lostDetail), page.text().includes('不提交的条件')]).toEqual([true, false])
})

test('a new report is not dropped by a tap on "取消" without a question', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Detail, { type: 'add' })
  const terms = () => page.get('[placeholder^=请填写对方的成交条件]')
  await vi.waitFor(() => terms())
  await terms().setValue('首付两成')
  await page.tap('取消')
  // The tap has to ask first, so the text is still there to be kept.
  expect(shownModals[0]?.content).toBe('有未保存的数据，确定返回吗？')
})

// Each row gives the mode of the page, the status that a report needs for it, and the request with
// which the other phone gets ahead.
test.each([
  ['sent again', 'edit', lostOrderStatuses.rejected, saveLostOrder],
  ['changed', 'change', lostOrderStatuses.passed, saveLostOrder2],
])(
  'a report that was %s from another phone no longer offers it, and is still to be read',
  async (_, type, auditStatus, operation) => {
    const { id: creatorId } = await signInAs(cast.salesperson)
    const [{ id }] = lostOrders.all(one => one.creatorId === creatorId && one.auditStatus === auditStatus)
    const page = await mountPage(Detail, { type, id: String(id) })
    const terms = () => page.get<HTMLTextAreaElement>('[placeholder^=请填写对方的成交条件]')
    await vi.waitFor(() => terms())
    await terms().setValue('首付两成，分两年付清，含保险')
    // Sends the stored report as it is, without the text typed on this page, so that the later
    // submission comes too late.
    await operation(await getLostOrderDetail({ id }))
    await page.tap('提交')
    // Only a change asks what to do with the intention before it is sent.
    if (type === 'change') await page.tap('保留意向并提交')
    await expect.poll(() => page.texts('button')).not.toContain('提交')
    // The button is gone, but the user can still read and copy what he has typed.
    expect(page.text()).toContain('首付两成，分两年付清，含保险')
  },
)
