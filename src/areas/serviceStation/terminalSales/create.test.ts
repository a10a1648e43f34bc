/*
 * Covers the form on which a terminal sale is written, saved and opened again, whether it starts
 * blank or from a saved sale, a contract, a repair's costs or a customer's wish. Tests usually
 * sign in, mount the form through open and change the draft it shares with its cards, then look at
 * the page, the toast, the route or the server's records. That draft is the live state of the
 * page, newDraft reads the copy kept on the device, and draftOfOrder builds a separate draft from
 * what the server holds. The server testing helpers lose, delay or fail answers, and person lets a
 * colleague act in between.
 */
import { flushPromises } from '@vue/test-utils'
import dayjs from 'dayjs'
import { omit, pick } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { getresetStorehouse } from '@/api/serviceStation/cost'
import { getIntentionDetail } from '@/api/serviceStation/intention'
import { blankCustomer, invoiceFlags } from '@/api/serviceStation/customer'
import {
  cancelTerminalOrder,
  qryAvailableContractItems,
  qryUsableContractList,
  requirement,
  saveTerminalOrderDraft,
} from '@/api/serviceStation/terminalSales'
import { endStored, storage } from '@/device/storage'
import DictRow from '@/kit/form/DictRow.vue'
import { typedAbout } from '@/kit/form/useUnsaved'
import { t } from '@/locale'
import { shownToast } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { partLines } from '@server/serviceStation/serviceOrder/costLines'
import { availableIn, moveStock } from '@server/serviceStation/stock'
import { demoIntentionId, demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { sales } from '@server/serviceStation/terminalSales/sales'
import { partBody } from '@server/serviceStation/testing'
import { allAnswered, breakDown, holdUp, intercept, loseAnswer, person, signInAs } from '@server/testing'
import { endApp, mountPage, switchApps, testRouter } from '@/testing/page'
import { chosenBorrowings } from '@/areas/serviceStation/components/borrowChoice'
import Create from './create.vue'
import ContractRow from './form/ContractRow.vue'
import DeliveryCard from './form/DeliveryCard.vue'
import { chooseRequirement, missingIn, populateFromContract, requestOf, type SaleDraft } from './form/draft'
import LinesCard from './form/LinesCard.vue'
import { lineFromContract } from './form/lines'
import { draftOfCosts, draftOfIntention, draftOfOrder, newDraft, storedCopy } from './form/opening'
import TermsCard from './form/TermsCard.vue'

/**
 * The id is text, as in a page's query, so lookups in sales convert it with Number.
 */
const saved = { id: String(demoSaleId('saved')) }

/** The fields of a sale that have to be filled in, whether it is made from a repair's costs or a customer's wish. */
const neededTerms = [
  'crmInfo',
  'province',
  'city',
  'district',
  'address',
  'toStorehouseId',
  'orderClassification',
] as const

/** Opens the form of a sale, with its `draft`. */
async function open(query = {}) {
  const page = await mountPage(Create, query)
  // The lines card can appear later than the page itself, so this waits for the first one. Its
  // draft prop is the object the form edits, and a test that assigns to it therefore changes the
  // form.
  const card = await vi.waitUntil(() => page.findAllComponents(LinesCard)[0])
  return Object.assign(page, { draft: card.props('draft') })
}

test('a new sale is kept for the next visit once something is entered, and not before', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(Create)
  // With nothing stored, newDraft falls back to the type that goes with 'partOnline'. The page was
  // opened without that channel, so the type 事故车配件 below can only come from the page's stored
  // copy.
  expect(newDraft('partOnline').params.requirementTypeDesc).toBe('配件销售')
  await page.get('[placeholder=请输入联系人]').setValue('罗文')
  await flushPromises()
  expect(newDraft('partOnline').params).toMatchObject({
    requirementTypeDesc: '事故车配件',
    contactMan: '罗文',
  })
})

test('a sale that cannot be saved yet says what it lacks', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(Create)
  expect(page.text()).toContain('填写合同、联系人、联系电话、所在地区、详细地址、配件')
  await page.get('[placeholder=请输入联系人]').setValue('罗文')
  expect(page.text()).toContain('填写合同、联系电话')
  const draft = (await draftOfOrder(saved.id))!
  expect(missingIn(draft)).toEqual([])
  // For this sale's customer the licence number is required, and the user is told of it as 税号.
  draft.params.crmInfo.businessLicenseNo = ''
  expect(missingIn(draft)).toEqual(['税号'])
})

