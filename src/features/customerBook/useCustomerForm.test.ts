/*
 * Exercises the customer form as a page would use it: sign in, mount the form for a category, take
 * a loaded customer, then read the form, its complaint or its request. The first tests use a small
 * handmade market, to show that the form follows the definition it is given, and they control when
 * the field rules arrive or fail. The later ones run the real markets with customers from the
 * server's books.
 */
import { omit, uniqBy } from 'es-toolkit'
import { expect, test } from 'vitest'
import { customerBookAt, dictionariesOf } from '@/api/customerBook'
import { photoStores } from '@/api/uploads'
import { demoCustomerId } from '@/api/earlierCustomers'
import { shownLoadings, shownToast } from '@/runtime/feedback'
import { cast, type Actor } from '@server/core/cast'
import { internationalCast } from '@server/gcustomer/cast'
import { internationalMarket as internationalBook } from '@server/gcustomer/customers'
import type { Market as Book } from '@server/marketing/customerBook/market'
import { changesOf } from '@server/marketing/customerBook/saving'
import { salesMarket as salesBook } from '@server/marketing/salesCustomers'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantMarket as tenantBook } from '@server/tenantMarketing/customers'
import { intercept, signInAs } from '@server/testing'
import type { Market } from './market'
import { internationalMarket } from './markets/international'
import { salesMarket } from './markets/sales'
import { tenantMarket } from './markets/tenant'
import { mountForm } from './testing'

const api = customerBookAt('api/small')

/** A market with one category, texts of its own, and its tabs out of order. */
const market: Market = {
  list: salesMarket.list,
  explainsInDialog: () => true,
  root: '/gcustomer',
  api,
  photos: photoStores.tenants,
  dictionarySource: dictionariesOf(api),
  categories: [{ code: '5', name: '政府客户' }],
  ownFields: {},
  formOnlyFields: {},
  blankCompanyFacts: () => ({}),
  dictionaries: ['customerSource'],
  entryText: entry => entry.dicValue,
  requirable: { name: ['5'] },
  checks: [{ field: 'name', ifRequired: true, fails: form => !form.name, text: '请输入政府名称' }],
  // A check is skipped for a locked field, so the name has to stay open for its check to fail.
  isLocked: () => false,
  levelOf: () => '',
  levelCriteria: [],
  mergeable: [],
  results: () => ({}),
  // Comes back in the last expectation of the first test, which shows that the market adds its own
  // part to the request.
  request: () => ({ concatName: '何静' }),
  tabs: {
    add: {
      list: [
        { navIndex: 1, name: '联系人', pane: 'tabContacts' },
        { navIndex: 3, name: '用户标签', pane: 'tabUserTag' },
        { navIndex: 2, name: '客户地址', pane: 'tabCustomerAddress' },
      ],
      checked: ['tabContacts'],
    },
    edit: { list: [], checked: [] },
  },
  contacts: { rows: [], checks: () => [] },
}

test('follows a market by its definition alone', async () => {
  await signInAs(cast.salesperson)
  // The rules travel as JSON text inside a dictionary entry. This one makes the name required for
  // category 5.
  const rules = [{ dicCode: 5, dicValue: '[{"property":"name","required":true}]' }]
  let arrive = () => {}
  // Holds back the answer with the rules until the test calls `arrive`, so the form is mounted
  // while they are still loading.
  const late = new Promise<void>(resolve => (arrive = resolve))
  intercept(async url => {
    if (!url.includes('api/small/queryByDictTypeList')) return
    await late
    return Response.json({ customerConfig_5: rules })
  })
  const used = await mountForm(market, 'add', '5')
  expect(shownLoadings).toEqual([]) // the page isn't covered
  // Not awaited yet: the check waits for the rules, and they come only after `arrive` below.
  // Awaiting here would never end.
  const complaint = used.complaint()
  arrive()
  expect(await complaint).toBe('请输入政府名称')

  used.form.name = '澄湾市政府'
  // The tabs still fail in `complaint`, but silently, so undefined means that no check of the
  // market has failed.
  expect(await used.complaint()).toBeUndefined()
  // Now the tabs pass. Nothing is mergeable in this market and it has no `checksType`, so the save
  // goes on with an empty merge choice and asks no question.
  expect(await used.checkRequiredData(() => true)).toEqual({})
  // The form holds the category as the text '5', while the request carries the number 5.
  expect(used.getReqData()).toMatchObject({ name: '澄湾市政府', customerCate: 5, concatName: '何静' })
})

test('is saved also if its rules never come', async () => {
  await signInAs(cast.salesperson)
  intercept(url => {
    if (url.includes('queryByDictTypeList')) throw new TypeError('Failed to fetch')
  })
  const used = await mountForm(market, 'add', '5')
  expect(shownToast.value?.message).toBe('网络超时')
  // Without rules the name isn't known to be required, and its check has `ifRequired`, so the
  // empty name is let through.
  expect(await used.complaint()).toBeUndefined()
})

