/*
 * Tests the pages for capacity plans together: the form, the comparison, the history and the
 * settings, plus the formatters of typed numbers. The pages run against a test server, whose
 * answers are broken, held back or replaced to bring about failures and races. A plan reaches the
 * form through `needGetProgrammeData`, set either before the page is mounted or while it is open,
 * and then picked up when the user comes back to it. `endApp` followed by a new mount stands for a
 * restart, and shows which input outlives it.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import {
  costCalcDelete,
  costCalcPageList,
  costCalcSave,
  getParameter,
} from '@/api/marketing/capacityCalculation'
import { childView } from '@/runtime/childView'
import { EventBus } from '@/runtime/emitter'
import { endApp, lookElsewhere, mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { breakDown, holdUp, intercept, signInAs } from '@server/testing'
import Add from './add.vue'
import History from './history.vue'
import {
  formatterPositiveInteger,
  formatterPositiveInteger2,
  formatterPositiveNumbers,
  needGetProgrammeData,
} from './planForm'
import PlansComparison from './plansComparison.vue'
import Setting from './setting.vue'

// A second point is dropped, a leading one too, and a comma counts as a point. The two integer
// formatters differ on zero: the first empties the field, the second keeps "0".
it.each([
  [formatterPositiveNumbers, '12a.5b6', '12.56'],
  [formatterPositiveNumbers, '.1.2.34', '1.23'],
  [formatterPositiveNumbers, '12,5', '12.5'],
  [formatterPositiveInteger, '0', ''],
  [formatterPositiveInteger2, '0.5', '0'],
])('formats what is typed (%#)', (formatter, typed, shown) => {
  expect(formatter(typed)).toBe(shown)
})

it('brings hidden rows back after a plan was dropped', async () => {
  await signInAs(cast.salesperson)
  const { list } = await costCalcPageList({ pageNum: 1, pageSize: 3 })
  // Three plans, because a comparison needs at least two: the first removal is allowed, the second
  // is refused with a message.
  const page = await mountPage(PlansComparison, { ids: list.map(({ id }) => id).join(',') })
  await page.shows('挂车单价')
  await page.get('[role=checkbox]').trigger('click')
  await page.get('[aria-label^=移除]').trigger('click')
  expect(page.text()).not.toContain('挂车单价')
  await page.get('[role=checkbox]').trigger('click')
  expect(page.text()).toContain('挂车单价')
  await page.get('[aria-label^=移除]').trigger('click')
  expect(page.text()).toContain('最少保留两个对比项')
})

it('shares only the plans that are still compared', async () => {
  await signInAs(cast.salesperson)
  const { list } = await costCalcPageList({ pageNum: 1, pageSize: 3 })
  const page = await mountPage(PlansComparison, { ids: list.map(({ id }) => id).join(',') })
  await page.shows('挂车单价')
  await page.get('[aria-label^=移除]').trigger('click')
  await page.tap('分享')
  await expect.poll(() => childView.value).toBeTruthy()
  // The address is decoded first, as encrypted ids may hold characters that are escaped in it.
  // Only the first plan was removed, hence the one false.
  const shared = decodeURIComponent(childView.value!.address)
  expect(list.map(plan => shared.includes(plan.encryptId))).toEqual([false, true, true])
})

it('offers no saving of settings that failed to load', async () => {
  await signInAs(cast.salesperson)
  // Has to precede mounting, so that the very first request for the settings fails.
  breakDown()
  const page = await mountPage(Setting)
  await flushPromises()
  await page.shows('网络超时')
  expect(page.text()).not.toContain('保存')
})

it('has settings that were typed again after a restart, and saves them', async () => {
  await signInAs(cast.salesperson)
  const open = async () => {
    const page = await mountPage(Setting)
    return { page, tax: await vi.waitUntil(() => page.findAll('input')[2]) }
  }
  // Typed but not saved, so after the restart the value can't come from the server.
  await (await open()).tax.setValue('17')
  await endApp()
  const { page, tax } = await open()
  expect(tax.element.value).toBe('17')
  await page.tap('保存')
  // The field holds text, but the server has to receive the number 17.
  await expect.poll(() => getParameter()).toContainEqual({ keyUni: 'taxRatio', value: 17 })
})

it('sends settings back with all that the server has listed', async () => {
  await signInAs(cast.salesperson)
  // Items with an id, and one with its value as text, to see whether they survive the way through
  // the form.
  const [tax, other] = [
    { keyUni: 'taxRatio', value: 9, id: 3 },
    { keyUni: 'loanRatio', value: '4.50', id: 8 },
  ]
  const sent: unknown[] = []
  // A callback that returns a response answers in the server's place; one that returns nothing
  // lets the request go on.
  intercept((url, { body }) => {
    if (url.endsWith('getParameter')) return Response.json([tax, other])
    if (url.endsWith('setParameter')) sent.push(JSON.parse(String(body)))
  })
  const page = await mountPage(Setting)
  // The length is tested first, because an empty array is truthy and would end the wait too early.
  const inputs = await vi.waitUntil(() => page.findAll('input').length && page.findAll('input'))
  for (const input of inputs) await input.setValue('17')
  await page.tap('保存')
  // Every input was set to 17, yet `loanRatio` must go back just as it came, with its id and the
  // text "4.50". Exactly one request may be sent.
  await expect.poll(() => sent).toEqual([[{ ...tax, value: 17 }, other]])
})

const savedPlans = async () => (await costCalcPageList({ pageNum: 1, pageSize: 20 })).list
/**
 * Opens the form on a saved plan. The plan is handed over before mounting, and the wait for the
 * truck's name makes sure that it has been filled in before a test types.
 */