/** The first contract of the station, with one of its parts. */
async function takeContract(draft: SaleDraft) {
  const { list } = await qryUsableContractList({
    requirementType: requirement.contract,
    pageNum: 1,
    pageSize: 1,
  })
  chooseRequirement(draft, requirement.contract, '合同销售')
  populateFromContract(draft, list[0])
  // The lines are set last, from the items still available in the contract, and replace whatever
  // the draft held before.
  draft.lines = [lineFromContract((await qryAvailableContractItems({ contractId: list[0].id })).data![0])]
}

// Each row names a change to the draft and the part of the stored sale it has to produce. A
// reduction of 5.5 yuan is stored as 5.5 × 100 = 550 cents, a rate of 9.5 as 9.5 / 10 = 0.95, and
// a contract sale without a discount as 1.
test.each<[string, (draft: SaleDraft) => unknown, object]>([
  [
    'a reduction',
    ({ discount }) => Object.assign(discount, { mode: 'byAmount', amount: '5.5' }),
    { reduceCents: 550 },
  ],
  ['a rate', ({ discount }) => Object.assign(discount, { mode: 'byRate', rate: 9.5 }), { discount: 0.95 }],
  [
    'a customer who wants no invoice',
    ({ params }) => {
      params.invoiceFlag = invoiceFlags.unwanted
      params.crmInfo = { ...blankCustomer('INDIVIDUAL'), personName: '罗文', telephone: '13705710022' }
    },
    { terms: { invoiceFlag: invoiceFlags.unwanted } },
  ],
  ['a contract', takeContract, { terms: { requirementType: requirement.contract }, discount: 1 }],
])('a sale with %s stays as it is when it is opened and saved again', async (_, change, outcome) => {
  await signInAs(cast.stationManager)
  const draft = (await draftOfOrder(saved.id))!
  await change(draft)
  await saveTerminalOrderDraft(requestOf(draft))
  const before = sales.get(Number(saved.id))
  expect(before).toMatchObject(outcome)
  // The stored sale goes through draftOfOrder and requestOf once more without an edit. A value
  // that either of them drops or rounds would make the second record differ from the first.
  await saveTerminalOrderDraft(requestOf((await draftOfOrder(saved.id))!))
  expect(sales.get(Number(saved.id))).toEqual(before)
})

test('a sale that a customer has asked for knows who pays and who receives it', async () => {
  await signInAs(cast.stationManager)
  const id = demoIntentionId('toManager')
  const { userName, userPhone, receiverAddressVO } = await getIntentionDetail({ id })
  const draft = await draftOfIntention(String(id), 'partOnline', () => {})
  expect(draft.params).toMatchObject({
    receiver: receiverAddressVO!.contact,
    receiverPhone: receiverAddressVO!.contactPhone,
    crmInfo: { personName: userName, telephone: userPhone },
  })
  // The wish names the payer and the receiver but gives no identity card number, so that is all
  // the user still has to enter.
  expect(missingIn(draft)).toEqual(['身份证号'])
})

test('what is kept of a sale loses the customer’s identity card with the session', async () => {
  const { userId } = await signInAs(cast.stationManager)
  const draft = newDraft()
  Object.assign(draft.params.crmInfo, { personName: '罗文', personIdCard: '420102199003070012' })
  storedCopy().keep(draft)
  // During the session the card number comes back whole. Ending it blanks this one field and
  // leaves the name, so the rest of the kept sale survives.
  expect(newDraft().params.crmInfo).toMatchObject({ personIdCard: '420102199003070012' })
  endStored('signOut')
  expect(newDraft().params.crmInfo).toMatchObject({ personName: '罗文', personIdCard: '' })
  // The raw entry is searched as well, because newDraft could return a blank field while the
  // number was still on the device.
  expect(JSON.stringify(storage.get(`partsParams${userId}`))).not.toContain('420102')
})

