/*
 * Checks how the customer and delivery cards keep a draft in step with what is typed, loaded and
 * chosen. The tests change a reactive draft from outside or through the page, let the cards
 * respond, and read the draft or the text. A company's discount involves two requests, one for its
 * customer code and one for its rights, which `intercept` answers, fails or holds back. The
 * recurring rule is that a value follows its source only until somebody has settled it otherwise.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { requirement, type PartsContract } from '@/api/serviceStation/terminalSales'
import { useSubmit } from '@/kit/form/useSubmit'
import PavikNav from '@/kit/page/pavik-nav.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import CustomerCard from './CustomerCard.vue'
import DeliveryCard from './DeliveryCard.vue'
import { chooseRequirement, populateFromContract, rateOf } from './draft'
import { newDraft } from './opening'

test('a discount that fails to load is told until it has come', async () => {
  await signInAs(cast.stationManager)
  let isDown = true
  // `isDown` is read at each request, so flipping it later is enough for the retry to succeed.
  // `Response.error()` stands for a failed connection, not for an answer with an error status.
  intercept(url => {
    if (/CustomerCodeByUserInfo/.test(url)) return isDown ? Response.error() : Response.json('CRM1')
    if (/getRigthsDetail/.test(url)) return Response.json({ discount: 0.9 })
  })
  const draft = reactive(newDraft())
  Object.assign(draft.params.crmInfo, { orgType: 'ENTERPRISE', businessLicenseNo: '91330106MA27X00001' })
  // The navigation bar is mounted beside the card in the tests that look for the failure message
  // and tap 重试.
  const page = await mountPage({ render: () => [h(PavikNav), h(CustomerCard, { draft })] })
  await flushPromises()
  expect(page.text()).toContain('部分内容未能加载')
  isDown = false
  await page.tap('重试')
  await flushPromises()
  // `rateOf(0.9)` is the mode `byRate` with a rate of 9.
  expect(draft.discount).toMatchObject(rateOf(0.9))
  expect(page.text()).not.toContain('部分内容未能加载')
})

// Either answer would do visible damage if the retry applied it: 0.8 would set the rate to 8, and
// 1 would switch the mode to `none` with a rate of 10.
test.each([0.8, 1])(
  "a discount that is agreed on while the other company's, %d, fails to load stays",
  async other => {
    await signInAs(cast.stationManager)
    let isDown = false
    let discount = 0.9
    intercept(url => {
      if (/CustomerCodeByUserInfo/.test(url)) return isDown ? Response.error() : Response.json('CRM1')
      if (/getRigthsDetail/.test(url)) return Response.json({ discount })
    })
    const draft = reactive(newDraft())
    const payer = Object.assign(draft.params.crmInfo, {
      orgType: 'ENTERPRISE',
      businessLicenseNo: '91330106MA27X00001',
    })
    const page = await mountPage({ render: () => [h(PavikNav), h(CustomerCard, { draft })] })
    await expect.poll(() => draft.discount.rate).toBe(9)
    // Has to come before the new tax number, because the change of that number is what starts the
    // next load.
    isDown = true
    payer.businessLicenseNo = '91330106MA27X00002'
    await page.shows('部分内容未能加载')
    // Agreed between the failure and the retry. The mode is still `byRate` from the first company,
    // so the rate alone needs to change.
    draft.discount.rate = 8.5
    isDown = false
    discount = other
    await page.tap('重试')
    // The message goes once the retry has succeeded. Checking the discount earlier would prove
    // nothing, as 8.5 is in place before the answer comes.
    await expect.poll(() => page.text()).not.toContain('部分内容未能加载')
    expect(draft.discount).toMatchObject(rateOf(0.85))
  },
)

test('a person who pays for himself is typed once', async () => {
  await signInAs(cast.stationManager)
  const draft = reactive(newDraft())
  await mountPage({ render: () => h(CustomerCard, { draft }) })
  const { params } = draft
  // The card copies the name after the change, not during it, hence the flush before the payer is
  // read.
  const becomes = async (contactMan: string, payer: string) => {
    params.contactMan = contactMan
    await flushPromises()
    expect(params.crmInfo.personName).toBe(payer)
  }
  await becomes('钱', '钱')
  await becomes('钱卫东', '钱卫东')
  // An identity number belongs to one person. Once it is filled in, another contact must no longer
  // rename the payer.
  params.crmInfo.personIdCard = '330106198503120018'
  await becomes('孙丽华', '钱卫东')
})

test('a contact who receives the parts himself is typed once, though the type of the sale is chosen first', async () => {
  await signInAs(cast.stationManager)
  const draft = reactive(newDraft())
  await mountPage({ render: () => h(DeliveryCard, { draft }) })
  const { params } = draft
  // `chooseRequirement` copies the contact to the receiver, but both are still blank here. The
  // name typed afterwards therefore has to be carried over by the card.
  chooseRequirement(draft, requirement.parts, '配件销售')
  const becomes = async (contactMan: string, receiver: string) => {
    params.contactMan = contactMan
    await flushPromises()
    expect(params.receiver).toBe(receiver)
  }
  await becomes('钱卫东', '钱卫东')
  // From here the receiver differs from the contact, which marks it as chosen on its own.
  params.receiver = '仓库'
  await becomes('孙丽华', '仓库')
})

test("whoever is called about a person's contract doesn't take the place of its buyer", async () => {
  await signInAs(cast.stationManager)
  const draft = reactive(newDraft())
  await mountPage({ render: () => h(CustomerCard, { draft }) })
  // Without a tax number the buyer is a person, and the contract puts the same name into the
  // contact and the payer. That is just the state in which a new contact would normally be copied
  // on.
  populateFromContract(draft, {
    id: 1,
    contractNo: 'HT1',
    buyerName: '钱卫东',
    buyerPhone: '13800138000',
  } as PartsContract)
  // Lets the card take in the contract first, so that the new contact counts as a change of its
  // own.
  await flushPromises()
  Object.assign(draft.params, { contactMan: '孙丽华', contactPhone: '13900139000' })
  await flushPromises()
  expect(draft.params.crmInfo).toMatchObject({ personName: '钱卫东', telephone: '13800138000' })
})

test('a sale that is saved while the discount is on its way gets it', async () => {
  await signInAs(cast.stationManager)
  // A promise runs its executor at once, so `answer` is assigned before anything can call it.
  // Until then the customer code, and with it the discount, stays on its way.
  let answer!: () => void
  const asked = new Promise<void>(resolve => (answer = resolve))
  intercept(async url => {
    if (/CustomerCodeByUserInfo/.test(url)) return asked.then(() => Response.json('CRM1'))
    if (/getRigthsDetail/.test(url)) return Response.json({ discount: 0.9 })
  })
  const draft = reactive(newDraft())
  Object.assign(draft.params.crmInfo, { orgType: 'ENTERPRISE', businessLicenseNo: '91330106MA27X00001' })
  let submit!: ReturnType<typeof useSubmit>['submit']
  await mountPage(
    defineComponent(() => {
      // `useSubmit` is called in the setup of the component that renders the card, and its
      // `submit` is handed out for the test to call.
      submit = useSubmit().submit
      return () => h(CustomerCard, { draft })
    }),
  )
  const sent: object[] = []
  // Stores a copy, so that the entry shows the discount as it was at the moment of sending, not as
  // it became later.
  const saved = submit({ send: async () => sent.push({ ...draft.discount }) })
  await flushPromises()
  // The submit is under way but must hold back its `send` until the discount has arrived.
  expect(sent).toEqual([])
  answer()
  await saved
  expect(sent).toMatchObject([rateOf(0.9)])
})

test('a discount that was agreed with a company is back with it after a tap on another kind', async () => {
  await signInAs(cast.stationManager)
  intercept(url => (/CustomerCodeByUserInfo/.test(url) ? Response.json('') : undefined))
  const draft = reactive(newDraft())
  Object.assign(draft.params.crmInfo, { orgType: 'ENTERPRISE', businessLicenseNo: '91330106MA27X00001' })
  const page = await mountPage({ render: () => h(CustomerCard, { draft }) })
  // Both the mode and the amount are set, since the way back has to restore the two together.
  Object.assign(draft.discount, { mode: 'byAmount', amount: '500' })
  await page.tap('个人')
  expect(draft.discount.mode).toBe('none')
  await page.tap('企业')
  expect(draft.discount).toMatchObject({ mode: 'byAmount', amount: '500' })
})

test('a discount that is typed before the 0 takes its place', async () => {
  await signInAs(cast.stationManager)
  const draft = reactive(newDraft())
  draft.discount.mode = 'byAmount'
  const page = await mountPage({ render: () => h(CustomerCard, { draft }) })
  const amount = page.get<HTMLInputElement>('[placeholder=请输入优惠金额]')
  amount.element.value = '20'
  // The caret tells where the typing happened: after the first character, so the 2 is new and the
  // 0 was there before. With the caret at the end, the same text would be a typed 20.
  amount.element.setSelectionRange(1, 1)
  await amount.trigger('input')
  expect(draft.discount.amount).toBe('2')
})

test("a customer's own discount isn't taken for that of a contract that is still to be chosen", async () => {
  await signInAs(cast.stationManager)
  const draft = reactive(newDraft())
  // The draft carries a rate of 9 while no contract is chosen; the row for the contract's discount
  // must not show it.
  Object.assign(draft.discount, rateOf(0.9))
  const page = await mountPage({ render: () => h(CustomerCard, { draft }) })
  expect(page.row('合同折扣').text()).toContain('请先选择合同')
  // A contract states its rate in percent, so 85 becomes 8.5 on the scale of ten.
  populateFromContract(draft, { id: 1, contractNo: 'HT1', discountRate: 85 } as PartsContract)
  await flushPromises()
  expect(page.row('合同折扣').text()).toContain('8.5折（已计入合同单价）')
})
