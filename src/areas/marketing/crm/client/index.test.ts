/*
 * Drives the customer list through its visible buttons and cards, and checks the requests it
 * sends, what it leaves in storage and where it leads. `openList` signs in, starts recording
 * requests and then mounts the page; `openAllocation` takes that page on to choosing customers in
 * the pool. Expected customers are fetched through the same API that the tests import, so no names
 * are fixed here. Tests that change server data for the first display do so before mounting.
 */
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { describe, expect, it } from 'vitest'
import { customerStatuses } from '@/api/customerBook'
import { salesBook } from '@/api/marketing/crm'
import { storage } from '@/device/storage'
import { shownModals, shownToast } from '@/runtime/feedback'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { salesMarket } from '@server/marketing/salesCustomers'
import { intercept, leaveNull, loseAnswer, person, signInAs } from '@server/testing'
import CustomerList from './index.vue'

const salesman = cast.salesperson
const manager = cast.provinceManager

/**
 * Recording starts before the page is mounted, so its first requests count as well. Each is kept
 * under the last segment of its URL, with an empty object for a missing body. The callback returns
 * nothing, which lets the request go on to the server.
 */
async function openList(actor: Actor, query: Record<string, string> = {}) {
  await signInAs(actor)
  const asked: { name: string; params: any }[] = []
  intercept((url, { body }) => {
    asked.push({ name: url.split('/').at(-1)!, params: JSON.parse(String(body ?? '{}')) })
  })
  const page = await mountPage(CustomerList, query)
  const tap = async (text: string) => {
    const found = page.findAll('button, [role=tab], [role=checkbox], [role=option]')
    // The whole text must match, so '分配' does not hit '分配客户'. Of several matches the first in the
    // document is clicked, and a missing one throws.
    await found.find(one => one.text() === text)!.trigger('click')
    await flushPromises()
  }
  const tapCustomer = async (name: string) => {
    const cards = page.findAll('article')
    await cards.find(one => one.get('h2').text().startsWith(name))!.trigger('click')
    await flushPromises()
  }
  // Gives the latest request of that name, or undefined if there was none.
  const lastQuery = (name: string) => asked.findLast(one => one.name === name)?.params
  return { page, tap, tapCustomer, lastQuery }
}

const everything = { pageNum: 1, pageSize: 500 }
const ownCustomers = async () => {
  await signInAs(salesman)
  const { list } = await salesBook.getCustomerList(everything)
  // A phone without asterisks, or no phone at all, makes a customer free; a masked one such as
  // 138****0000 marks a waiting order.
  return {
    free: list.find(one => !one.phone?.includes('*'))!,
    withOrder: list.find(one => one.phone?.includes('****'))!,
  }
}

it('searches and filters each tab by itself', async () => {
  const { page, tap, lastQuery } = await openList(salesman)
  await page.get('input[type=search]').setValue('物流')
  await page.get('input[type=search]').trigger('keypress', { keyCode: 13 })
  await tap('筛选')
  await tap('车队客户')
  await tap('P类')
  await tap('V类')
  await tap('确定')
  // The two ticked types travel as one string joined by a comma, while the search text is kept
  // beside them.
  expect(lastQuery('getCustomerList')).toEqual({
    nameOrPhone: '物流',
    customerCates: '2',
    types: '12,13',
    pageNum: 1,
    pageSize: 20,
  })
  await tap('区域客户池')
  // The pool takes over the search text but not the category or types, as `toEqual` would fail on
  // these extra keys. The page number is left open.
  expect(lastQuery('getCustomerPoolList')).toEqual({
    nameOrPhone: '物流',
    pageNum: expect.any(Number),
    pageSize: 20,
  })
})

it('says that nobody knows where a customer comes from', async () => {
  const { free } = await ownCustomers()
  salesMarket.customers.update(free.id, { source: '' })
  const { page } = await openList(salesman)
  const card = page.card(free.name)
  expect(card!.text()).toMatch(/来源：暂无/)
})

it('names the former owner of a customer in the pool that has none', async () => {
  const { page, tap } = await openList(salesman)
  await tap('区域客户池')
  const { list } = await salesBook.getCustomerPoolList(everything)
  const ownerLabel = (status: number) => {
    const { name } = list.find(one => one.customerStatus === status)!
    const card = page.card(name)
    // The optional group takes the longer label where it is present, so '历史责任人' is not cut down to
    // '责任人'.
    return card!.text().match(/(历史)?责任人/)![0]
  }
  const { owned, unowned } = customerStatuses
  expect([ownerLabel(owned), ownerLabel(unowned)]).toEqual(['责任人', '历史责任人'])
})