test('a new sale that was kept since another day is neither due nor expected in the past', async () => {
  await signInAs(cast.stationManager)
  // Stores a draft with the given dates and returns what the next new draft makes of them.
  const keep = (dates: object) => {
    const draft = newDraft()
    draft.params.crmInfo.personName = '罗文'
    Object.assign(draft.params, { payCondition: 'SPOT_PAYMENT', orderClassification: 'URGENT' }, dates)
    storedCopy().keep(draft)
    return newDraft().params
  }
  const inDays = (days: number) => dayjs().add(days, 'day').format('YYYY-MM-DD')
  // A due date two days ago moves to today, and an expected date of yesterday moves to three days
  // ahead for this URGENT order. Dates that still lie 5 and 9 days ahead are left alone below.
  expect(keep({ repaymentDate: inDays(-2), expectReceiveDate: inDays(-1) })).toMatchObject({
    repaymentDate: inDays(0),
    expectReceiveDate: inDays(3),
  })
  const later = { repaymentDate: inDays(5), expectReceiveDate: inDays(9) }
  expect(keep(later)).toMatchObject(later)
})

test('a sale that is written over midnight is due on the new day', async () => {
  // Without fake timers this sets only the Date, so the timers of the page and of the polls keep
  // running.
  vi.setSystemTime('2026-12-31 23:50')
  await signInAs(cast.stationManager)
  const page = await open({ channel: 'partOnline' })
  const { params } = page.draft
  expect(params.repaymentDate).toBe('2026-12-31')
  vi.setSystemTime('2027-01-01 00:10')
  // The form stays mounted over midnight; coming back from another app is what makes it look at
  // the date again.
  await switchApps()
  expect(params.repaymentDate).toBe('2027-01-01')
})

test('a saved sale keeps the parts that a colleague has changed, and refuses other terms for them', async () => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  // Saves through a draft of its own, so the mounted form still holds the parts as they were
  // before.
  const asColleague = async (quantity: number) => {
    const draft = (await draftOfOrder(saved.id))!
    draft.lines[0].sellQuantity = quantity
    await saveTerminalOrderDraft(requestOf(draft))
  }
  const held = async () => (await draftOfOrder(saved.id))!

  await asColleague(3)
  const form = page.draft
  const asLoaded = { ...form.discount }
  // A discount applies to the parts, and these have just changed on the server. The save is
  // therefore refused as a clash instead of putting the new terms on parts the user has not seen.
  Object.assign(form.discount, { mode: 'byAmount', amount: '1' })
  await page.tap('暂存')
  await expect.poll(() => shownToast.value?.message ?? '').toContain('同事刚刚修改了相同的内容')

  // With the discount back as it was loaded, the receiver is the only thing this form changes. The
  // save then goes through, and the colleague's quantity of 3 stays.
  Object.assign(form.discount, asLoaded)
  // A new limit is not an edit by the user. If it counted as one, the form would claim the parts
  // as its own change and clash with the colleague's.
  form.lines[0].maxQuantity = 99 // as after a stock check
  await page.get('[placeholder=请输入收货人]').setValue('罗文')
  await page.tap('暂存')
  await expect.poll(async () => (await held()).params.receiver).toBe('罗文')
  expect((await held()).lines[0].sellQuantity).toBe(3)
})

// Both changes alter how many parts are sent: a line with a quantity of 0 is left out of the
// request, and a pushed line adds one.
test.each<[string, (draft: SaleDraft) => unknown]>([
  ['taken out by a quantity of 0', ({ lines }) => (lines[0].sellQuantity = 0)],
  [
    'added',
    ({ lines }) =>
      lines.push({
        materialId: 1,
        materialNo: 'KV100200',
        materialName: '机油滤清器 A型',
        unit: '件',
        sellPrice: 45,
        sellQuantity: 1,
        supplierInventory: 9999,
        maxQuantity: 9999,
      }),
  ],
])('a part that is %s clashes with nobody when the save comes again', async (_, change) => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  const before = page.draft.lines.length
  change(page.draft)
  // The first save may already be stored when its answer is lost. The second tap then meets a sale
  // that differs from the one loaded, and that difference must not be taken for a colleague's
  // work.
  loseAnswer(/saveTerminalOrderDraft/)
  await page.tap('暂存')
  await expect.poll(() => shownToast.value?.message).toBe('保存配件清单时报错：没有收到答复')
  await page.tap('暂存')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/index')
  // The two sides are compared as requests, because the draft on the page can still hold a line of
  // 0 that the stored sale no longer has.
  const { materialList } = requestOf((await draftOfOrder(saved.id))!)
  expect(materialList).toEqual(requestOf(page.draft).materialList)
  expect(materialList).not.toHaveLength(before)
})

