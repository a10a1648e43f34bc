import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import { salesPlanApi } from '@/api/marketing/monthPlans'
import { changeTypes, optTypes, planStatuses, type PlanCustomer } from '@/api/monthPlans'
import CustomerRow from '@/features/monthPlans/CustomerRow.vue'
import { customerData, customerDataItem } from '@/features/monthPlans/handOvers'
import TargetCustomer from '@/features/monthPlans/TargetCustomer.vue'
import DictRow from '@/kit/form/DictRow.vue'
import { shownModals } from '@/runtime/feedback'
import { createPage, pressBack, stackPages, type StackPage } from '@/runtime/stack'
import { endApp, lookElsewhere, mountPage, switchApps, testRouter, type Page } from '@/testing/page'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { customerWith } from '@server/marketing/customerBook/customers'
import { makeResponsible } from '@server/marketing/customerBook/rights'
import { planOf } from '@server/marketing/monthPlans/plans'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesPlans } from '@server/marketing/salesPlans'
import { allAnswered, decideApproval, loseAnswer, signInAs } from '@server/testing'
import TargetForm from '@/areas/marketing/crm/visit/monthPlan/add/index.vue'
import ChangeLog from '@/areas/marketing/crm/visit/monthPlan/audit/updateRecord.vue'
import LastMonth from '@/areas/marketing/crm/visit/monthPlan/list/lastMonthVisitPlan.vue'
import PlanPage from './index.vue'

/** The first save gets no answer, and another figure is typed before the second. */
async function saveTwice(page: Page) {
  loseAnswer(new RegExp(salesPlanApi.visitPlanSave.path))
  await page.get('[placeholder=请填写]').setValue('31')
  await page.tap('保存草稿')
  await page.shows('网络超时')
  await page.get('[placeholder=请填写]').setValue('35')
  await page.tap('保存草稿')
  await page.tap('确定') // sends again, though the first save may be stored
  await allAnswered()
}

/** Opens a draft for January that holds the first customer of the present plan. */
async function openDraft() {
  setClock('2026-12-26 10:00')
  const { id: memberId } = await signInAs(cast.salesperson)
  const [first, second] = planOf(salesPlans, memberId, '2026-12')!.rows
  const draft = { id: null, visitMonth: '2027-01', marketShare: 30, isSubmit: false, customerList: [first] }
  await salesPlanApi.visitPlanSave(draft)
  const plan = () => planOf(salesPlans, memberId, '2027-01')!
  const page = await mountPage(PlanPage, { pageType: 'details', id: String(plan().id) })
  return { page, plan, draft, first, second }
}

test("what was entered into a new plan is still there after a look at last month's review", async () => {
  setClock('2026-12-26 10:00')
  await signInAs(cast.salesperson)
  const page = await mountPage(PlanPage, { pageType: 'add', visitMonth: '2027-01' })
  const share = () => page.get<HTMLInputElement>('[placeholder=请填写]')
  await share().setValue('30')
  const row = { customerId: 1, customerName: '恒远物流', optType: '1' }
  customerDataItem.set({ changeType: changeTypes.add, selectCustomerItem: row })
  await switchApps()

  shownModals[0].answer(true)
  await flushPromises()
  expect(testRouter.currentRoute.value.path).toBe('/marketing/crm/visit/planReview/edit')
  await switchApps()
  await expect.poll(() => shownModals.length).toBe(1)
  expect([share().element.value, page.text().match(/恒远物流/g)?.length]).toEqual(['30', 1])
})

test('a look at the customers leaves what was entered about the chosen one, also after a restart', async () => {
  await signInAs(cast.salesperson)
  customerData.remove()
  const [customer] = (await salesBook.getCustomerList({ pageNum: 1, pageSize: 1 })).list
  async function choose() {
    const page = await mountPage(TargetForm, { visitMonth: '2027-01' })
    const { params, choose } = page.getComponent(TargetCustomer).props('form')
    choose(customer)
    await allAnswered()
    return params
  }
  const entered = { visitFrequencyNum: '21', transportScale: 95 }
  Object.assign(await choose(), entered)
  await endApp()
  expect(await choose()).toMatchObject(entered)
})

