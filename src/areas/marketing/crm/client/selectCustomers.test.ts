/*
 * Checks which customers the selection page lets the user take and where it leaves the choice. The
 * result is read from storage, under a key that depends on the query the page was opened with.
 * `fleets` supplies customers by their order in the server's list, and `choose` taps them by name
 * and confirms.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import { storage } from '@/device/storage'
import { shownModals, shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { salesMarket } from '@server/marketing/salesCustomers'
import { signInAs } from '@server/testing'
import SelectCustomers from './selectCustomers.vue'

/**
 * Signs in as well, so tests that begin with it need no sign-in of their own.
 */
const fleets = async () => {
  await signInAs(cast.salesperson)
  return (await salesBook.getCustomerList({ customerCate: 2, pageNum: 1, pageSize: 20 })).list
}

/** Opens the page, taps the customers one after the other and confirms. */
async function choose(query: Record<string, string>, names: string[]) {
  // The query comes last, so a caller can override the category.
  const page = await mountPage(SelectCustomers, { customerCate: '2', ...query })
  for (const name of names) {
    // Looked up again for each name, because a tap may redraw the list.
    const cards = page.findAll('article')
    await cards.find(one => one.get('h2').text().startsWith(name))!.trigger('click')
  }
  await page
    .findAll('button')
    .find(one => one.text().startsWith('确定'))!
    .trigger('click')
  await flushPromises()
}

it('takes several fleets for a fleet list, but none that it has', async () => {
  const [first, second, third] = await fleets()
  // The first fleet is in `selectedInfo` already. It is tapped like the others, but two of the
  // three taps count.
  await choose({ selectedInfo: String(first.id), needAdd: '1' }, [first.name, second.name, third.name])
  expect(storage.get('subFleets')).toMatchObject([{ id: second.id }, { id: third.id }])
})

it('takes one customer for everybody else, and asks before it replaces the target of a plan', async () => {
  const [first, second] = await fleets()
  await choose({}, [first.name, second.name])
  // Without `needAdd` a second tap moves the choice, so the last customer tapped is the one
  // stored.
  expect(storage.get('selectdCeneCustomer')).toMatchObject({ id: second.id, name: second.name })

  const row = { urlType: '3', subIndex: '-1', isRadio: '1', filterInfo: '1' }
  await choose(row, [first.name])
  // Still empty, because the page waits for the answer to its question before it writes.
  expect(storage.get('activeData')).toBe('')
  shownModals[0].answer(true)
  await flushPromises()
  // The address carries '3' and '-1' as text; they are stored as numbers.
  const choice = { activeIndex: 3, subIndex: -1, id: first.id, name: first.name }
  expect(storage.get('activeData')).toEqual(choice)
})

it('takes no customer whom a search for another one hides', async () => {
  const [, second] = await fleets()
  const page = await mountPage(SelectCustomers, { customerCate: '2' })
  // There has to be more than one card first, or the single card further down would not prove that
  // the search has worked.
  await expect.poll(() => page.findAll('article').length).toBeGreaterThan(1)
  await page.findAll('article')[0].trigger('click')
  await page.get('input').setValue(second.name)
  // Key code 13 is Enter, which starts the search.
  await page.get('input').trigger('keypress', { keyCode: 13 })
  await expect.poll(() => page.findAll('article').length).toBe(1)
  await page.tap('确定')
  // The first customer was tapped but is no longer listed, so confirming counts as having chosen
  // nobody.
  expect(shownToast.value?.message).toBe('请选择客户')
  expect(storage.get('selectdCeneCustomer')).toBe('')
})

it('tells whoever has no customer yet where to begin, but not whoever finds none', async () => {
  await signInAs(cast.salesperson)
  // Empties the server's list before the page loads, so that the page has no customer to show
  // without any search.
  for (const { id } of salesMarket.customers.all()) salesMarket.customers.remove(id)
  const page = await mountPage(SelectCustomers)
  await page.shows('暂无客户，请先新建客户')
  await page.get('input').setValue('恒远')
  await page.get('input').trigger('keypress', { keyCode: 13 })
  // With a search text an empty list only means no match, and the advice to create a customer
  // would mislead.
  await expect.poll(() => page.text()).not.toContain('请先新建客户')
})

it('tells why a customer that is listed already does not take the tap', async () => {
  const [first] = await fleets()
  // Here `filterInfo` carries the id of a customer that was chosen earlier. He stays visible, and
  // the tap explains itself.
  const page = await mountPage(SelectCustomers, { customerCate: '2', filterInfo: String(first.id) })
  await expect.poll(() => page.card(first.name)).toBeTruthy()
  await page.card(first.name).trigger('click')
  await page.shows('该客户已选择')
})