test('a discount that is taken back clashes with nobody when the save comes again', async () => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  page.draft.discount.mode = 'none'
  loseAnswer(/saveTerminalOrderDraft/)
  await page.tap('暂存')
  await expect.poll(() => shownToast.value?.message).toBe('保存配件清单时报错：没有收到答复')
  await page.tap('暂存')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/index')
  // No discount is stored as the factor 1, which is the full price.
  expect(sales.get(Number(saved.id))!.discount).toBe(1)
})

test('parts that all have a quantity of 0 are still there when the save is refused', async () => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  const { draft } = page
  const before = draft.lines.map(line => line.materialId)
  // A request leaves out lines of 0, so this sale would be sent without parts and is refused. The
  // draft has to keep its lines all the same, or the user would have to pick the parts again.
  for (const line of draft.lines) line.sellQuantity = 0
  await page.tap('暂存')
  await expect.poll(() => shownToast.value?.message).toBe('请至少添加一个数量大于0的配件')
  expect(draft.lines.map(line => line.materialId)).toEqual(before)
})

test('warehouses that failed to load come with another try', async () => {
  await signInAs(cast.stationManager)
  // Only one lookup fails, so the list is empty at first and the tap on 重试 finds a server that
  // answers.
  breakDown(/getStorehouseByAddress/, 1)
  const page = await open(saved)
  await page.shows('部分内容未能加载')
  const warehouses = () => page.getComponent(DeliveryCard).getComponent(DictRow).props('entries')
  expect(warehouses()).toEqual([])
  await page.tap('重试')
  await expect.poll(() => warehouses()).not.toEqual([])
})

test('a check of the stock that failed comes with another try', async () => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  let checks = 0
  // The count rises only for stock queries, and !checks++ holds only while it was 0. The first
  // query is thus answered with a 500, and later ones pass through.
  intercept(url =>
    url.includes('query-available') && !checks++ ? new Response('{}', { status: 500 }) : undefined,
  )
  const { params } = page.draft
  // Another warehouse calls for another check of the stock. That one fails and the retry succeeds,
  // which makes the 2 checks expected below.
  params.toStorehouseId = Number(params.toStorehouseId) + 1
  await page.shows('部分内容未能加载')
  await page.tap('重试')
  await expect.poll(() => page.text()).not.toContain('部分内容未能加载')
  expect(checks).toBe(2)
})

test('a saved sale shows the present stock of its parts, and can take more of them', async () => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  const { lines, params } = page.draft
  const [{ materialId, sellQuantity }] = lines
  // With the sale's id, availableIn also counts the parts this sale itself holds. Without it the
  // page would seem to show too many.
  await page.shows(
    `最新可用库存：${availableIn(Number(params.toStorehouseId), materialId, Number(saved.id))}`,
  )
  await page.get('[aria-label=增加]').trigger('click')
  expect(page.draft.lines[0].sellQuantity).toBe(sellQuantity + 1)
})

test.each([0, 1])(
  'a saved sale opens before its stock has come, which keeps a quantity raised by %i',
  async taps => {
    await signInAs(cast.stationManager)
    // The stock query stays open until answer() is called, so the taps below happen while the form
    // does not yet know any stock.
    const answer = holdUp(/query-available/)
    const page = await open(saved)
    const quantity = () => page.draft.lines[0].sellQuantity
    const before = quantity()
    for (let tap = 0; tap < taps; tap++) await page.get('[aria-label=增加]').trigger('click')
    expect(page.text()).not.toContain('最新可用库存')
    answer()
    await page.shows('最新可用库存')
    expect(quantity()).toBe(before + taps)
    // join turns undefined into empty text, so a sale with the id 5 has the key "sale/5//". The
    // arrival of the stock must not count as something typed: after 0 taps nothing is noted, after
    // 1 tap something is.
    expect(Boolean(typedAbout(['sale', saved.id, undefined, undefined].join('/')))).toBe(taps > 0)
  },
)

