/*
 * Checks how the cards of a customer's locations survive a reload, and how a location is deleted.
 * The first two tests call `cardsAfterLoad` directly with cards and loaded locations. The last one
 * mounts the tab against the simulated server and looks at the server's records in the end.
 */
import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { salesBook } from '@/api/marketing/crm'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { decideApproval, loseAnswer, person, signInAs } from '@server/testing'
import { salesMarket as salesRecords } from '@server/marketing/salesCustomers'
import { restingPlace } from '@server/marketing/testing'
import { emptyForm } from '@/features/customerBook/customerForm'
import { provideMarket } from '@/features/customerBook/market'
import { salesMarket } from '@/features/customerBook/markets/sales'
import { newLocation, cardsAfterLoad } from './residentLocations'
import TabCustomerAddress from './tabCustomerAddress.vue'

test('keeps what is being changed when the locations are loaded again', () => {
  const at = (address: string, id?: number) => ({ ...newLocation(), id, address })
  const cards = [
    { location: at('typed', 1), isOpen: true },
    { location: at('old', 2), isOpen: false },
    { location: at('new'), isOpen: true },
    { location: at('given up'), isOpen: false },
    { location: at('deleted by a colleague', 4), isOpen: true },
    { location: at('deleted', 5), isOpen: false },
  ]
  // The open card 1 keeps its input and the closed card 2 is replaced. Location 3 comes in as a
  // new card. Open cards that weren't loaded follow at the end, whether they are new or deleted
  // elsewhere, and closed ones are dropped.
  const stored = [at('stored', 1), at('stored', 2), at('added by a colleague', 3)]
  const now = cardsAfterLoad(cards, stored)
  expect(now.map(({ location }) => location.address)).toEqual([
    'typed',
    'stored',
    stored[2].address,
    'new',
    'deleted by a colleague',
  ])
  // It must be the same object, not just an equal one, so that the card being edited isn't
  // exchanged under the user.
  expect(now[0]).toBe(cards[0])
})

test('a location that is being changed has what a colleague has corrected of it meanwhile', () => {
  const known = { ...newLocation(), id: 1, address: '明州路8号', longitude: '121.8', remark: '停车场' }
  const [card] = cardsAfterLoad([], [{ ...known }])
  // Only the remark now differs from the stored location. The address and its coordinates are
  // still as loaded, so they take the colleague's values, while the remark stays 夜里有人 although the
  // colleague changed it too.
  Object.assign(card, { isOpen: true }).location.remark = '夜里有人'
  const corrected = { address: '明州路18号', longitude: '121.9' }
  const [now] = cardsAfterLoad([card], [{ ...known, ...corrected, remark: '车队停车场' }])
  expect(now.location).toEqual({ ...known, ...corrected, remark: '夜里有人' })
})

test('a place where the customer is no longer found goes, also when the first answer got lost', async () => {
  await signInAs(cast.salesperson)
  const customer = salesRecords.customers.find(one => one.accountId === cast.salesperson.memberId)!
  await person(cast.salesperson)(salesBook.submitAddressAudit, restingPlace(customer.id))
  // The approval is found by its title, so the location has to be submitted first.
  decideApproval(`客户常驻地：${customer.name}`)
  const params = reactive({ ...emptyForm('edit').params, customerId: customer.id, canModify: true })
  const page = await mountPage(
    defineComponent(() => {
      provideMarket(salesMarket)
      return () => h('div', h(TabCustomerAddress, { params, provinceCityAreaObj: reactive(newLocation()) }))
    }),
  )
  await page.shows('已通过')
  // The server carries out the first deletion but its answer is lost. The second one therefore
  // asks for a location that is already gone, and must still end in success.
  loseAnswer(/deleteAddress/)
  await page.tap('删除')
  await page.tap('确定')
  await page.shows('网络超时')
  await page.tap('确定') // the question stays after a failure
  await page.shows('删除成功')
  // The card may leave the page a little after the message, hence the polling.
  await expect.poll(() => page.text()).not.toContain('已通过')
  expect(salesRecords.locations.where('customerId', customer.id)).toEqual([])
})