async function edit(id: number) {
  needGetProgrammeData.set({ type: 'edit', id })
  const page = await mountPage(Add)
  await expect.poll(() => page.get('[aria-label=车辆信息]').text()).toContain('Korvel')
  return {
    page,
    // Returns the id in the address of the results page, which tells under which plan the form was
    // saved.
    async save() {
      await page.get('.action-bar button').trigger('click')
      await expect.poll(() => testRouter.currentRoute.value.path).toMatch(/calculationResults$/)
      return Number(testRouter.currentRoute.value.query.id)
    },
  }
}

it("shows a loan's figures only with what they were worked out from", async () => {
  await signInAs(cast.salesperson)
  const [{ id }] = await savedPlans()
  const { page } = await edit(id)
  const truck = page.get('[aria-label=车辆信息]')
  // Counts the placeholders that stand in for figures not yet worked out: n of them split the text
  // into n + 1 pieces.
  const unknown = () => truck.text().split('自动计算').length - 1
  expect(unknown()).toBe(0)
  const price = truck.findAll('input')[1]
  await price.setValue('66')
  // Typing makes all four figures outdated at once; leaving the field has them worked out again.
  expect(unknown()).toBe(4)
  await price.trigger('blur')
  await expect.poll(() => unknown()).toBe(0)
})

it('keeps the agreed price of a truck after a look at the models', async () => {
  await signInAs(cast.salesperson)
  const { page } = await edit((await savedPlans())[0].id)
  const truck = page.get('[aria-label=车辆信息]')
  const price = truck.findAll('input')[1]
  await price.setValue('66')
  await truck.get('[role=button]').trigger('click')
  await flushPromises()
  // Picks the model that is already selected, which must not put its own price over the 66 that
  // was typed.
  await page.get('[role=option][aria-selected=true]').trigger('click')
  expect(price.element.value).toBe('66')
})

it('saves a form under its own id when the next plan failed to load', async () => {
  await signInAs(cast.salesperson)
  const [first, second] = await savedPlans()
  const { page, save } = await edit(first.id)
  // Only the request for a plan's details fails, so saving still works.
  breakDown(/costCalcDetail/)
  needGetProgrammeData.set({ type: 'edit', id: second.id })
  await lookElsewhere()
  await page.shows('网络超时')
  expect(await save()).toBe(first.id)
  // The second plan must be unchanged on the server: the form still holds the first one's data,
  // and saving that under the second id would overwrite it.
  expect(await savedPlans()).toContainEqual(second)
})