test('parts that somebody else has sold out meanwhile are lowered after the refusal, and not without a word', async () => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  const { draft } = page
  const storeId = Number(draft.params.toStorehouseId)
  const held = draft.lines.map(line => line.sellQuantity)
  // Each line asks for one more than the sale holds, while all free stock is taken away. With 2
  // held, the form asks for 3 and finds 2.
  for (const line of draft.lines) {
    line.sellQuantity++
    moveStock(storeId, line.materialId, -availableIn(storeId, line.materialId)) // only the sale's own parts are left
  }
  await page.tap('保存')
  await expect
    .poll(() => shownToast.value?.message)
    .toBe(`${draft.lines[0].materialName}库存不足，仅剩${held[0]}件`)
  // This message replaces the refusal only after a while, so the poll gets longer than its default
  // of one second. By then the quantities are back at what the sale holds.
  await expect.poll(() => shownToast.value?.message, { timeout: 5000 }).toBe('请确认配件最新库存及数量')
  expect(draft.lines.map(line => line.sellQuantity)).toEqual(held)
  expect(page.text()).toContain(`最新可用库存：${held[0]}`)
})

test('parts of a contract that a colleague has sold meanwhile show how many are left after the refusal', async () => {
  await signInAs(cast.stationManager)
  const page = await open()
  const theirs = newDraft()
  const { params } = (await draftOfOrder(saved.id))!
  // Both drafts take the same part of the same contract, with terms borrowed from the saved sale,
  // so that each could be saved if the other did not exist.
  for (const draft of [page.draft, theirs]) {
    await takeContract(draft)
    Object.assign(draft.params, pick(params, ['toStorehouseId', 'orderClassification']))
  }
  const [line] = page.draft.lines
  const most = line.executableQuantity!
  // The form asks for all that the contract still allows, so even a single part sold by the
  // colleague makes it too much.
  line.sellQuantity = most
  await flushPromises()
  await person(cast.serviceAdvisor)(saveTerminalOrderDraft, requestOf(theirs))
  await page.tap('保存')
  await page.shows('的销售数量不能大于本次最大可执行数量')
  // The colleague's line takes one part: if 5 were left at first, the page now shows 4. One tap on
  // 减少 brings the quantity down to that, and the next save goes through.
  await page.shows(`本次最大可执行数量：${most - 1}`)
  await page.get('[aria-label=减少]').trigger('click')
  await page.tap('保存')
  await expect.poll(() => testRouter.currentRoute.value.path).toMatch(/sureBuy$/)
})

test('a refusal that has nothing to do with the stock is followed by no word about it', async () => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  let checks = 0
  // Stock queries are counted and passed on, since nothing is returned for them, while saving is
  // refused for a reason of its own.
  intercept(url => {
    if (url.includes('query-available')) checks++
    if (url.includes('saveTerminalOrder')) return Response.json({ message: '客户已停用' }, { status: 400 })
  })
  await page.tap('保存')
  // The refusal does lead to one check of the stock. As it finds nothing short, the message about
  // the customer has to stay on the screen.
  await expect.poll(() => checks).toBe(1)
  await flushPromises()
  expect(shownToast.value?.message).toBe('客户已停用')
})

test('a sale that a colleague has voided meanwhile can be read, but no longer saved', async () => {
  await signInAs(cast.stationManager)
  const orderId = demoSaleId('saved')
  const page = await open(saved)
  await page.get('[placeholder=请输入联系人]').setValue('罗文')
  await person(cast.serviceAdvisor)(cancelTerminalOrder, { orderId, cancelReason: '重复' })
  const { draft } = page
  const [storeId, sold] = [Number(draft.params.toStorehouseId), draft.lines.map(line => line.sellQuantity)]
  // With no free stock left, a form that went on checking would lower its quantities. A voided
  // sale has to keep showing what was entered.
  for (const { materialId } of draft.lines) moveStock(storeId, materialId, -availableIn(storeId, materialId))
  // Only setTimeout is faked, and it moves on with real time, so the polls below still work while
  // the later wait can be skipped.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true })
  await page.tap('保存')
  await expect.poll(() => shownToast.value?.message).toBe('该订单已提交或已作废，不能修改')
  await expect.poll(() => page.text()).not.toContain('保存')
  expect(page.get<HTMLInputElement>('[placeholder=请输入联系人]').element.value).toBe('罗文')
  await vi.advanceTimersByTimeAsync(2500) // an open sale would check the stock by then
  await flushPromises()
  expect(draft.lines.map(line => line.sellQuantity)).toEqual(sold)
})

