import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { visitTargetDel, visitTargetList } from '@/api/marketing/dailyWork'
import { results } from '@/features/customerBook/results'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { nowText } from '@server/core/clock'
import { signInAs } from '@server/testing'
import Plan from './plan.vue'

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

test('the number of a target stays while its customer is being chosen, and is emptied for another customer', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(Plan)
  await page.tap('设定目标')
  const number = () => page.get('input').element.value
  /** Opens the list of customers, and returns the one that is marked as chosen. */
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