it('marks what is wrong with the trailer, also where its part of the form was folded', async () => {
  await signInAs(cast.salesperson)
  const { page } = await edit((await savedPlans())[0].id)
  const [trailer, route] = ['挂车信息', '运输线路'].map(name => page.get(`section[aria-label=${name}]`))
  const share = trailer.findAll('input')[1]
  // Folds both parts, so the mark can be found only if the trailer's part shows it again by
  // itself.
  for (const part of [trailer, route]) await part.get('button').trigger('click')
  // One value above 100 percent and one that is empty; both are wrong for a share.
  for (const typed of ['101', '']) {
    await share.setValue(typed)
    await page.tap('保存并测算')
    expect(trailer.get('[data-wrong]').text()).toContain('购车首付比例')
  }
})

it('asks before another plan takes the place of one that is half filled in', async () => {
  await signInAs(cast.salesperson)
  const [{ id }] = await savedPlans()
  const page = await mountPage(Add)
  const title = page.get<HTMLInputElement>('[placeholder=请输入方案名称]')
  async function choosePlan() {
    needGetProgrammeData.set({ type: 'edit', id })
    // Coming back to the app makes the open form look for a plan that was handed over.
    await switchApps()
    await page.shows('确定替换吗')
  }
  await title.setValue('新方案')
  await choosePlan()
  await page.tap('取消')
  expect(title.element.value).toBe('新方案')
  await choosePlan()
  await page.tap('确定')
  await expect.poll(() => title.element.value).not.toBe('新方案')
  // The form now holds a loaded plan without changes, so replacing it loses nothing and needs no
  // question.
  needGetProgrammeData.set({ type: 'copy', id })
  await switchApps()
  expect(page.text()).not.toContain('确定替换吗')
})

it('knows a plan as saved whose loan is worked out only after the save', async () => {
  await signInAs(cast.salesperson)
  const [first, second] = await savedPlans()
  const { page, save } = await edit(first.id)
  // Holds back the loan's calculation until `answer` is called, so that the save overtakes it.
  const answer = holdUp(/truckCalculate/)
  const truck = page.get('[aria-label=车辆信息]')
  const price = truck.findAll('input')[1]
  await price.setValue('66')
  await price.trigger('blur')
  await save()
  expect(truck.text()).toContain('自动计算')
  // The late answer alters the form after the save. It mustn't count as a change by the user, or
  // the next plan would raise the question.
  answer()
  await expect.poll(() => truck.text()).not.toContain('自动计算')
  needGetProgrammeData.set({ type: 'edit', id: second.id })
  await switchApps()
  expect(page.text()).not.toContain('确定替换吗')
  const title = page.get<HTMLInputElement>('[placeholder=请输入方案名称]')
  await expect.poll(() => title.element.value).toBe(second.projectTitle)
})

it('saves the form of a plan that was deleted meanwhile as a new one', async () => {
  await signInAs(cast.salesperson)
  const [{ id, projectTitle }] = await savedPlans()
  const { save } = await edit(id)
  await costCalcDelete({ id })
  // The server's deletion alone doesn't reach the open form; the event tells it that its id is
  // gone.
  EventBus.emit('capacityPlanDeleted', id)
  await save()
  expect(await savedPlans()).toContainEqual(expect.objectContaining({ projectTitle }))
})

it('works out a loan with a loaded rate of 0', async () => {
  await signInAs(cast.salesperson)
  // A rate of 0 is falsy and could be taken for a missing one, which would leave the loan without
  // a figure.
  const { id } = await costCalcSave({ ...(await savedPlans())[0], annualRate: 0 })
  const trucks = (await edit(id)).page.get('[aria-label=车辆信息]')
  const price = trucks.findAll('input')[1]
  await price.setValue('100')
  await price.trigger('blur')
  await expect.poll(() => trucks.text()).toContain('85 万元')
})