describe('a tap on a customer', () => {
  // Each row holds the query of the page, the storage keys it must fill, and the goal. The values
  // name entries of `values` below, because the customer is known only once the test runs.
  it.each([
    [{}, {}, '/marketing/crm/client/customDetail'],
    [{ onclikItem: 'isAddVisit' }, { visitData: 'customer' }, '/marketing/crm/visit/comm/details'],
    [{ onclikItem: 'addVisit' }, { visitData: 'customer' }, 'back'],
    [{ urlType: '2', onclikItem: 'other' }, { activeData: 'choice' }, 'back'],
  ])('for a page that wants %j leaves %j', async (query, left, goal) => {
    const { free } = await ownCustomers()
    const { tapCustomer } = await openList(salesman, query as Record<string, string>)
    await tapCustomer(free.name)
    // `activeIndex` follows `urlType`: '2' gives 2 here, and '0' gives 0 in the test of replacing
    // a customer.
    const values = { customer: free, choice: { id: free.id, name: free.name, activeIndex: 2 } }
    for (const [key, value] of Object.entries(left))
      expect(storage.get(key)).toEqual(values[value as keyof typeof values])
    // For 'back' only the storage is checked, not the route.
    if (goal !== 'back') expect(testRouter.currentRoute.value.path).toBe(goal)
  })

  it('with a waiting hotline order leads to the visits, whatever the page wants', async () => {
    const { withOrder } = await ownCustomers()
    const { tapCustomer } = await openList(salesman, { onclikItem: 'addVisit' })
    await tapCustomer(withOrder.name)
    // Checked while the dialog is still open: with `addVisit` a free customer would have been
    // stored by now.
    expect(storage.get('visitData')).toBe('')
    shownModals[0].answer(true)
    await flushPromises()
    expect(testRouter.currentRoute.value.fullPath).toBe('/marketing/crm/visit/index?search400=1')
  })

  it('can be taken back before another customer is replaced', async () => {
    const { free } = await ownCustomers()
    const { tapCustomer } = await openList(salesman, { urlType: '0', changeFale: '1' })
    // The refusal has to come first. A confirmed choice would stay in storage and spoil the check
    // for an empty one.
    for (const [isConfirmed, handedBack] of [
      [false, ''],
      [true, expect.objectContaining({ id: free.id, activeIndex: 0 })],
    ]) {
      await tapCustomer(free.name)
      shownModals[0].answer(isConfirmed)
      await flushPromises()
      expect(storage.get('activeData')).toEqual(handedBack)
    }
  })
})

/** A manager chooses among the few customers of the pool that he has searched for: this DOM would draw all hundreds. */
async function openAllocation() {
  const opened = await openList(manager)
  const nameOrPhone = '建'
  const search = opened.page.get('input[type=search]')
  await search.setValue(nameOrPhone)
  await search.trigger('keypress', { keyCode: 13 })
  await opened.tap('区域客户池')
  await opened.tap('分配客户')
  // Asks for the same search as the page, but in one large page, so that `list` also holds matches
  // the page has not loaded yet.
  const { list } = await salesBook.getCustomerPoolList({ ...everything, nameOrPhone })
  /** Taps the button of the open sheet, and waits for the answer. */
  async function allocate(answer: string) {
    // Looks only inside the dialog, because the page behind it has a '分配' button of its own, which
    // opens the sheet.
    const buttons = opened.page.findAll('[role=dialog] button')
    await buttons.find(one => one.text() === '分配')!.trigger('click')
    // Polls, as the answer may arrive later than the click. Successive calls should expect
    // different messages, or a toast left from before could satisfy the second.
    await expect.poll(() => shownToast.value?.message).toBe(answer)
  }
  return { ...opened, allocate, list, free: list.filter(one => one.canSelected) }
}

