/*
 * Checks the to-do tabs of managers and consultants against the records of the test server. Tests
 * mount the list for one role, act on its cards or sheets, and compare the page with `leads`,
 * which they also change directly to imitate other people's work. `shareOut` and `openTransfers`
 * bring the page to the point where a decision is due. Several tests hold back or lose an answer,
 * to see what the page shows in between and whether a second attempt works.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { agreeAndRejct, stages } from '@/api/digitalMarketing/leads'
import type { PendingClueItem } from '@/api/digitalMarketing/pending'
import Distribution from '@/areas/digitalMarketing/components/distribution.vue'
import { signInWithoutRole } from '@/areas/digitalMarketing/components/testing'
import { EventBus } from '@/runtime/emitter'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import { storeCast } from '@server/digitalMarketing/cast'
import { stateOf, type Lead } from '@server/digitalMarketing/lead'
import { leads } from '@server/digitalMarketing/records'
import { intercept, loseAnswer, signInAs } from '@server/testing'
import Todos from './index.vue'

test('a manager whose role comes late sees what waits for him', async () => {
  const roleComes = await signInWithoutRole(cast.provinceManager)
  const page = await mountPage(Todos)
  await roleComes()
  // The number of waiting leads follows the name of the tab. Asking for a digit from 1 to 9 keeps
  // the test waiting while there is no count or a zero.
  await expect.poll(() => page.texts('[role=tab]')[0]).toMatch(/^待分配[1-9]/)
  await page.shows('下发时间')
})

/** The sheet with all leads that wait for somebody, all of them for one consultant. */
async function shareOut() {
  await signInAs(cast.provinceManager)
  const page = await mountPage(Todos)
  // Takes the last checkbox whose text contains the name, and throws while there is none, so
  // `vi.waitFor` below can repeat it until the list has loaded.
  async function tick(name: string) {
    await page
      .findAll('[role=checkbox]')
      .findLast(one => one.text().includes(name))!
      .trigger('click')
    await flushPromises()
  }
  await vi.waitFor(() => tick('全选'))
  await page.tap('分配')
  await tick(cast.salesperson.name)
  await page.tap('平均分配')
  // Gathered before anything is confirmed, so leads that a test adds later are not among them.
  const waiting = leads.all(one => one.storeId === '1' && stateOf(one) === 'wait')
  return { page, waiting }
}
/**
 * Reads the leads again by their ids, so it sees the owner in the records now, not the one they
 * had when they were gathered.
 */
const expectHandedOut = (some: Stored<Lead>[]) =>
  expect(some.map(one => leads.get(one.id)!.ownerId)).toEqual(some.map(() => cast.salesperson.memberId))

test('the leads in the sheet are handed out in the end, though the list has reloaded behind it', async () => {
  const { page, waiting } = await shareOut()
  // With its answer lost, the first confirmation leaves the sheet open for the second one below.
  loseAnswer(/assign\/clue/)
  await page.tap('确认')
  // The copy leaves out the id so that it is stored as a lead of its own. Seeing it on the page
  // proves that the list has reloaded before the second confirmation.
  const { id: _id, ...lead } = waiting[0]
  leads.insert({ ...lead, name: '刚到的' })
  await switchApps()
  await page.shows('刚到的')
  await page.tap('确认')
  await page.shows('线索分配成功')
  expectHandedOut(waiting)
})

test('where somebody else has handed out one of the leads, the sheet closes, and the list shows the others', async () => {
  const { page, waiting } = await shareOut()
  const sheet = page.getComponent(Distribution)
  // Goes straight to the records, so the open sheet still counts this lead as waiting when it is
  // confirmed.
  leads.update(waiting[0].id, { ownerId: storeCast.secondConsultant.memberId, stage: stages.assigned })
  await page.tap('确认')
  await expect.poll(() => sheet.props('show')).toBe(false)
  // One card fewer means that the others are still unassigned: the assignment was refused as a
  // whole, not carried out in part.
  await expect.poll(() => page.findAll('article').length).toBe(waiting.length - 1)
})

test('who comes back to the tab finds the leads where they were, while they load again and after', async () => {
  const { id: ownerId } = await signInAs(cast.salesperson)
  // Adds three copies of each of the consultant's leads to make the list long enough for its size
  // to matter.
  for (const { id: _, ...lead } of leads.all(one => one.ownerId === ownerId))
    for (const name of ['甲', '乙', '丙']) leads.insert({ ...lead, name })
  const page = await mountPage(Todos)
  const cards = () => page.findAll('article').length
  await expect.poll(cards).toBeGreaterThan(0)
  const before = cards()
  const sizes: number[] = []
  intercept(url => {
    // Notes how many rows each request asks for, or 0 if it doesn't say. The promise never
    // settles, so the page stays in the middle of its reload.
    sizes.push(Number(/pageSize=(\d+)/.exec(url)?.[1] ?? 0))
    return new Promise(() => {})
  })
  EventBus.emit('onshow')
  // One request has to cover at least as many cards as are shown, or the reload would shorten the
  // list and lose the reader's place.
  await expect.poll(() => Math.max(...sizes)).toBeGreaterThanOrEqual(before)
  expect(cards()).toBe(before)
})

test('a lead that has paid its deposit isn’t said to wait for somebody to take it', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Todos)
  await vi.waitFor(() => page.tap(page.findAll('[role=tab]')[1].text()))
  const { name } = leads.find(one => one.stage === stages.signed)!
  await page.shows(`${name} 已下定`)
})

test('who calls a buyer for a revisit is told to the server with his lead', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Todos)
  await page.shows('回访待办')
  await page.tab('回访待办').trigger('click')
  await page.shows('应回访时间')
  const [card] = page.findAll('article')
  await card.get('button').trigger('click')
  // Takes the first argument of the first event. Looking up its id in the records and finding that
  // name on the card shows that the right lead was passed on.
  const [[lead]] = page.getComponent(Todos).emitted<[PendingClueItem]>('callPhone')!
  expect(card.text()).toContain(leads.get(lead.id)!.name)
})

async function openTransfers() {
  await signInAs(cast.provinceManager)
  const page = await mountPage(Todos)
  await page.shows('转推审批')
  await page.tab('转推审批').trigger('click')
  await page.shows('同意')
  return page
}

test('a decision on a transfer shows that it is on its way', async () => {
  const page = await openTransfers()
  let answer = () => {}
  // Holds the decision back until `answer` is called. It then resolves to `undefined`, as for
  // requests that are not intercepted.
  intercept(url =>
    url.includes(agreeAndRejct.path) ? new Promise<void>(resolve => (answer = resolve)) : undefined,
  )
  await page.tap('同意')
  // Not awaited, because the loading message has to be seen while the request is still open.
  void page.tap('确定')
  await expect.poll(() => document.body.textContent).toContain('加载中')
  answer()
  await expect.poll(() => document.body.textContent).not.toContain('加载中')
})
