import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { results } from '@/features/customerBook/results'
import { uploadsOf } from '@/kit/form/useUploads'
import { shownModals, shownToast } from '@/runtime/feedback'
import { reloadsOf } from '@/runtime/reloads'
import { isSending } from '@/runtime/submissions'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { salesCast } from '@server/marketing/cast'
import { salesMarket } from '@server/marketing/salesCustomers'
import { allAnswered, intercept, signInAs } from '@server/testing'
import activityDetail from './activityDetail.vue'
import ActivityFacts from './ActivityFacts.vue'
import addActivity from './addActivity.vue'

function standSomewhere() {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
}

async function openActivity() {
  const page = await mountPage(activityDetail, { id: '1' })
  const facts = () => page.findComponent(ActivityFacts)
  await expect.poll(() => facts().exists()).toBe(true)
  return { page, activity: () => facts().props('activity') }
}

test('a new activity is there again after the phone has ended the app, with the place that was entered', async () => {
  await signInAs(cast.salesperson)
  const open = async () => (await mountPage(addActivity)).findComponent(ActivityFacts).props('activity')
  const typed = { name: '冬季试驾', cityValue: '浙江省 湖州市 吴兴区', address: '物流园路12号' }
  Object.assign(await open(), typed)
  await endApp()
  standSomewhere()
  const activity = await open()
  for (let turn = 0; turn < 9; turn++) await flushPromises()
  expect(activity).toMatchObject(typed)
})

test.each([
  ['a line', standSomewhere, '位置接口获取数据失败'],
  ['a signal', () => {}, '位置获取失败！请稍后再试'],
])(
  'whoever looks for his place without %s is not sent to the settings of his phone',
  async (_, stand, told) => {
    await signInAs(cast.salesperson)
    stand()
    const { page } = await openActivity()
    await page.tap('编辑')
    intercept(url => (url.includes('Regeo') ? Promise.reject(new TypeError('no line')) : undefined))
    await page.get('.locate').trigger('click')
    await expect.poll(() => shownToast.value?.message).toBe(told)
    expect(shownModals).toEqual([])
  },
)

test('results are there again once the activity is edited, and gone when the user confirms that he cancels', async () => {
  await signInAs(cast.salesperson)
  async function open() {
    const { page, activity } = await openActivity()
    return { page, tap: page.tap, rows: () => activity().activityResults }
  }
  const before = await open()
  let { tap, rows } = before
  const stored = rows().length
  await tap('编辑')
  await tap('新增客户信息')
  await before.page.findAll('textarea').at(-1)!.setValue('询问两台牵引车')
  await endApp()
  ;({ tap, rows } = await open())
  expect(rows()).toHaveLength(stored)
  await tap('编辑')
  expect(rows()).toHaveLength(stored + 1)
  await tap('取消')
  expect(rows()).toHaveLength(stored + 1)
  await tap('确定')
  await endApp()
  ;({ tap, rows } = await open())
  await tap('编辑')
  expect(rows()).toHaveLength(stored)
})

test.each([
  ['ends with the editing that its user gives up', []],
  ['takes nothing of the next one along', ['编辑']],
])('a save that still waits for a photo %s', async (_, next) => {
  await signInAs(cast.salesperson)
  const { page } = await openActivity()
  await page.tap('编辑')
  await page.findAll('textarea').at(-1)!.setValue('询问两台牵引车')
  let arrive = () => {}
  const upload = new Promise<void>(resolve => (arrive = resolve))
  uploadsOf(page.page).add(upload)
  await page.tap('提交')
  await page.tap('取消')
  for (const button of next) await page.tap(button)
  uploadsOf(page.page).delete(upload)
  arrive()
  await expect.poll(() => isSending(page.page)).toBe(false)
  expect(page.text()).not.toContain('保存活动成功')
})

