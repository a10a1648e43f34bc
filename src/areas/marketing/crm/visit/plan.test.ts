import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { customerCates, type Id } from '@/api/customerBook'
import { salesBook } from '@/api/marketing/crm'
import { visitTargetAdd, visitTargetDel, visitTargetList, visitTargetModify } from '@/api/marketing/dailyWork'
import { results } from '@/features/customerBook/results'
import DateSheet from '@/kit/sheets/DateSheet.vue'
import { endApp, mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { nowText } from '@server/core/clock'
import { loseAnswer, signInAs } from '@server/testing'
import Plan from './plan.vue'
import PlanCard from './plan/PlanCard.vue'

test('a target that is edited when the month ends goes into the new one, if the user wants that', async () => {
  vi.setSystemTime('2026-12-31 18:00')
  await signInAs(cast.salesperson)
  const carsOf = async (targetTime: string) =>
    (await visitTargetList({ targetTime })).dataList?.map(one => one.carNum)
  const page = await mountPage(Plan)
  await page.tap('变更目标')
  await page.tap('编辑')
  await page.get('input').setValue('30')

  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  expect(page.text()).toContain('2026年12月')
  await page.tap('保存')
  expect(page.text()).toContain('2026年12月已结束，是否设为2027年01月的目标？')
  expect(await carsOf('2027-01')).toEqual([])
  await page.tap('确定')
  await expect.poll(() => carsOf('2027-01')).toEqual([30])
  expect(await carsOf('2026-12')).toEqual([12])
  await page.shows('目标 30台')
  expect(page.text()).toContain('2027年01月')
})

test('a target that was deleted on another phone is gone when the user is back', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Plan)
  await page.shows('变更目标')
  const { dataList = [] } = await visitTargetList({ targetTime: nowText().slice(0, 7) })
  for (const { id } of dataList) await visitTargetDel({ id: id! })
  await switchApps()
  expect(page.text()).toContain('月还没有目标客户')
})

test('targets that are being set are there again after the phone has ended the app', async () => {
  await signInAs(cast.salesperson)
  const openForm = async (...buttons: string[]) => {
    const page = await mountPage(Plan)
    await page.shows('变更目标')
    for (const button of buttons) await page.tap(button)
    return page
  }
  for (const way of [['设定目标'], ['变更目标', '编辑']]) {
    await (await openForm(...way)).get('input').setValue('31')
    await endApp()
    const page = await openForm(...way)
    expect(page.get('input').element.value).toBe('31')
  }
})

test('the target number stays while its customer is chosen, and another one, for whom the list asks, begins anew', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Plan)
  await page.tap('设定目标')
  const number = () => page.get('input').element.value
  /** Answers whom the list takes for chosen already. */
  async function openList() {
    const row = page.row('场景客户')
    await row.trigger('click')
    await flushPromises()
    return testRouter.currentRoute.value.query.filterInfo
  }
  await page.get('input').setValue('31')
  expect(await openList()).toBeFalsy()
  expect(number()).toBe('31')
  const choose = async (id: number) => {
    results.activeData.set({ activeIndex: 0, subIndex: -1, id, name: `客户${id}` })
    await switchApps()
    await page.shows(`客户${id}`)
  }
  for (const id of [7, 7]) await choose(id)
  expect(number()).toBe('31')
  expect(await openList()).toBe('7')
  await choose(8)
  expect(number()).toBe('')
})

test('a target that is edited in place asks before its changes are dropped', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Plan)
  await page.shows('变更目标')
  for (const button of ['变更目标', '编辑']) await page.tap(button)
  await page.get('input').setValue('31')
  await page.tap('取消')
  expect(page.get('input').element.value).toBe('31')
  await page.tap('确定')
  expect(page.find('input').exists()).toBe(false)
  expect(page.text()).toContain('结束变更')
})

test('targets that are being set are dropped only after a question', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Plan)
  await page.tap('设定目标')
  await page.get('input').setValue('31')
  await page.get('[aria-label=返回]').trigger('click')
  expect(page.get('input').element.value).toBe('31')
  await page.tap('确定')
  expect(page.text()).toContain('变更目标')
})

test('a target whose answer got lost can be corrected after a look at another app, and stays when another one is added', async () => {
  vi.setSystemTime('2026-12-28 09:00')
  await signInAs(cast.salesperson)
  const targetTime = '2027-01'
  const stored = async () => (await visitTargetList({ targetTime })).dataList?.map(one => one.carNum)
  const [scenes, fleets] = await Promise.all(
    [customerCates.scene, customerCates.fleet].map(async customerCate => {
      const { list } = await salesBook.getCustomerList({ customerCate, pageNum: 1, pageSize: 2 })
      return list.map(one => one.id)
    }),
  )
  const page = await mountPage(Plan)
  async function add(customerId: Id, carNum: number) {
    await page.tap('设定目标')
    const sonCustomerList = [{ customerId: fleets[0], customerName: '车队' }]
    Object.assign(page.getComponent(PlanCard).props('item'), { customerId, sonCustomerList })
    await page.get('input').setValue(carNum)
    await page.tap('提交')
  }
  page.findComponent(DateSheet).vm.$emit('confirm', targetTime)
  await page.shows('设定目标')
  loseAnswer(new RegExp(visitTargetAdd.path))
  await add(scenes[0], 2)
  expect(await stored()).toEqual([2])
  await switchApps()
  loseAnswer(new RegExp(visitTargetAdd.path))
  await page.get('input').setValue(3)
  await page.tap('提交')
  expect(await stored()).toEqual([3])
  await page.get('[aria-label=返回]').trigger('click')
  await page.tap('确定')
  await page.shows('目标 3台')
  await add(scenes[1], 4)
  await expect.poll(stored).toEqual([3, 4])
})