test('a new plan offers nothing to fill in until its target has been issued', async () => {
  setClock('2026-12-26 10:00')
  const { id: memberId } = await signInAs(cast.salesperson)
  for (const { id } of salesPlans.goals.where('memberId', memberId)) salesPlans.goals.remove(id)
  const page = await mountPage(PlanPage, { pageType: 'add', visitMonth: '2027-01' })
  await page.shows('1月目标未下达')
  expect(page.text()).not.toMatch(/保存草稿|提交审批/)
  expect(page.findAll('input')).toEqual([])

  salesPlans.goals.insert({ memberId, month: '2027-01', goal: 5 })
  await switchApps()
  await page.shows(/下达目标5台.*提交审批/s)
})

test('going back asks before it drops customers who were added to a plan', async () => {
  setClock('2026-12-26 10:00')
  await signInAs(cast.salesperson)
  const page = await mountPage(PlanPage, { pageType: 'add', visitMonth: '2027-01' })
  shownModals[0]?.answer(false)
  const row = { customerId: 1, customerName: '恒远物流', optType: '1' }
  customerDataItem.set({ changeType: changeTypes.add, selectCustomerItem: row })
  await switchApps()
  pressBack()
  await page.shows('有未保存的数据')
})

test.each<[string, meanwhile: (customerList: PlanCustomer[]) => unknown, answer: string]>([
  ['has closed', () => setClock('2027-01-16 10:00'), '现在不能填写该月的拜访计划'],
  [
    'has been planned on another phone',
    customerList =>
      salesPlanApi.visitPlanSave({
        id: null,
        visitMonth: '2027-01',
        marketShare: 35,
        isSubmit: false,
        customerList,
      }),
    '该月已有拜访计划',
  ],
])('a new plan whose month %s meanwhile can be read, and says so', async (_, meanwhile, answer) => {
  setClock('2026-12-26 10:00')
  const { id: memberId } = await signInAs(cast.salesperson)
  const [row] = planOf(salesPlans, memberId, '2026-12')!.rows
  const page = await mountPage(PlanPage, { pageType: 'add', visitMonth: '2027-01' })
  shownModals[0]?.answer(false)
  await page.get('[placeholder=请填写]').setValue('30')
  customerDataItem.set({
    changeType: changeTypes.add,
    selectCustomerItem: { ...row, id: undefined, optType: '1' },
  })
  await switchApps()
  await meanwhile([row])
  await page.tap('保存草稿')
  await page.shows(answer)
  expect(page.text()).toContain(row.customerName)
  expect(page.texts('button')).toContain('修改')
})

test('a draft that is open keeps the customers whom a review adds meanwhile', async () => {
  const { page, plan, first, second } = await openDraft()
  await page.get('[placeholder=请填写]').setValue('35')

  salesPlans.plans.update(plan().id, { rows: [...plan().rows, second] })
  await switchApps()
  await page.tap('保存草稿')
  await expect.poll(() => plan().marketShare).toBe(35)
  expect(plan().rows.map(row => row.customerId)).toEqual([first.customerId, second.customerId])
})

test('a plan that was submitted on another phone shows what was, and not what is being entered here', async () => {
  const { page, plan, draft } = await openDraft()
  await page.get('[placeholder=请填写]').setValue('33')
  await salesPlanApi.visitPlanSave({ ...draft, id: plan().id, marketShare: 37, isSubmit: true })
  await switchApps()
  await page.shows(/待审批.*市占率目标37%/s)
})

