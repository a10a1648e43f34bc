/*
 * Checks the rules for drafts, lines and invoices as plain functions, with no page mounted. Most
 * tests start from a blank draft, change it by hand or through a contract, and look at what
 * `requestOf` makes of it. Several cases depend on the order of calls, because a contract is
 * judged against the one that was applied to the same draft before.
 */
import { pick } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { isInvoiceEmail, type InvoiceForm } from '@/api/serviceStation/invoice'
import { requirement } from '@/api/serviceStation/terminalSales'
import { invoiceRequestOf } from '@/areas/serviceStation/components/invoiceRequest'
import type { Sale } from '@/areas/serviceStation/components/sales'
import { blankDraft, chooseRequirement, populateFromContract, requestOf, type SaleDraft } from './draft'
import { lineFromContract, typedQuantity, withStock, type PartsLine } from './lines'

const part = { materialId: 1, materialNo: 'A', materialName: '滤清器', unit: '件' }
/**
 * The third decimal of the price matters for the invoice below, where rounding too early would
 * change the sum. The executable quantity of 3 is the limit for what can be typed.
 */
const line = lineFromContract({ ...part, itemId: 1, discountPrice: 10.005, executableQuantity: 3 })

test('three months after the end of November end in February', () => {
  // Months count from 0, so this is 30 November 2025. Three months later there is no 30 February,
  // the date falls back to the 28th, and one day is taken off: the 27th.
  vi.setSystemTime(new Date(2025, 10, 30))
  expect(requestOf(blankDraft()).repaymentDate).toBe('2026-02-27 23:59:59')
})

// 7 is cut to the 3 that the contract has left, 2.7 loses its fraction and -1 becomes 0, each with
// one note. A quantity that is fine as typed gets no note.
test.each([
  [7, 3, 1],
  [2.7, 2, 1],
  [-1, 0, 1],
  [2, 2, 0],
])('a typed %d counts as %d', (typed, quantity, notes) => {
  expect(typedQuantity(line, typed)).toMatchObject({ quantity, notes: { length: notes } })
})

test('a part that was unavailable stays locked until there is enough', () => {
  // The state before counts: with some stock but not enough, a line that was locked remains so,
  // and the second answer frees it.
  const gone = withStock(line, { materialNo: 'A', availableQuantity: 0, inventoryStatus: 'UNAVAILABLE' })
  expect(
    withStock(gone, { materialNo: 'A', availableQuantity: 1, inventoryStatus: 'INSUFFICIENT' }),
  ).toMatchObject({ disabled: true, isRed: true })
  expect(
    withStock(gone, { materialNo: 'A', availableQuantity: 9, inventoryStatus: 'SUFFICIENT' }).disabled,
  ).toBe(false)
})

test('a look at a warehouse without a part leaves its quantity for the next', () => {
  // Each result is the input of the next look, so the line has to remember the wanted 5 while it
  // shows less: 9 in stock leaves 5, none gives 0, 3 gives 3, and 9 brings back the 5.
  let part: PartsLine = { ...line, sellQuantity: 5 }
  const quantities = ([9, 0, 3, 9] as const).map(availableQuantity => {
    const inventoryStatus = availableQuantity ? 'SUFFICIENT' : 'UNAVAILABLE' // 3 is enough, since the line was lowered to 0
    part = withStock(part, { materialNo: 'A', availableQuantity, inventoryStatus })
    return part.sellQuantity
  })
  expect(quantities).toEqual([5, 0, 3, 5])
})

test("a contract's rate is never sent, and its lines leave with it", () => {
  const draft = blankDraft()
  populateFromContract(draft, { id: 1, contractNo: 'HT', discountRate: 85, buyerTaxNo: '91' })
  draft.lines.push(line)
  expect(draft.discount.rate).toBe(8.5)
  // The rate is visible in the draft but left out of the request, as the type of a blank draft
  // needs a contract.
  expect(requestOf(draft).discount).toBeUndefined()
  // This type needs no contract, so the contract goes with its lines and its rate. What is then
  // sent is a discount of 1, that is, none.
  chooseRequirement(draft, 8, '配件销售')
  expect(requestOf(draft)).toMatchObject({ discount: 1, materialList: [], contractId: null })
})

