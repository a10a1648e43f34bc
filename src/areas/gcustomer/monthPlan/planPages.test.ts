import { flushPromises } from '@vue/test-utils'
import { pick } from 'es-toolkit'
import { beforeEach, expect, test, vi } from 'vitest'
import { internationalBook } from '@/api/gcustomer/crm'
import { internationalPlanApi as api } from '@/api/gcustomer/monthPlans'
import { changeTypes, optTypes, planStatuses, unreviewed, type PlanCustomer } from '@/api/monthPlans'
import CustomerRow from '@/features/monthPlans/CustomerRow.vue'
import { customerData, customerDataItem } from '@/features/monthPlans/handOvers'
import TargetCustomer from '@/features/monthPlans/TargetCustomer.vue'
import { shownModals } from '@/runtime/feedback'
import DictRow from '@/kit/form/DictRow.vue'
import { endApp, lookElsewhere, mountPage } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { internationalPlans } from '@server/gcustomer/monthPlans'
import { decideApproval, intercept, loseAnswer, signInAs } from '@server/testing'
import AddTarget from './add/index.vue'
import AddCare from './add/relationship.vue'
import PlanPage from './detail/index.vue'
import PlanList from './list/index.vue'
import LastMonth from './list/lastMonthVisitPlan.vue'

const page = { pageNum: 1, pageSize: 5 }
const plansOf = async (year: number) => (await api.monthVisitList({ year, ...page })).list

const sees = (text: string) => expect.poll(() => document.body.textContent).toContain(text)

beforeEach(() => void vi.setSystemTime('2026-12-27T10:00:00+08:00'))

test('a new plan whose first save got lost is changed and saved again, and found in the list', async () => {
  await signInAs(internationalCast.representative)
  const { customerList } = await api.visitPlanDetail({ id: (await plansOf(2026))[0].id })
  const rows = customerList.map(row => ({ ...row, id: null, optType: optTypes.added }))
  const plan = await mountPage(PlanPage, { pageType: 'add', visitMonth: '2027-01' })
  const add = (row: PlanCustomer) =>
    lookElsewhere(() => customerDataItem.set({ changeType: changeTypes.add, selectCustomerItem: row }))
  shownModals[0].answer(false)
  await add(rows[0])

  loseAnswer(/visitPlanSave/)
  await plan.tap('保存草稿')
  await sees('网络超时')
  await add(rows[1])
  await plan.tap('保存草稿')
  await plan.tap('确定') // sends again, though the first save may be stored
  await expect.poll(() => plansOf(2027)).toMatchObject([{ customerCount: 2 }])
})

test("in the last days of a year its list also shows the next one's first plan", async () => {
  await signInAs(internationalCast.representative)
  const [{ id }] = await plansOf(2026)
  const { customerList, marketShare } = await api.visitPlanDetail({ id })
  await api.visitPlanSave({ id: null, visitMonth: '2027-01', marketShare, isSubmit: false, customerList })
  await mountPage(PlanList)
  await sees('2027年01月')
  expect((await plansOf(2026)).map(one => one.visitMonth.slice(0, 7)).slice(0, 2)).toEqual([
    '2027-01',
    '2026-12',
  ])
  vi.setSystemTime('2027-01-02T10:00:00+08:00')
  expect((await plansOf(2026))[0].id).toBe(id)
})

test('whoever is reminded of a review, for which there is no page abroad, can only read that', async () => {
  await signInAs(internationalCast.representative)
  intercept(url =>
    url.includes('getLastMonthCustomerNew')
      ? Response.json({ code: unreviewed, goal: 8, list: [], dtos: [], unReplayMonthStr: '2026年12月' })
      : undefined,
  )
  const plan = await mountPage(PlanPage, { pageType: 'add', visitMonth: '2027-01' })
  await sees('2026年12月的拜访计划还未复盘')
  expect(plan.texts('[role=dialog] button')).toEqual(['我知道了'])
})

test('a plan that was approved while the user was elsewhere shows it on return', async () => {
  await signInAs(internationalCast.colleague)
  await mountPage(PlanPage, { pageType: 'details', id: String((await plansOf(2027))[0].id) })
  await sees('撤回审批')
  await lookElsewhere(() => decideApproval('拜访计划：苏晴'))
  await sees('变更计划')
})

test('a plan that was approved meanwhile is no longer withdrawn, and shows it', async () => {
  await signInAs(internationalCast.colleague)
  const plan = await mountPage(PlanPage, { pageType: 'details', id: String((await plansOf(2027))[0].id) })
  await sees('待审批')
  decideApproval('拜访计划：苏晴')
  await plan.tap('撤回审批')
  await plan.tap('确定')
  await sees('审批已结束，不能撤回')
  await sees('已审批')
})