it('lets managers allocate the customers that can be, and starts anew after a search', async () => {
  const { page, tap, tapCustomer, lastQuery, allocate, list, free } = await openAllocation()
  await tap('分配')
  expect(shownToast.value?.message).toBe('请选择需要分配的客户')

  const taken = list.find(one => !one.canSelected)!
  await tap('全选')
  // Tapping a customer that cannot be allocated gives a message and leaves the count at
  // `free.length`.
  await tapCustomer(taken.name)
  expect(shownToast.value?.message).toContain('暂不能分配')
  const ticked = () => page.findAll('article [aria-checked=true]').length
  expect(ticked()).toBe(free.length)
  await tap('全选')
  expect(ticked()).toBe(0)

  // Ticks everything again and leaves the tab for a moment: the selection must not survive the
  // change.
  await tap('全选')
  await tap('我的客户')
  await tap('区域客户池')
  expect(ticked()).toBe(0)

  const [first, second] = free
  await tapCustomer(first.name)
  await tapCustomer(second.name)
  await tap('分配')
  // No account manager is chosen yet, so this is refused, and the sheet stays open for the choice
  // that follows.
  await allocate('请选择客户经理')
  await page.get('[role=dialog] [role=option]').trigger('click')
  await allocate('操作成功')
  // The array must match in length and order, so neither the earlier full selection nor any other
  // customer may slip into the request.
  expect(lastQuery('submitCustomerAssignAudit').toAssignCustomers).toMatchObject([
    { customerId: first.id },
    { customerId: second.id },
  ])
})

it('allocates in the end, though the answer got lost and the list has reloaded behind the sheet', async () => {
  const { page, tap, tapCustomer, allocate, free } = await openAllocation()
  await tapCustomer(free[0].name)
  await tapCustomer(free[1].name)
  await tap('分配')
  await page.get('[role=dialog] [role=option]').trigger('click')
  loseAnswer(/submitCustomerAssignAudit/)
  await allocate('网络超时')
  // The return reloads the list and clears its ticks. The sheet must hold its own copy of the two
  // customers, or the second attempt would have nothing to send.
  await switchApps()
  await expect.poll(() => page.findAll('article [aria-checked=true]').length).toBe(0)
  expect(page.get('[role=dialog]').text()).toContain('选中了2个客户')
  await allocate('操作成功')
})

it('allocates the others after a refusal, if a colleague has asked for one of them meanwhile', async () => {
  const { page, tap, tapCustomer, lastQuery, allocate, free } = await openAllocation()
  // Leaves out customers already in the charge of the colleague who is about to apply for the
  // first one.
  const [first, second] = free.filter(one => one.chargePerson !== cast.thirdSalesperson.name)
  await tapCustomer(first.name)
  await tapCustomer(second.name)
  await tap('分配')
  await page.get('[role=dialog] [role=option]').trigger('click')
  // Sent as the colleague while the manager's sheet is open, so the page has offered this customer
  // before the application exists.
  await person(cast.thirdSalesperson)(salesBook.submitCustomerApplyChargeAudit, {
    toAssignCustomers: [{ customerId: first.id, name: first.name }],
    applyType: 'charge',
  })
  await allocate(`${first.name}已有申请在审批中，不能分配`)
  await page.get('[role=dialog] [aria-label=关闭]').trigger('click')
  // Opening the sheet again shows what the refusal left selected: of the two customers only the
  // second, without another tap on a card.
  await tap('分配')
  expect(page.get('[role=dialog]').text()).toContain('选中了1个客户')
  await allocate('操作成功')
  expect(lastQuery('submitCustomerAssignAudit').toAssignCustomers).toMatchObject([{ customerId: second.id }])
})

it('has its filters in their places before their options are there', async () => {
  // A fresh store keeps options loaded by earlier tests from filling the filters.
  setActivePinia(createPinia())
  await signInAs(salesman)
  // Requests whose URL contains these letters get a promise that never settles, so their options
  // stay out for the whole test; the others pass.
  intercept(url => (url.includes('ict') ? new Promise(() => {}) : undefined))
  const page = await mountPage(CustomerList)
  const filters = page.texts('.filter-row button')
  expect(filters).toEqual(['客户类型', '客户分类', '客户分级', '筛选'])
})

it('shows nothing for a place or a phone that a server has left null', async () => {
  await signInAs(salesman)
  leaveNull('provinceName', 'cityName', 'phone')
  const page = await mountPage(CustomerList)
  // An empty list would contain no 'null' either, so cards must be there before the text proves
  // anything. The same holds for the pool below.
  expect(page.findAll('article').length).toBeGreaterThan(0)
  expect(page.text()).not.toContain('null')
  await page.tab('区域客户池').trigger('click')
  await flushPromises()
  expect(page.findAll('article').length).toBeGreaterThan(0)
  expect(page.text()).not.toContain('null')
})