test('what a contract does not say is not that of the contract that was chosen before', () => {
  const draft = blankDraft()
  const usual = pick(draft.params, ['province', 'address', 'repaymentDate'])
  draft.params.address = '站前路9号'
  populateFromContract(draft, { id: 1, contractNo: 'HT1' })
  expect(draft.params.address).toBe('站前路9号') // typed before
  const terms = { province: '33', address: '货运大道208号', payDate: '2026-12-31' }
  populateFromContract(draft, { id: 2, contractNo: 'HT2', discountRate: 85, terms })
  expect(draft.params).toMatchObject({ province: '33', repaymentDate: '2026-12-31' })
  // The third contract names neither place nor date. Since its id differs from that of the second,
  // both return to the usual values instead of staying as they were.
  populateFromContract(draft, { id: 3, contractNo: 'HT3' })
  expect(draft.params).toMatchObject(usual)
  expect(draft.discount.mode).toBe('none')
  populateFromContract(draft, { id: 2, contractNo: 'HT2', crmNo: 'C2', terms })
  // The new type takes the contract's id out of the draft. Only the customer numbers, C2 against
  // C3, are left to tell that the next contract is another one.
  chooseRequirement(draft, requirement.parts, '配件销售')
  populateFromContract(draft, { id: 3, contractNo: 'HT3', crmNo: 'C3' })
  expect(draft.params).toMatchObject(pick(usual, ['province', 'address']))
})

test("a contract's buyer doesn't get the identity number of another person", () => {
  const draft = blankDraft()
  Object.assign(draft.params.crmInfo, { personName: '王强', personIdCard: '330106198503120018' })
  const numberOf = (buyerName: string) => {
    populateFromContract(draft, { id: 1, contractNo: 'HT', buyerName })
    return draft.params.crmInfo.personIdCard
  }
  // Order matters, as both calls work on one draft: the first buyer has the name already entered
  // and keeps the number, the second has not and loses it.
  expect(['王强', '周德明'].map(numberOf)).toEqual(['330106198503120018', ''])
})

test('a stored sale is sent with the discount that is chosen now', () => {
  const draft = blankDraft()
  Object.assign(draft.params, { discount: 0.8, reduceAmount: 30 }) // as its server may name them
  const sentWith = (chosen: Partial<SaleDraft['discount']>, type: typeof draft.params.requirementType) => {
    Object.assign(draft.discount, chosen)
    draft.params.requirementType = type
    const { discount, reduceAmount } = requestOf(draft)
    return [discount, reduceAmount]
  }
  // The stored 0.8 and 30 must not shine through, even where the new value is undefined. An amount
  // off is sent for a contract sale too, unlike a rate.
  expect(sentWith({ mode: 'byRate', rate: 9 }, requirement.parts)).toEqual([0.9, undefined])
  expect(sentWith({ mode: 'byRate', rate: 9 }, requirement.contract)).toEqual([undefined, undefined])
  expect(sentWith({ mode: 'byAmount', amount: '5' }, requirement.contract)).toEqual([undefined, 5])
})

test('a discount that is taken back takes its papers along', () => {
  const sentWith = (mode: 'none' | 'byRate') => {
    const draft = { ...blankDraft(), discountPhotos: [{ url: 'a' }] }
    draft.discount.mode = mode
    return requestOf(draft).attachUrlList
  }
  expect([sentWith('byRate'), sentWith('none')]).toEqual([['a'], []])
})

test("an invoice's sums come from the unrounded price, for what hasn't come back", () => {
  const order = {
    crmInfo: {},
    busiOrderDiscountDto: { discount: 0.9 },
    payTime: '2024-01-05 10:20:30',
  } as Sale
  const returned = [
    [5, 2],
    [1, 1],
  ].map(([sellQuantity, returnedQuantity]) => ({ ...line, sellQuantity, returnedQuantity }))
  // 10.005 at 0.9 is 9.0045, shown as 9.00. Three of them make 27.0135 and so 27.01, whereas the
  // rounded price would give 27.00.
  expect(invoiceRequestOf({} as InvoiceForm, order, returned).IT_ITEMS).toMatchObject([
    { MENGE: 3, ZHSDJ: '9.00', ZHSJE: '27.01', LFDAT: '20240105' },
  ])
})

// An underscore and a domain of several parts are accepted. A hyphen in the domain, two dots in a
// row, an ending of four letters and a text without `@` are refused.
test.each([
  ['a_b@c.d.cn', true],
  ['a@b-c.cn', false],
  ['a..b@c.cn', false],
  ['a@b.info', false],
  [`${'a'.repeat(40)}!`, false],
])('an invoice can go to %s: %s', (email, isTaken) => expect(isInvoiceEmail(email)).toBe(isTaken))