test.each([
  ['a look at another app', switchApps],
  ['a restart', endApp],
])('so does a sale that was corrected after a lost answer, after %s', async (_, meanwhile) => {
  await signInAs(cast.stationManager)
  let page = await open(saved)
  const buyer = () => page.get<HTMLInputElement>('[placeholder=请输入联系人]')
  await buyer().setValue('罗文')
  loseAnswer(/saveTerminalOrder/)
  await page.tap('保存')
  await expect.poll(() => shownToast.value?.message).toBe('保存配件清单时报错：没有收到答复')
  // The form now differs both from the sale it loaded and from the one that the lost save may have
  // stored.
  await buyer().setValue('罗文斌')
  const orderId = demoSaleId('saved')
  await person(cast.serviceAdvisor)(cancelTerminalOrder, { orderId, cancelReason: '重复' })
  await meanwhile()
  // After a look at another app the same form is still mounted, but after a restart it has to be
  // opened again from what was kept.
  if (meanwhile === endApp) page = await open(saved)
  await page.shows(t('record.ended'))
})

test('a new sale whose answer got lost is stored once, though the phone has ended the app since', async () => {
  await signInAs(cast.stationManager)
  const before = sales.all().length
  const { params, lines } = (await draftOfOrder(saved.id))!
  const page = await open()
  // Without the orderId the copied terms belong to a new sale; with it the form would change the
  // saved one instead.
  Object.assign(page.draft.params, omit(params, ['orderId']))
  page.draft.lines = lines
  await flushPromises()
  loseAnswer(/saveTerminalOrder/)
  await page.tap('暂存')
  await page.shows('保存配件清单时报错')
  await endApp()
  // The form opened after the restart repeats the save from its stored copy. The server has to
  // recognise it as the same sale, so the count grows by 1 and not by 2.
  await (await open()).tap('暂存')
  // Once the sale is stored its copy on the device is dropped, so the next new sale begins without
  // lines.
  await expect.poll(() => newDraft().lines).toEqual([])
  expect(sales.all()).toHaveLength(before + 1)
})

test('borrow orders that are chosen after the phone has ended the app reach the sale', async () => {
  await signInAs(cast.stationManager)
  const delivery = async () => (await open()).getComponent(DeliveryCard)
  await (await delivery()).get('[role=radio]').trigger('click')
  await endApp()
  // The choice is set between the end of the app and the next opening, so the form has to find it
  // when it is mounted.
  chosenBorrowings.set({ ids: [7], borrowNos: 'JJ7', supplierStorehouseId: 3 })
  const again = await delivery()
  await expect.poll(() => again.text()).toContain('JJ7')
})

test('the warehouse is there again after a tap on 个人借件 by mistake', async () => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  const { params } = page.draft
  Object.assign(params, { toStorehouseId: 7, toSapStoreName: '二号库' })
  const [yes, no] = page.getComponent(DeliveryCard).findAll('[role=radio]')
  await yes.trigger('click')
  // Choosing 个人借件 clears the warehouse, and the form has to remember both its id and its name to
  // restore them when the user goes back.
  expect(params.toStorehouseId).toBe('')
  await no.trigger('click')
  expect(params).toMatchObject({ toStorehouseId: 7, toSapStoreName: '二号库' })
})

test('a look at the contracts leaves what was entered for the chosen one', async () => {
  await signInAs(cast.stationManager)
  const draft = reactive(newDraft())
  draft.params.requirementType = requirement.contract
  const page = await mountPage({ render: () => h(ContractRow, { draft }) })
  async function choose(place = 0) {
    await page.get('.row').trigger('click')
    await (await vi.waitUntil(() => page.findAll('article')[place])).trigger('click')
    await flushPromises()
  }
  await choose()
  await expect.poll(() => draft.params.contractId).toBeTruthy()
  draft.params.receiver = '罗文'
  // Taking the same contract a second time must not fill the draft again, which would overwrite
  // the receiver typed above.
  await choose()
  expect(draft.params.receiver).toBe('罗文')
  const part = { materialId: 1, materialNo: 'A', materialName: '滤清器', unit: '件', itemId: 1 }
  draft.lines = [lineFromContract({ ...part, discountPrice: 10, executableQuantity: 3 })]
  // Another contract would cost the draft its lines, so the form asks first, and 取消 leaves them in
  // place.
  await choose(1)
  await page.tap('取消')
  expect(draft.lines).toHaveLength(1)
})

