import { sum } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { todayClueNum } from '@/api/digitalMarketing/leadLists'
import { signInWithoutRole } from '@/areas/digitalMarketing/components/testing'
import { searchText } from '@/features/search/useSearchPage'
import { lookElsewhere, mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import type { Lead } from '@server/digitalMarketing/lead'
import { leads } from '@server/digitalMarketing/records'
import { intercept, signInAs } from '@server/testing'
import TodayLeads from '@/areas/digitalMarketing/clue/todayClue/index.vue'
import PrivateLeads from './index.vue'

test('a consultant whose role comes late is offered his own states', async () => {
  const roleComes = await signInWithoutRole(cast.salesperson)
  const page = await mountPage(PrivateLeads)
  const first = () => page.texts('[role=tab]')[1]
  expect(first()).toBe('待分配')
  await roleComes()
  await expect.poll(first).not.toBe('待分配')
})

test('what was searched for on the search page stands above the list', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(PrivateLeads)
  const searches = () => page.findAll('input[type=search]').length
  await lookElsewhere(() => searchText().set({ text: '钱' }))
  expect(searches()).toBe(1)
})

test("each of today's leads stands in one of the tabs", async () => {
  await signInAs(cast.provinceManager)
  const page = await mountPage(TodayLeads)
  const counts = () => page.findAll('[role=tab] .count').map(count => Number(count.text()))
  await expect.poll(() => counts().length).toBeGreaterThan(0)
  const [all, ...others] = counts()
  expect(sum(others)).toBe(all)
})

test("today's tabs have no numbers where the server counts nothing", async () => {
  await signInAs(cast.provinceManager)
  intercept(url => (url.includes(todayClueNum.path) ? Response.json({ code: 200, data: {} }) : undefined))
  const page = await mountPage(TodayLeads)
  await expect.poll(() => page.findAll('article').length).toBeGreaterThan(0)
  expect(page.texts('[role=tab]').slice(0, 3)).toEqual(['全部', '待分配', '待跟进'])
})

test.each([
  ['his own lead', 'false', PrivateLeads],
  ['his own lead', 'false', TodayLeads],
  ["a consultant's", 'true', TodayLeads],
])('a manager who also sells opens %s, only to look at it: %s', async (whose, ismanager, view) => {
  const { id: ownerId } = await signInAs(cast.provinceManager)
  const page = await mountPage(view)
  const cardOf = (name: string) =>
    page.findAll('article').find(card => card.get('h2').text().startsWith(name))
  const isSought = (lead: Lead) => (lead.ownerId === ownerId) === (whose === 'his own lead')
  const lead = await vi.waitUntil(() => leads.find(one => isSought(one) && Boolean(cardOf(one.name))))
  await cardOf(lead.name)!.trigger('click')
  const query = { id: String(lead.id), ismanager }
  await expect.poll(() => testRouter.currentRoute.value.query).toEqual(query)
})