test('a customer whose save had no answer stands in the plan once after a restart, beside those who were added since', async () => {
  setClock('2026-12-26 10:00')
  const { id: memberId } = await signInAs(cast.salesperson)
  const rows = planOf(salesPlans, memberId, '2026-12')!.rows.slice(0, 3)
  const draft = {
    id: null,
    visitMonth: '2027-01',
    marketShare: 30,
    isSubmit: false,
    customerList: rows.slice(0, 1),
  }
  await salesPlanApi.visitPlanSave(draft)
  const plan = () => planOf(salesPlans, memberId, '2027-01')!
  const open = () => mountPage(PlanPage, { pageType: 'details', id: String(plan().id) })
  const page = await open()
  async function add(position: number) {
    const row = { ...rows[position], id: null, optType: '1', buyMonth: '2027-01-01' }
    customerDataItem.set({ changeType: changeTypes.add, selectCustomerItem: row })
    await switchApps()
  }
  await add(1)
  loseAnswer(new RegExp(salesPlanApi.visitPlanSave.path))
  await page.tap('保存草稿')
  await page.shows('网络超时')
  await add(2)
  await endApp()
  const again = await open()
  for (const { customerName } of rows) expect(again.text().split(customerName)).toHaveLength(2)
  await again.get('[placeholder=请填写]').setValue('35')
  await again.tap('保存草稿')
  await again.tap('确定') // sends again, though the first save may be stored
  await expect.poll(() => plan().marketShare).toBe(35)
  expect(plan().rows.map(one => one.customerId)).toEqual(rows.map(one => one.customerId))
})

test('what the order-dispatch table brought last month can be changed once it is carried over', async () => {
  setClock('2026-12-26 10:00')
  const { id: memberId } = await signInAs(cast.salesperson)
  const { id, rows } = planOf(salesPlans, memberId, '2026-12')!
  const [row] = rows
  const [truck] = row.intentionList!
  const dispatched = {
    ...row,
    isSyncOrderCustomer: '1',
    intentionList: [{ ...truck, weeklyPlan: 'WEEK_3', weeklyPlanName: '第三周' }],
  }
  salesPlans.plans.update(id, { rows: [dispatched] })
  const page = await mountPage(LastMonth, { visitMonth: '2027-01' })
  await page.shows(row.customerName)
  await page.get('[role=checkbox]').trigger('click')
  await page.tap('确定')
  const [carried] = customerDataItem.take()!.selectCustomers!
  expect(carried).toMatchObject({ customerId: row.customerId, id: null, optType: 1, buyMonth: '' })
  expect(carried).not.toHaveProperty('isSyncOrderCustomer')
  expect(carried.intentionList![0]).not.toHaveProperty('weeklyPlan')
})

test('the reason for changing a row is there again after the phone has ended the app', async () => {
  setClock('2026-12-26 10:00')
  const { id: memberId } = await signInAs(cast.salesperson)
  const { id } = planOf(salesPlans, memberId, '2026-12')!
  async function change() {
    const page = await mountPage(PlanPage, { pageType: 'details', id: String(id) })
    await page.tap('变更计划')
    await page
      .findAll('button')
      .find(one => one.text() === '修改')!
      .trigger('click')
    return page
  }
  const page = await change()
  page.getComponent(DictRow).vm.$emit('update:modelValue', '4')
  await flushPromises()
  const otherReason = '[placeholder=请输入其他原因]'
  await page.get(otherReason).setValue('运量上涨')
  await endApp()
  expect((await change()).get<HTMLInputElement>(otherReason).element.value).toBe('运量上涨')
})

test('a new truck of a planned customer is stored once when the first save got no answer', async () => {
  const { page, plan } = await openDraft()
  const [row] = plan().rows
  const [truck] = row.intentionList!
  const intentionList = [truck, { ...truck, id: null, goal: 0, optType: optTypes.added }]
  const changed = { ...row, intentionList, optType: optTypes.changed }
  await lookElsewhere(() =>
    customerDataItem.set({ changeType: changeTypes.edit, selectCustomerItem: changed }),
  )
  await saveTwice(page)
  expect(plan().rows[0].intentionList).toHaveLength(2)
})

test('a customer who takes the place of another stands in the plan once when the answer to its save got lost', async () => {
  const { page, plan, second } = await openDraft()
  const [original] = plan().rows
  const row = { ...second, id: original.id, optType: optTypes.changed, hasChangedCustomer: '1' }
  const answer = { changeType: changeTypes.replace, selectCustomerItem: row, original }
  await lookElsewhere(() => customerDataItem.set(answer))
  await saveTwice(page)
  expect(plan().rows.map(one => one.customerId)).toEqual([second.customerId])
})