test('is saved also if its rules fail while the save waits for them, which is told only after its outcome', async () => {
  await signInAs(cast.salesperson)
  let fail = () => {}
  // Rejects only when the test calls `fail`, which lets it choose the moment.
  const failure = new Promise<never>((_, reject) => (fail = () => reject(new TypeError('Failed to fetch'))))
  intercept(url => (url.includes('queryByDictTypeList') ? failure : undefined))
  const used = await mountForm(market, 'add', '5')
  const complaint = used.complaint()
  // A shown loading means that the save is already waiting for the rules. Failing before that
  // would test the case above again.
  await expect.poll(() => shownLoadings).not.toEqual([])
  fail()
  expect(await complaint).toBeUndefined()
  // Looked at right after the outcome, before the failure is told. The poll below then waits for
  // the message.
  expect(shownToast.value).toBeUndefined()
  await expect.poll(() => shownToast.value?.message).toBe('网络超时')
})

test.each<[string, Market<any>, Book, Actor]>([
  ['at home', salesMarket, salesBook, cast.salesperson],
  ['abroad', internationalMarket, internationalBook, internationalCast.representative],
  ['leasing', tenantMarket, tenantBook, tenantCast.officer],
])('a form that nobody has touched says what the record has: %s', async (_, market, book, actor) => {
  const { id: memberId } = await signInAs(actor)
  const own = book.customers.all(one => one.accountId === memberId && one.id !== demoCustomerId)
  // Takes the first customer of each category, so customers of categories 1, 1 and 2 give two
  // rounds.
  for (const customer of uniqBy(own, one => String(one.customerCate))) {
    const { takeCustomer, getReqData } = await mountForm(market, 'edit', String(customer.customerCate))
    takeCustomer(await market.api.companyDetail({ id: customer.id }))
    const changes = changesOf(book, customer, getReqData())
    // Any other difference between the request and the record would mean that merely opening and
    // saving a customer alters it.
    expect(omit(changes, ['loadedIds', 'fullAddress'])).toEqual({})
  }
})

test.each<[string, Market<any>, Actor]>([
  ['at home', salesMarket, cast.salesperson],
  ['leasing', tenantMarket, tenantCast.officer],
  ['abroad', internationalMarket, internationalCast.representative],
])('another company comes without the region of the last one: %s', async (_, market, actor) => {
  await signInAs(actor)
  const { form, results } = await mountForm(market, 'add', '2')
  form.provinceCityAreaObj.provinceName = '浙江省'
  // The same company twice keeps the province, also in the first round, when none was chosen
  // before. The third round brings another company, and the province must be emptied.
  for (const [company, provinceName] of [
    ['杭州海川', '浙江省'],
    ['杭州海川', '浙江省'],
    ['南京瑞丰', ''],
  ]) {
    const companyAddress = `${company}路1号`
    results.businessInformation!({ companyName: `${company}物流有限公司`, companyAddress })
    // The address is replaced in every round, whether or not the region stays.
    expect(form.provinceCityAreaObj).toMatchObject({ provinceName, address: companyAddress })
  }
})

test.each<[string, Market<any>, Book, Actor, string]>([
  ['holds up no save at home', salesMarket, salesBook, cast.salesperson, '13705711111'],
  [
    'keeps it abroad',
    internationalMarket,
    internationalBook,
    internationalCast.representative,
    '+8613705711111',
  ],
])('a contact whose number was stored with +86 %s', async (_, market, book, actor, phone) => {
  const { id: memberId } = await signInAs(actor)
  const { id, customerCate } = book.customers.find(one => one.accountId === memberId)!
  const { takeCustomer, form } = await mountForm(market, 'edit', String(customerCate))
  const loaded = await market.api.companyDetail({ id })
  const [contact] = loaded.contactInfos!
  // Only the contact is swapped, and the rest stays as loaded. The landline has no prefix and must
  // come through unchanged in both markets.
  takeCustomer({ ...loaded, contactInfos: [{ ...contact, phone: '+8613705711111', tel: '0571-88120000' }] })
  expect(form.params.contactInfos).toMatchObject([{ phone, tel: '0571-88120000' }])
})

test('a contact field that a server has left null is an empty text in the form', async () => {
  const { id: memberId } = await signInAs(cast.salesperson)
  const { id, customerCate } = salesBook.customers.find(one => one.accountId === memberId)!
  const { takeCustomer, form } = await mountForm(salesMarket, 'edit', String(customerCate))
  const loaded = await salesMarket.api.companyDetail({ id })
  // The type doesn't allow null here, hence the cast.
  const contact = { ...loaded.contactInfos![0], tel: null as unknown as string }
  takeCustomer({ ...loaded, contactInfos: [contact] })
  expect(form.params.contactInfos[0].tel).toBe('')
})

test('a fleet that was added here is listed once when it is stored, where its link has an id of its own', async () => {
  await signInAs(cast.salesperson)
  const { takeCustomer, follow, form } = await mountForm(salesMarket, 'edit', '1')
  const loaded = await salesMarket.api.companyDetail({ id: demoCustomerId })
  const fleet = { id: 7, customerId: 7, name: '远航车队', carTeamNature: 2 }
  takeCustomer({ ...loaded, carTeams: [] })
  // Pushes a copy, so that changes to the form's entry can't reach the `fleet` that the result is
  // compared with.
  form.params.carTeams.push({ ...fleet })
  // The stored link has id 501 but the same `customerId` 7. The form must recognise the fleet it
  // already lists and keep its entry with id 7, rather than add a second one.
  follow({ ...loaded, carTeams: [{ ...fleet, id: 501 }] })
  expect(form.params.carTeams).toEqual([fleet])
})