test('parts that were imported from a contract stay when another type of sale is chosen by mistake', async () => {
  await signInAs(cast.stationManager)
  const draft = reactive(newDraft())
  Object.assign(draft.params, { requirementType: requirement.contract, contractId: 1 })
  const part = { materialId: 1, materialNo: 'A', materialName: '滤清器', unit: '件', itemId: 1 }
  draft.lines = [lineFromContract({ ...part, discountPrice: 10, executableQuantity: 3 })]
  const page = await mountPage({ render: () => h(TermsCard, { draft }) })
  // Chooses the type 配件销售 and answers the question that follows with the given button.
  async function chooseParts(answer: string) {
    page.getComponent(DictRow).vm.$emit('choose', { dicCode: requirement.parts, dicValue: '配件销售' })
    await flushPromises()
    await page.tap(answer)
  }
  await chooseParts('取消')
  expect([draft.params.contractId, draft.lines.length]).toEqual([1, 1])
  await chooseParts('确定')
  // Only after 确定 does the draft let go of the contract together with the parts that came from it.
  expect([draft.params.contractId, draft.lines.length]).toEqual([null, 0])
})

test('a discount that was agreed is there again when the phone has ended the app', async () => {
  await signInAs(cast.stationManager)
  let lookups = 0
  // void makes the handler return undefined, so the lookup is counted and still reaches the
  // server.
  intercept(url => void (url.includes('CustomerCodeByUserInfo') && lookups++))
  const { draft } = await open()
  const company = { orgType: 'ENTERPRISE', companyName: '恒远物流', businessLicenseNo: '91330106MA27X00001' }
  Object.assign(draft.params.crmInfo, company)
  // The lookup for the entered company has to be over before the discount is set. What is tested
  // is the second lookup, after the restart, whose answer must not undo the rate of 8.
  await expect.poll(() => lookups).toBe(1)
  await flushPromises()
  Object.assign(draft.discount, { mode: 'byRate', rate: 8 })
  await endApp()
  const { draft: again } = await open()
  await expect.poll(() => lookups).toBe(2)
  await flushPromises()
  expect(again.discount).toMatchObject({ mode: 'byRate', rate: 8 })
})

test('parts keep their quantities while the borrow orders that give them are still to be chosen', async () => {
  await signInAs(cast.stationManager)
  const page = await open(saved)
  const { draft } = page
  const quantities = () => draft.lines.map(line => line.sellQuantity)
  const before = quantities()
  vi.useFakeTimers()
  await page.getComponent(DeliveryCard).get('[role=radio]').trigger('click')
  expect(draft.params.personalBorrowFlag).toBe(true)
  // This gives a delayed reaction to the tap the time to start, and allAnswered then waits for its
  // requests. Only after both does an unchanged quantity mean anything.
  await vi.advanceTimersByTimeAsync(400)
  vi.useRealTimers()
  await allAnswered()
  expect(quantities()).toEqual(before)
})

test('what a repair needs and its customer buys is sold from its costs, once', async () => {
  await signInAs(cast.stationManager)
  const workOrderId = demoOrderId('completed')
  const part = partBody({ workOrderId, materialStorehouseId: '', materialSourceType: 'TERMINAL_SELL' })
  await getresetStorehouse(part)
  const costs = { id: String(workOrderId), isDisable: '1' }
  const page = await open(costs)
  const { draft } = page
  const known = (await draftOfOrder(saved.id))!.params
  chooseRequirement(draft, requirement.parts, '配件销售')
  Object.assign(draft.params, pick(known, neededTerms))
  await flushPromises()
  const before = sales.all().length
  loseAnswer(/saveTerminalOrder/)
  await page.tap('保存')
  await page.shows('保存配件清单时报错')
  await page.tap('保存')
  await expect.poll(() => testRouter.currentRoute.value.path).toMatch(/franchiseDetail/)
  // The slice leaves just the sales added since before. There is one, although the form was saved
  // twice, and it takes both parts from the costs.
  expect(sales.all().slice(before)).toMatchObject([
    { terms: { workOrderId }, lines: [{ materialId: part.materialId, quantity: 2 }] },
  ])
  // Both parts are sold now, so the same costs have nothing left to offer.
  expect((await open(costs)).draft.lines).toEqual([])
})