test('a plan that the phone has ended the app over still has its new rows, and so has the form of one', async () => {
  await signInAs(internationalCast.representative)
  const { customerList } = await api.visitPlanDetail({ id: (await plansOf(2026))[0].id })
  const month = { visitMonth: '2027-01' }
  await mountPage(PlanPage, { pageType: 'add', ...month })
  shownModals[0].answer(false)
  customerDataItem.set({
    changeType: changeTypes.add,
    selectCustomerItem: { ...customerList[0], id: null, optType: optTypes.added },
  })
  await lookElsewhere()
  await sees('湄南金象物流')
  await endApp()

  const again = await mountPage(PlanPage, { pageType: 'add', ...month })
  await sees('湄南金象物流')
  expect(shownModals).toEqual([])
  await again.tap('添加目标客户')
  const goal = '[placeholder=请输入销售目标金额]'
  const form = await mountPage(AddTarget, month)
  await form.get(goal).setValue('120.5')
  const { params } = form.getComponent(TargetCustomer).props('form')
  Object.assign(params, pick(customerList[0], ['customerId', 'customerName']))
  await endApp()

  // A colleague has planned the customer meanwhile.
  intercept(url =>
    url.includes('visitPlanCustomerCheck')
      ? Response.json({ targetMonthFlag: true, accountName: '苏晴' })
      : undefined,
  )
  const formAgain = await mountPage(AddTarget, month)
  expect(formAgain.get<HTMLInputElement>(goal).element.value).toBe('120.5')
  await sees('该客户已是苏晴当月的目标客户')
})

test("a customer's target that is no number is asked for again before the plan has it", async () => {
  await signInAs(internationalCast.representative)
  const [{ id }] = await plansOf(2026)
  const { customerList } = await api.visitPlanDetail({ id })
  customerDataItem.take()
  customerData.set({ changeType: changeTypes.edit, selectCustomerItem: customerList[0] })
  const form = await mountPage(AddTarget, { visitMonth: '2026-12' })
  await form.get('[placeholder=请输入销售目标金额]').setValue('12,5')
  await form.tap('确定')
  await sees('请输入销售目标金额')
  expect(customerDataItem.get()).toBeUndefined()
})

test('a form still tells which row it replaces after a look at another one and a restart', async () => {
  await signInAs(internationalCast.representative)
  const [{ id }] = await plansOf(2026)
  const [row] = (await api.visitPlanDetail({ id })).customerList
  customerDataItem.take()
  customerData.set({ changeType: changeTypes.edit, selectCustomerItem: row })
  const month = { visitMonth: '2026-12' }
  await mountPage(AddTarget, month)
  customerData.remove() // the first form has already read it
  await endApp()
  const form = await mountPage(AddTarget, month)
  await form.tap('确定')
  await expect.poll(() => customerDataItem.get()?.original?.customerId).toBe(row.customerId)
})

test('a look at the model of a demanded truck leaves it as it is', async () => {
  await signInAs(internationalCast.representative)
  const [{ id }] = await plansOf(2026)
  const { customerList } = await api.visitPlanDetail({ id })
  customerData.set({ changeType: changeTypes.edit, selectCustomerItem: customerList[0] })
  const form = await mountPage(AddTarget, { visitMonth: '2026-12' })
  const model = form.findAllComponents(DictRow).find(one => one.text().startsWith('需求车型'))!
  const before = model.text()
  expect(before).toContain(customerList[0].intentionList?.[0].predictBuyCarName)
  await model.get('.row').trigger('click')
  await flushPromises()
  await form.tap('确定')
  expect(model.get('.row').text()).toBe(before)
})

test('a change of an approved plan goes on after the phone has ended the app', async () => {
  await signInAs(internationalCast.representative)
  const [{ id }] = await plansOf(2026)
  const { customerList } = await api.visitPlanDetail({ id })
  const query = { pageType: 'details', id: String(id) }
  const plan = await mountPage(PlanPage, query)
  await plan.tap('变更计划')
  customerDataItem.set({
    changeType: changeTypes.edit,
    selectCustomerItem: { ...customerList[0], goal: 199, optType: optTypes.changed },
  })
  await lookElsewhere()
  await sees('199万元')
  const removed = { ...customerList[1], optType: optTypes.removed }
  customerDataItem.set({ changeType: changeTypes.edit, selectCustomerItem: removed })
  await lookElsewhere()
  await endApp()
  const again = await mountPage(PlanPage, query)
  await sees('199万元')
  await sees('保存后移除')
  expect(again.text().split(removed.customerName)).toHaveLength(2)
  await sees('提交审批')
})

test('a customer who was removed by mistake can be chosen again before the save', async () => {
  await signInAs(internationalCast.representative)
  const [{ id }] = await plansOf(2026)
  const plan = await mountPage(PlanPage, { pageType: 'details', id: String(id) })
  await plan.tap('变更计划')
  const { customerList } = await api.visitPlanDetail({ id })
  const planned = customerList.map(row => row.customerId)
  const offersWithout = async () => (await plan.tap('添加目标客户'), customerData.get()?.customerIdList)
  expect(await offersWithout()).toEqual(expect.arrayContaining(planned))
  customerDataItem.set({
    changeType: changeTypes.edit,
    selectCustomerItem: { ...customerList[0], optType: optTypes.removed },
  })
  await lookElsewhere()
  expect(await offersWithout()).not.toContain(planned[0])
})

