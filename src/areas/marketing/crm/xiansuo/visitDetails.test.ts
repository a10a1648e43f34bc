/*
 * Checks the page of a visit to a lead: ending it, cancelling it, and what becomes of typed text
 * when the visit changes elsewhere or its day passes. showVisit signs in, makes a new visit
 * through the API and mounts its page, so no test depends on the visit of another. The tests then
 * move the clock or alter the server's records between taps, and compare the page with what is
 * stored.
 */
import { expect, test, vi } from 'vitest'
import { clueStatuses, regionalLeadPoolAssign } from '@/api/marketing/regionalLeadPool'
import { salesVisitApi as api } from '@/api/marketing/visits'
import { visitStatuses } from '@/api/visits'
import { pressBack } from '@/runtime/stack'
import { endApp, mountPage } from '@/testing/page'
import { getCommonTime } from '@/utils/getCommonTime'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { regionalLeads } from '@server/marketing/leads/leads'
import { salesVisits } from '@server/marketing/salesVisits'
import { person, signInAs } from '@server/testing'
import VisitDetails from './visitDetails.vue'

/** The page of a visit to an own lead. */
async function showVisit() {
  const { id: memberId } = await signInAs(cast.salesperson)
  const lead = regionalLeads.find(one => one.memberId === memberId && one.status === clueStatuses.waiting)!
  // The visit is made for the present day, which is why the tests can make it overdue by moving
  // the clock on by a single day.
  const id = await api.newAddVisit({
    visitType: 6,
    version: 3,
    clueNum: lead.number,
    cluePhone: lead.phone,
    address: { address: '', actTime: getCommonTime() },
    goalList: [],
    planResult: '了解需求',
  })
  const page = await mountPage(VisitDetails, { visitId: String(id) })
  // The summary is the last textarea; at(-1) gives undefined until there is one, so this waits for
  // the page to load.
  const summary = await vi.waitUntil(() => page.findAll('textarea').at(-1))
  return { id, lead, page, summary }
}

// Both changes make the server refuse the end of the visit. 86_400_000 is 24 × 60 × 60 × 1000
// milliseconds, one day.
test.each([
  ['its day is over', '不能修改', () => setClock(Date.now() + 86_400_000)],
  [
    'a colleague has got the lead',
    '已转给他人',
    (id: number) => salesVisits.visits.update(id, { memberId: cast.secondSalesperson.memberId }),
  ],
])('what was typed about a visit to a lead until %s can still be read', async (_, said, happens) => {
  const { id, page, summary } = await showVisit()
  await summary.setValue('写了很久的总结')
  happens(id)
  await page.tap('拜访结束')
  await page.tap('确定')
  await page.shows(said)
  await expect.poll(() => page.find('.action-bar').exists()).toBe(false)
  // The value of a textarea is not part of the page's text, so the summary must have become plain
  // text here.
  expect(page.text()).toContain('写了很久的总结')
  expect(pressBack(), 'asks about nothing that can still be saved').toBe(false)
})

test('whoever comes back to a visit a day late reads why it has no buttons', async () => {
  // The visit has to be made before the clock moves; the second mount then stands for a user who
  // comes back late.
  const { id } = await showVisit()
  setClock(Date.now() + 86_400_000)
  const page = await mountPage(VisitDetails, { visitId: String(id) })
  await page.shows('拜访已取消或已过期，不能修改')
})

test('a visit that was ended on another phone after this one had ended the app shows what is stored', async () => {
  const { id, summary } = await showVisit()
  await summary.setValue('写了一半')
  // The app ends with unsaved text and the visit is completed only after that, so anything kept on
  // this phone must give way to the stored remark.
  await endApp()
  salesVisits.visits.update(id, { status: visitStatuses.completed, visitedRemark: '已在另一部手机上写完' })
  const page = await mountPage(VisitDetails, { visitId: String(id) })
  await page.shows('已在另一部手机上写完')
})

test('what was typed about a visit is cancelled only after a question', async () => {
  const { page, summary } = await showVisit()
  await summary.setValue('写了很久的总结')
  await page.tap('取消')
  expect(page.text()).toContain('有未保存的数据')
})

test('a visit to a lead can end after its call though the lead has gone to a colleague, who still has to call himself', async () => {
  const { id, lead, page } = await showVisit()
  await page.tap('呼叫')
  // Waits until the call is stored on the visit, since this test is about a lead that changes
  // hands after the call.
  await vi.waitUntil(() => salesVisits.visits.get(id)!.responseTime)
  // Puts the lead back to waiting before it is handed on, so the last check can tell whether
  // ending the old visit wrongly moves the colleague's lead forward.
  regionalLeads.update(lead.id, { status: clueStatuses.waiting })
  const { memberId: assignAccountId } = cast.thirdSalesperson
  await person(cast.provinceManager)(regionalLeadPoolAssign, { clueIds: [lead.number], assignAccountId })
  await page.tap('拜访结束')
  await page.tap('确定')
  await page.shows('拜访结束成功')
  expect(salesVisits.visits.get(id)!.status).toBe(visitStatuses.completed)
  // toMatchObject compares the length of arrays too, so the history must have exactly four
  // entries, with the completed visit first.
  expect(regionalLeads.get(lead.id)!).toMatchObject({
    memberId: assignAccountId,
    status: clueStatuses.waiting,
    history: [{ content: '完成线索拜访' }, {}, {}, {}],
  })
})

test('a visit to a lead that is still to come is not over after a mistaken tap', async () => {
  const { id, page } = await showVisit()
  await page.tap('拜访结束')
  // Answers the question that the tap before has opened, so the visit stays below completed and
  // keeps its buttons.
  await page.tap('取消')
  expect(salesVisits.visits.get(id)!.status).toBeLessThan(visitStatuses.completed)
  expect(page.find('.action-bar').exists()).toBe(true)
})