// Each row sets up a source and returns the query that opens the form on it, and again, which
// builds a second draft from the same source for the colleague.
test.each([
  [
    'a repair’s parts',
    async () => {
      const id = demoOrderId('completed')
      await getresetStorehouse(
        partBody({ workOrderId: id, materialStorehouseId: '', materialSourceType: 'TERMINAL_SELL' }),
      )
      return { query: { id: String(id), isDisable: '1' }, again: () => draftOfCosts(id) }
    },
  ],
  [
    'what a customer has asked for',
    async () => {
      const intentionOrderId = String(demoIntentionId('toManager'))
      return { query: { intentionOrderId }, again: () => draftOfIntention(intentionOrderId, '', () => {}) }
    },
  ],
])('a sale of %s that a colleague has sold meanwhile can be read, but no longer saved', async (_, begin) => {
  await signInAs(cast.stationManager)
  const { query, again } = await begin()
  const { params } = (await draftOfOrder(saved.id))!
  const page = await open(query)
  const theirs = await again()
  for (const draft of [page.draft, theirs]) {
    chooseRequirement(draft, requirement.parts, '配件销售')
    Object.assign(draft.params, pick(params, neededTerms))
  }
  await page.get('[placeholder=请输入联系人]').setValue('罗文')
  await person(cast.serviceAdvisor)(saveTerminalOrderDraft, requestOf(theirs))
  await page.tap('保存')
  await page.shows(t('record.ended'))
  expect([page.texts('button').includes('保存'), pressBack()]).toEqual([false, false])
  expect(page.draft.params.contactMan).toBe('罗文')
  // The parts stay readable on the form although the colleague's sale has used them up. Opening
  // the source anew, as below, also tells that it has ended.
  expect(page.draft.lines).toHaveLength(theirs.lines.length)
  expect((await open(query)).text()).toContain(t('record.ended'))
})

test('a further sale of a repair’s parts begins with what the first has left', async () => {
  await signInAs(cast.stationManager)
  const workOrderId = demoOrderId('completed')
  await getresetStorehouse(
    partBody({ workOrderId, materialStorehouseId: '', materialSourceType: 'TERMINAL_SELL' }),
  )
  const first = await draftOfCosts(workOrderId)
  expect(first.lines).toMatchObject([{ sellQuantity: 2 }])
  first.lines[0].sellQuantity = 1
  chooseRequirement(first, requirement.parts, '配件销售')
  Object.assign(first.params, pick((await draftOfOrder(saved.id))!.params, neededTerms))
  await saveTerminalOrderDraft(requestOf(first))
  // The costs hold 2 parts and the first sale takes 1, so the next draft begins with 2 - 1 = 1.
  expect((await draftOfCosts(workOrderId)).lines).toMatchObject([{ sellQuantity: 1 }])
})

test('a sale of a repair’s parts goes on with the price that a colleague has corrected in the costs', async () => {
  await signInAs(cast.stationManager)
  const workOrderId = demoOrderId('completed')
  const part = partBody({ workOrderId, materialStorehouseId: '', materialSourceType: 'TERMINAL_SELL' })
  await getresetStorehouse(part)
  const { draft, tap, shows } = await open({ id: String(workOrderId), isDisable: '1' })
  const { params } = (await draftOfOrder(saved.id))!
  chooseRequirement(draft, requirement.parts, '配件销售')
  Object.assign(draft.params, pick(params, neededTerms))
  // The line just added to the costs is the last one of this work order. Its id ties the
  // colleague's call to that line.
  const { id: maintainItemId } = partLines.where('workOrderId', workOrderId).at(-1)!
  await person(cast.serviceAdvisor)(getresetStorehouse, { ...part, maintainItemId, materialActualPrice: 50 })
  await tap('保存')
  // The first save stops to show the new price, and the second accepts it. 50.00 yuan are then
  // stored as 5000 cents.
  await shows('的价格已变化')
  await shows('50.00元')
  await tap('保存')
  await expect
    .poll(() => sales.all().at(-1))
    .toMatchObject({ terms: { workOrderId }, lines: [{ cents: 5000 }] })
})