test('whoever gives up an edit without a line still reads the activity as it is stored', async () => {
  await signInAs(cast.salesperson)
  const { page, activity } = await openActivity()
  const { name } = activity()
  await page.tap('编辑')
  activity().name = '冬季试驾'
  intercept(() => Promise.reject(new TypeError('no line')))
  await page.tap('取消')
  await allAnswered()
  expect(activity().name).toBe(name)
})

test('a late answer does not replace what is being edited by then', async () => {
  await signInAs(cast.salesperson)
  const { page, activity } = await openActivity()
  let answer = () => {}
  intercept(url => {
    if (url.includes('getActivityDetail')) return new Promise(resolve => (answer = resolve))
  })
  await switchApps()
  await page.tap('编辑')
  activity().name = '冬季试驾'
  answer()
  await expect.poll(() => reloadsOf(page.page).size).toBe(0)
  expect(activity().name).toBe('冬季试驾')
})

test('a customer reaches the new row that he was chosen for, though the phone has ended the app meanwhile', async () => {
  await signInAs(cast.salesperson)
  async function open() {
    const { page, activity } = await openActivity()
    return { tap: page.tap, names: () => activity().activityResults.map(one => one.customerName) }
  }
  let { tap, names } = await open()
  const stored = names()
  await tap('编辑')
  await tap('新增客户信息')
  await endApp()
  results.activeData.set({ id: 7, name: '恒远物流', activeIndex: stored.length })
  ;({ tap, names } = await open())
  expect(names()).toEqual(stored)
  await tap('编辑')
  expect(names()).toEqual([...stored, '恒远物流'])
})

test('a save opens the tab of what is missing, and marks its row', async () => {
  standSomewhere()
  await signInAs(cast.salesperson)
  const page = await mountPage(addActivity)
  const activity = page.findComponent(ActivityFacts).props('activity')
  const marked = () =>
    page.findAll('[data-wrong] .label').map(label => [page.get('[aria-selected=true]').text(), label.text()])
  Object.assign(activity, { name: '冬季试驾', province: '33', city: '3301', address: '物流园路12号' })
  await page.tap('活动成果')
  await page.tap('保存')
  expect(marked()).toEqual([['活动简介', '活动公司']])
  const time = '2026-12-20 10:00'
  Object.assign(activity, { activityCustomerId: 1, type: '1', startTime: time, endTime: time })
  await page.tap('保存')
  expect(marked()).toEqual([['活动成果', '下次拜访时间']])
})

test('whoever has no customer yet hears what an activity needs first', async () => {
  standSomewhere()
  await signInAs(salesCast.administrator)
  const page = await mountPage(addActivity)
  const row = page.findAll('[role=button]').find(one => one.text().startsWith('活动公司'))!
  await vi.waitFor(async () => {
    await row.trigger('click') // no toast until the customers are counted
    expect(shownToast.value?.message).toBe('暂无客户，请先新建客户')
  })
})

test('the company of an activity is found by a part of its name, however many there are', async () => {
  standSomewhere()
  await signInAs(cast.salesperson)
  const page = await mountPage(addActivity)
  const row = () => page.findAll('[role=button]').find(one => one.text().startsWith('活动公司'))!
  const names = () => page.texts('[role=option]')
  await row().trigger('click')
  await expect.poll(() => names().length).toBeGreaterThan(20)
  const last = names().at(-1)!
  await page.get('input[type=search]').setValue(last.slice(2))
  await expect.poll(() => names()).toEqual([last])
  await page.get('[role=option]').trigger('click')
  expect(row().text()).toContain(last)
  const { activityCustomerId } = page.findComponent(ActivityFacts).props('activity')
  expect(salesMarket.customers.get(activityCustomerId)!.name).toBe(last)
})

test('a stored result, which is deleted at once, goes only after a question', async () => {
  await signInAs(cast.salesperson)
  const { page, activity } = await openActivity()
  const rows = () => activity().activityResults
  const stored = rows().length
  await page.tap('编辑')
  await page.tap('删除')
  await flushPromises()
  expect(rows()).toHaveLength(stored)
  await page.tap('确定')
  await expect.poll(() => rows()).toHaveLength(stored - 1)
})