test('a customer in care who was stored without an answer shows on the new plan below', async () => {
  await signInAs(internationalCast.representative)
  const { list } = await internationalBook.getCustomerList({ ...page, filterOwner: '1' })
  const plan = await mountPage(PlanPage, { pageType: 'add', visitMonth: '2027-01' })
  shownModals[0].answer(false)
  const { id: customerId, name } = list[0]
  const visits = { customerId, visitMonth: '2027-01', planVisitCount: '3' }
  await lookElsewhere(() => api.saveCustomerRelationship(visits))
  await plan.shows(name)
})

test('a customer in care stays on a new plan whose server tells of him only once it is saved', async () => {
  await signInAs(internationalCast.representative)
  intercept(url =>
    url.includes('getLastMonthCustomerNew') ? Response.json({ code: 1, goal: 5 }) : undefined,
  )
  const { list } = await internationalBook.getCustomerList({ ...page, filterOwner: '1' })
  const month = { visitMonth: '2027-01' }
  const plan = await mountPage(PlanPage, { pageType: 'add', ...month })
  const row = await api.saveCustomerRelationship({ customerId: list[0].id, planVisitCount: '3', ...month })
  await lookElsewhere(() => customerDataItem.set({ changeType: changeTypes.add, selectCustomerItem: row }))
  await lookElsewhere()
  expect(plan.text().split(list[0].name)).toHaveLength(2)
  await endApp()
  const again = await mountPage(PlanPage, { pageType: 'add', ...month })
  await again.shows(list[0].name)
  await lookElsewhere()
  expect(again.text().split(list[0].name)).toHaveLength(2)
})

test('whoever plans visits to a customer in care reads that he has submitted the plan on another phone', async () => {
  await signInAs(internationalCast.representative)
  const [{ id }] = await plansOf(2026)
  const { list } = await internationalBook.getCustomerList({ ...page, filterOwner: '1' })
  customerData.set({ changeType: changeTypes.add })
  const form = await mountPage(AddCare, { visitMonth: '2026-12' })
  form.getComponent(CustomerRow).vm.$emit('choose', list[0])
  await form.getComponent(DictRow).setValue('3')
  internationalPlans.plans.update(Number(id), { status: planStatuses.waiting })
  await form.tap('确定')
  await form.shows('已提交或已结束，不能再修改')
})

test('customers ticked in the month before go back as new rows, in the order in which they stand there', async () => {
  await signInAs(internationalCast.representative)
  const shown = await mountPage(LastMonth, { visitMonth: '2027-01' })
  const cards = await vi.waitUntil(() => shown.findAll('article').length > 1 && shown.findAll('article'))
  for (const position of [0, 2, 1, 0]) await cards[position].trigger('click')
  await shown.findAll('button').at(-1)!.trigger('click')
  await flushPromises()
  const [, ...others] = await api.getLastMonthCustomer({ visitMonth: '2026-12' })
  expect(customerDataItem.take()?.selectCustomers).toMatchObject(
    others.map(({ customerId }) => ({ customerId, id: null })),
  )
})

test("what is typed about a target customer's transport while that fails to load stays when it comes", async () => {
  await signInAs(internationalCast.representative)
  customerData.remove()
  const target = await mountPage(AddTarget, { visitMonth: '2026-12' })
  const form = target.getComponent(TargetCustomer).props('form')
  const { list } = await internationalBook.getCustomerList({ pageNum: 1, pageSize: 1 })
  let isDown = true
  intercept(url =>
    !url.includes('customerTransport')
      ? undefined
      : isDown
        ? new Response('{}', { status: 500 })
        : Response.json({ transportScale: 80, onewayMileage: 40 }),
  )
  form.choose(list[0])
  await target.shows('部分内容未能加载')
  form.params.transportScale = 95
  isDown = false
  await target.tap('重试')
  await expect.poll(() => form.params).toMatchObject({ transportScale: 95, onewayMileage: 40 })
})

test("another target customer doesn't get the former one's transport data where his own fail to load", async () => {
  await signInAs(internationalCast.representative)
  customerData.remove()
  const form = (await mountPage(AddTarget, { visitMonth: '2026-12' }))
    .getComponent(TargetCustomer)
    .props('form')
  const { list } = await internationalBook.getCustomerList({ pageNum: 1, pageSize: 2 })
  let fails = false
  intercept(url =>
    !url.includes('customerTransport')
      ? undefined
      : fails
        ? new Response('{}', { status: 500 })
        : Response.json({ transportScale: 80 }),
  )
  form.choose(list[0])
  await expect.poll(() => form.params.transportScale).toBe(80)
  fails = true
  form.choose(list[1])
  await flushPromises()
  expect(form.params).toMatchObject({ customerId: list[1].id, transportScale: '' })
})