test('a new target whose answer got lost can be corrected before and after a restart, and stays when another one follows', async () => {
  await signInAs(cast.salesperson)
  const month = { targetTime: nowText().slice(0, 7) }
  const [{ id, customerId, sonCustomerList }] = (await visitTargetList(month)).dataList!
  await visitTargetDel({ id: id! })
  const scenes = { customerCate: customerCates.scene, pageNum: 1, pageSize: 2 }
  const next = (await salesBook.getCustomerList(scenes)).list.find(one => one.id !== customerId)!
  const openForm = async () => {
    const page = await mountPage(Plan)
    await page.tap('设定目标')
    return { page, target: page.getComponent(PlanCard).props('item') }
  }

  let { page, target } = await openForm()
  Object.assign(target, { customerId, sonCustomerList, carNum: 2 })
  for (const [before, after] of [
    [3, 3],
    [3, 5],
    [5, 5],
  ]) {
    loseAnswer(new RegExp(visitTargetAdd.path))
    await page.tap('提交')
    target.carNum = before
    await endApp()
    ;({ page, target } = await openForm())
    target.carNum = after
  }
  results.activeData.set({ activeIndex: 0, subIndex: -1, id: next.id, name: next.name })
  await switchApps()
  Object.assign(target, { carNum: 4, sonCustomerList })
  await page.tap('提交')
  await page.shows('目标 4台')
  expect((await visitTargetList(month)).dataList!.map(one => one.carNum)).toEqual([5, 4])
})

test.each([
  ['one is exchanged after a restart', true, [2], false, [2, 1]],
  ['both stay after a restart when one is exchanged and the other removed', true, [2], true, [0, 1, 2]],
  ['one is exchanged, for a former target at first', false, [3, 2], false, [2, 1]],
])('of two new targets without an answer, %s', async (_, restarts, choices, removes, expected) => {
  await signInAs(cast.salesperson)
  const month = { targetTime: nowText().slice(0, 7) }
  const [{ customerId: former, sonCustomerList }] = (await visitTargetList(month)).dataList!
  const scenes = { customerCate: customerCates.scene, pageNum: 1, pageSize: 4 }
  const own = (await salesBook.getCustomerList(scenes)).list.map(one => one.id)
  const customerIds = [...own.filter(id => id !== former).slice(0, 3), former]
  async function openForm() {
    const page = await mountPage(Plan)
    await page.tap('设定目标')
    return page
  }
  const enter = (nth: number, customerId: Id) =>
    Object.assign(page.findAllComponents(PlanCard)[nth].props('item'), {
      customerId,
      carNum: 2,
      sonCustomerList,
    })
  let page = await openForm()
  await page.tap('添加客户')
  for (const nth of [0, 1]) enter(nth, customerIds[nth])
  loseAnswer(new RegExp(visitTargetAdd.path))
  await page.tap('提交')
  if (restarts) {
    await endApp()
    page = await openForm()
  }
  for (const choice of choices) {
    results.activeData.set({ activeIndex: 0, subIndex: -1, id: customerIds[choice], name: '另一客户' })
    await switchApps()
    enter(0, customerIds[choice])
  }
  if (removes) for (const button of ['删除', '确定']) await page.tap(button)
  await page.tap('提交')
  await page.shows('新增成功')
  const { dataList } = await visitTargetList(month)
  expect(dataList!.map(one => customerIds.indexOf(one.customerId))).toEqual([3, ...expected])
})

test.each([
  ['', false],
  [', also with a restart between them,', true],
])('a target that is corrected after a lost answer%s has used up one change', async (_, restarts) => {
  await signInAs(cast.salesperson)
  async function openForm() {
    const page = await mountPage(Plan)
    await page.tap('变更目标')
    await page.tap('编辑')
    return page
  }
  let page = await openForm()
  await page.get('input').setValue(30)
  loseAnswer(new RegExp(visitTargetModify.path))
  await page.tap('保存')
  await page.get('input').setValue(31)
  if (restarts) {
    await endApp()
    page = await openForm()
  }
  await page.tap('保存')
  await page.shows('目标 31台')
  expect(page.text()).toContain('变更次数1/2')
})

test('a target that another phone has deleted while it is edited can be added after the refusal', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Plan)
  await page.tap('变更目标')
  await page.tap('编辑')
  await page.get('input').setValue('30')
  const month = { targetTime: nowText().slice(0, 7) }
  const [{ id }] = (await visitTargetList(month)).dataList!
  await visitTargetDel({ id: id! })
  await page.tap('保存')
  await page.tap('提交')
  await page.shows('目标 30台')
  expect((await visitTargetList(month)).dataList!.map(one => one.carNum)).toContain(30)
})