it('asks for a failed page of the history again, with the text last searched for', async () => {
  await signInAs(cast.salesperson)
  const [plan] = await savedPlans()
  // Nine copies, so that the history is too long for one page and has to ask for a second.
  for (let copies = 0; copies < 9; copies++) await costCalcSave({ ...plan, id: null })
  const asked: unknown[] = []
  intercept((_, { body }) => {
    // `push` returns the new length, so exactly the second request fails, while each one is
    // recorded.
    if (asked.push(JSON.parse(String(body))) === 2) return new Response('{}', { status: 500 })
  })
  const page = await mountPage(History)
  const retry = await vi.waitFor(() => page.get('.van-list__error-text'))
  // Typed but not submitted, so the retry still has to use the earlier, empty search.
  await page.get('.search-box input').setValue('澄湾')
  await retry.trigger('click')
  await page.shows('没有更多')
  // Page 2 is asked for twice, and page 1 isn't loaded again.
  expect(asked).toMatchObject([1, 2, 2].map(pageNum => ({ pageNum, projectTitle: '' })))
})

it('compares plans that were found by one search after another, in the order of the list', async () => {
  await signInAs(cast.salesperson)
  const [first, second] = await savedPlans()
  const page = await mountPage(History)
  // Searches in reverse order, so that the expected ids can't simply follow the order of ticking.
  // The first choice also has to outlast the second search.
  for (const { projectTitle } of [second, first]) {
    const box = page.get('input')
    await box.setValue(projectTitle)
    await box.trigger('keypress', { keyCode: 13 })
    await expect.poll(() => page.findAll('[role=checkbox]')).toHaveLength(1)
    await page.shows(projectTitle)
    await page.get('[role=checkbox]').trigger('click')
  }
  await page.tap('方案对比')
  expect(testRouter.currentRoute.value.query.ids).toBe(`${first.id},${second.id}`)
})

it('asks again for truck models that failed when their sheet opens', async () => {
  await signInAs(cast.salesperson)
  // Every request fails until `recover` is called, so the models are missing although the form is
  // open.
  const recover = breakDown()
  const page = await mountPage(Add)
  await flushPromises()
  recover()
  const row = page.row('意向车型')
  await row.trigger('click')
  await expect.poll(() => document.body.textContent).toContain('Korvel')
})

it('has a plan again after the phone has ended the app: a new one, a copy, or the changes of a saved one', async () => {
  await signInAs(cast.salesperson)
  const [plan] = await savedPlans()
  async function open(type?: 'copy' | 'edit') {
    await mountPage(() => null) // closes the former page, and drops what was handed to it
    if (type) needGetProgrammeData.set({ type, id: plan.id })
    const page = await mountPage(Add)
    const boxes = page.findAll('input')
    // The plan arrives after mounting. Typing before its truck count is there could be overwritten
    // by it.
    if (type) await expect.poll(() => boxes[1].element.value).not.toBe('')
    await flushPromises()
    return { title: boxes[0], count: boxes[1] }
  }
  const shown = ({ title, count }: Awaited<ReturnType<typeof open>>) => [
    title.element.value,
    count.element.value,
  ]

  await (await open()).title.setValue('新方案')
  await endApp()
  expect(shown(await open())).toEqual(['新方案', ''])

  await (await open('copy')).title.setValue('副本')
  await endApp()
  // The title is the one typed, the count the one copied from the plan: the whole form comes back,
  // not just the changed field.
  expect(shown(await open())).toEqual(['副本', String(plan.truckQuantity)])

  await (await open('edit')).count.setValue('77')
  await endApp()
  const again = await open()
  await expect.poll(() => shown(again)).toEqual([plan.projectTitle, '77'])
  await endApp()
  // Without its state the history entry no longer leads to the kept form, so a blank one opens.
  history.replaceState(null, '') // as on a newly opened page
  expect(shown(await open())).toEqual(['', ''])
})

it('asks before a stored plan replaces one that was typed before the phone ended the app', async () => {
  await signInAs(cast.salesperson)
  await (await mountPage(Add)).get('input').setValue('新方案')
  await endApp()
  const page = await mountPage(Add)
  // Handed over only after the restored form is open, so that it meets input from before the
  // restart.
  needGetProgrammeData.set({ type: 'edit', id: (await savedPlans())[0].id })
  await switchApps()
  await page.shows('当前方案尚未保存')
  await page.tap('取消')
  expect(page.get('input').element.value).toBe('新方案')
})