test.each([planStatuses.waiting, planStatuses.draft])(
  "a manager reads whose plan he has opened, and isn't offered to change or withdraw it: state %s",
  async status => {
    const { id } = salesPlans.plans.only({
      memberId: cast.salesperson.memberId,
      status: planStatuses.waiting,
    })
    salesPlans.plans.update(id, { status })
    await signInAs(cast.provinceManager)
    const page = await mountPage(PlanPage, { pageType: 'details', id: String(id) })
    await page.shows(`提报人${cast.salesperson.name}`)
    expect(page.texts('button').filter(text => /撤回|变更|修改|添加/.test(text))).toEqual([])
  },
)

test('a target of an approved plan makes way for another customer with its reason, which the log tells', async () => {
  setClock('2026-12-10 10:00')
  const { id: memberId } = await signInAs(cast.salesperson)
  const { id, rows } = planOf(salesPlans, memberId, '2026-12')!
  const page = await mountPage(PlanPage, { pageType: 'details', id: String(id) })
  const fill = async (texts: object) => {
    for (const [label, text] of Object.entries(texts))
      await page.row(label).get('input, textarea').setValue(text)
  }
  await page.tap('变更计划')
  await page.tap('更换')
  page.getComponent(DictRow).vm.$emit('update:modelValue', '3')
  await flushPromises()
  await fill({ 丢单台数: 2, 竞品名称: '远航', 丢单原因: '价格' })
  await page.tap('确定')

  const form = testRouter.resolve(testRouter.currentRoute.value.fullPath) as unknown as StackPage['route']
  stackPages.push(createPage(1, { ...form, meta: { view: TargetForm } }))
  await flushPromises()
  const { list } = await salesBook.getCustomerList({ filterOwner: '1', pageNum: 1, pageSize: 100 })
  const other = list.find(one => !rows.some(row => row.customerId === one.id))!
  page.getComponent(CustomerRow).vm.$emit('choose', other)
  await flushPromises()
  await fill({ 运力规模: 80, 单程路线距离: 45, 运力描述: '缺十台' })
  for (const question of ['存在充换电站', '有建站计划'])
    await page.row(question).findAll('[role=radio]')[1].trigger('click')
  await page.tap('确定')
  stackPages.pop()
  await flushPromises()
  await page.tap('提交审批')
  await page.shows('提交审批成功')

  decideApproval('拜访计划变更')
  const replaced = rows.at(-1)!
  const { rows: now } = planOf(salesPlans, memberId, '2026-12')!
  expect(now.map(row => row.customerId)).toEqual([...rows.slice(0, -1).map(row => row.customerId), other.id])
  const log = await mountPage(ChangeLog, { visitPlanId: String(id) })
  for (const line of [
    `更换前客户名称：${replaced.customerName}`,
    `更换后客户名称：${other.name}`,
    '更换理由：丢单',
    '丢单台数：2',
  ])
    expect(log.text()).toContain(line)
})

test('a customer of the order-dispatch table can be removed from a plan only once he has gone to a colleague', async () => {
  setClock('2026-12-26 10:00')
  const { id: memberId } = await signInAs(cast.salesperson)
  const [gone, kept] = planOf(salesPlans, memberId, '2026-12')!.rows.map(row => ({
    ...row,
    id: null,
    optType: '1',
    buyMonth: '2027-01-01',
    isSyncOrderCustomer: '1',
  }))
  const page = await mountPage(PlanPage, { pageType: 'add', visitMonth: '2027-01' })
  shownModals[0].answer(false)
  customerDataItem.set({ changeType: changeTypes.add, selectCustomers: [kept, gone], appendCustomers: true })
  await switchApps()
  makeResponsible(salesMarket, customerWith(salesMarket, gone.customerId), cast.secondSalesperson.memberId)
  await page.get('[placeholder=请填写]').setValue('30')
  await page.tap('移除')
  expect(page.text()).toContain('目标客户不支持移除')
  await page.tap('提交审批')
  await page.tap('确定')
  await page.tap('移除')
  await page.tap('提交审批')
  await page.tap('仍然提交')
  await page.shows('提交审批成功')
  const rows = planOf(salesPlans, memberId, '2027-01')!.rows
  expect(rows.map(row => row.customerId)).toEqual([kept.customerId])
})
