/*
 * Types into a mounted customer form and checks what `useFirstContact` copies between the customer
 * and his first contact. The table's cases depend on the order of typing, because the watcher
 * compares the contact with the values before each change. The last test goes the other way, from
 * the contact's number to the customer's.
 */
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { customerCates } from '@/api/customerBook'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { newContact } from './customerForm'
import type { Market } from './market'
import { salesMarket } from './markets/sales'
import { tenantMarket } from './markets/tenant'
import { mountForm } from './testing'

const phone = '13866667777'
type Typed = [whose: 'customer' | 'contact', field: string, text: string]
const himself: Typed[] = [
  ['customer', 'name', '钱多多'],
  ['customer', 'phone', phone],
]
const hisWife: Typed[] = [
  ['contact', 'name', '钱太太'],
  ['contact', 'phone', '13711111111'],
]

test.each<[string, Market<any>, string, Typed[], contact: object]>([
  ['a new person is his own contact', salesMarket, customerCates.person, himself, { name: '钱多多', phone }],
  [
    'whom a new authority names is its contact',
    tenantMarket,
    customerCates.government,
    [['customer', 'concatName', '何静'], himself[1]],
    { name: '何静', phone },
  ],
  [
    'somebody else who is entered as the contact stays when the customer is corrected',
    salesMarket,
    customerCates.person,
    [...himself, hisWife[0], ['customer', 'name', '钱多']],
    { name: '钱太太', phone },
  ],
  [
    'somebody else who is entered before the customer keeps the own number',
    salesMarket,
    customerCates.person,
    [...hisWife, ...himself],
    { name: '钱太太', phone: '13711111111' },
  ],
])('%s', async (_, market, category, typed, contact) => {
  await signInAs(cast.salesperson)
  const { form } = await mountForm(market, 'add', category)
  form.params.contactInfos = [newContact()]
  for (const [whose, field, text] of typed) {
    Object.assign(whose === 'customer' ? form : form.params.contactInfos[0], { [field]: text })
    // Each entry needs its own flush. Typed together, the third case would find a contact named
    // 钱太太 while the former name is still empty, and the phone would not be copied.
    await nextTick()
  }
  expect(form.params.contactInfos).toMatchObject([contact])
})

test("a contact's corrected number corrects the customer's own, unless he has another", async () => {
  await signInAs(cast.salesperson)
  const { form, takeContactPhone } = await mountForm(tenantMarket, 'add', customerCates.person)
  for (const typed of ['13705711111', '13705712222']) {
    takeContactPhone(typed)
    expect(form.phone).toBe(typed)
  }
  // This differs from the last number copied, 13705712222, so the contact's next number no longer
  // replaces it.
  form.phone = '13705713333'
  takeContactPhone('13705714444')
  expect(form.phone).toBe('13705713333')
})
