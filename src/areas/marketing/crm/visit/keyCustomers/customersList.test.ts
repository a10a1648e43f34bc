/*
 * Plays the choosing and listing of key customers through mounted pages that work against the demo
 * server. A request through `person` changes the server's data without the page knowing, so a test
 * can let the page act on an outdated list. The tests then compare what the page shows with what
 * the server holds, mostly by polling, since answers arrive later than taps.
 */
import { flushPromises } from '@vue/test-utils'
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { getRecommendCustomerList, keyKinds, postRecommendCustomer } from '@/api/marketing/keyCustomers'
import { shownModals } from '@/runtime/feedback'
import { lookElsewhere, mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { keyCustomers } from '@server/marketing/keyCustomers'
import { salesUnits } from '@server/marketing/salesOrganisation'
import { person, signInAs } from '@server/testing'
import CustomersList from './customersList.vue'
import ProvinceCustomers from './provinceCustomers.vue'

test('customers stay ticked when one of them has been chosen elsewhere meanwhile', async () => {
  await signInAs(cast.provinceManager)
  // The page takes its month as a timestamp in milliseconds, while the requests below name it as
  // YYYYMM.
  const page = await mountPage(CustomersList, { type: '1', buyMonth: String(Date.now()) })
  // Only boxes inside an article count, which leaves out the box that ticks all customers.
  const ticks = (state: string) => page.findAll(`article [role=checkbox][aria-checked=${state}]`).length
  // The list has to be loaded before its rows are counted, and enough of them must be left once
  // one is taken away.
  await expect.poll(() => ticks('false')).toBeGreaterThan(2)
  const count = ticks('false')
  await page.findAll('[role=checkbox]').at(-1)!.trigger('click') // "全选"
  expect(ticks('true')).toBe(count)

  // The first of the ticked customers is the one that gets chosen behind the page's back.
  const [{ id }] = page.findAllComponents({ name: 'KeyCustomerCard' }).map(one => one.props('data'))
  const month = dayjs().format('YYYYMM')
  await person(cast.provinceManager)(postRecommendCustomer, {
    type: keyKinds.important,
    month,
    visitPlanCustomerIdList: [id],
  })
  // This tap brings the message about the changed choice. With 5 rows, 4 stay ticked, and only the
  // second tap below stores those 4.
  await page.tap('确定')
  await page.shows('所选客户有变动')
  await expect.poll(() => ticks('true')).toBe(count - 1)
  // Counted after the request from elsewhere, so that its record isn't taken for one that the page
  // has added.
  const before = keyCustomers.all().length
  await page.tap('确定')
  await expect.poll(() => keyCustomers.all()).toHaveLength(before + count - 1)
})

test('a chosen filter counts what is left after a refusal, and keeps the ticks', async () => {
  await signInAs(cast.provinceManager)
  const page = await mountPage(CustomersList, { type: '1', buyMonth: String(Date.now()) })
  const rows = () => page.findAllComponents({ name: 'KeyCustomerCard' }).map(one => one.props('data'))
  await expect.poll(() => rows().length).toBeGreaterThan(2)
  const [filter] = page.getComponent({ name: 'PickSheet' }).props('items')
  page.getComponent({ name: 'PickSheet' }).vm.$emit('confirm', filter)
  // Both numbers are read anew in each poll, so this waits until the heading agrees with the rows
  // on the page.
  await expect.poll(() => page.text().includes(`(${rows().length}家)`)).toBe(true)
  const before = rows()
  await page.findAll('[role=checkbox]').at(-1)!.trigger('click') // "全选"
  await person(cast.provinceManager)(postRecommendCustomer, {
    type: keyKinds.important,
    month: dayjs().format('YYYYMM'),
    visitPlanCustomerIdList: [before[0].id],
  })
  await page.tap('确定')
  // The refused submission loads the list again without the customer who was chosen elsewhere.
  // With 5 rows before, 4 remain, the heading says 4, and all 4 are ticked.
  await expect.poll(() => rows()).toHaveLength(before.length - 1)
  expect(page.text()).toContain(`(${before.length - 1}家)`)
  expect(page.findAll('article [role=checkbox][aria-checked=true]')).toHaveLength(before.length - 1)
})

test('the head of two branches finds the provinces of both', async () => {
  keyCustomers.all() // makes the demo data before a branch changes its head
  const south = salesUnits.find(one => one.name === '华南分公司')!
  // Gives the head a second branch besides his own, so that the filter must offer provinces of
  // both.
  salesUnits.update(south.id, { managerIds: [cast.branchHead.memberId] })
  await signInAs(cast.branchHead)
  const buyMonth = String(dayjs().subtract(1, 'month').valueOf())
  const page = await mountPage(CustomersList, { type: '2', buyMonth })
  const offered = () => page.getComponent({ name: 'PickSheet' }).props('items')
  const names = ['浙江省区', '两广省区'].map(name => expect.objectContaining({ name }))
  // The filter may offer more than these two, and in another order.
  await expect.poll(() => offered()).toEqual(expect.arrayContaining(names))
})

test('the button that takes a customer from the list does not open his plan, too', async () => {
  const zhou = person(cast.provinceManager)
  const month = dayjs().format('YYYYMM')
  // A page of one is enough, as the test needs just one customer in the list of the month to have
  // something to remove.
  const { list } = await zhou(getRecommendCustomerList, {
    type: keyKinds.important,
    buyMonth: month,
    pageNum: 1,
    pageSize: 1,
  })
  await zhou(postRecommendCustomer, {
    type: keyKinds.important,
    month,
    visitPlanCustomerIdList: [list[0].id],
  })
  await signInAs(cast.provinceManager)
  const page = await mountPage(ProvinceCustomers)
  await vi.waitFor(() => page.get('[aria-label=移除]'))
  await page.get('[aria-label=移除]').trigger('click')
  await expect.poll(() => shownModals.at(-1)?.title).toBe('移除提示')
  // Lets a navigation that the same tap might have started finish first. Without this, the path
  // would be compared too early to notice it.
  await flushPromises()
  expect(testRouter.currentRoute.value.path).not.toContain('monthPlan')
})

test('whoever is back from choosing after midnight sees the month that he has chosen for', async () => {
  vi.setSystemTime('2026-12-31 23:58')
  await signInAs(cast.provinceManager)
  const page = await mountPage(ProvinceCustomers)
  await page.shows('2026年12月')
  // Four minutes pass and the year changes, but this kind of return keeps December. Only the
  // return through `switchApps` below moves the page on to January.
  await lookElsewhere(() => vi.setSystemTime('2027-01-01 00:02'))
  expect(page.text()).toContain('2026年12月')
  await switchApps()
  await page.shows('2027年01月')
})
