/*
 * Works the tool pages as a user would, by taps and typed text, and then checks both what the page
 * shows and what the server has stored. The tests also change the server's records directly, to
 * play what others do meanwhile, and hold back, refuse or lose answers through intercept and
 * loseAnswer. Most follow one course: sign in, get a tool or an existing record, mount a page with
 * the query it would have in its address, act, and poll for the result. Signing in comes first, as
 * newTool and the "Me" lists are about the engineer. Restarts are played by ending the app and
 * mounting the same page again.
 */
import dayjs from 'dayjs'
import { delay, omit } from 'es-toolkit'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Component } from 'vue'
import { getInventorySubTasks } from '@/api/toolManagement/inventory'
import {
  createScrapOrder,
  getHandoverOrdersMe,
  getScrapOrdersMe,
  saveHandoverOrderDraft,
  submitScrapOrder,
} from '@/api/toolManagement/orders'
import { getIwmsReceiveRecordsMe, getToolInstanceListMe } from '@/api/toolManagement/tools'
import DictRow from '@/kit/form/DictRow.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { t } from '@/locale'
import { shownToast } from '@/runtime/feedback'
import { pressBack, stackPages } from '@/runtime/stack'
import { endApp, mountPage, startAnew, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { members } from '@server/core/people'
import { materials } from '@server/serviceStation/catalogue'
import { scraps, subTasks, tools } from '@server/serviceStation/toolManagement/records'
import { takeIn } from '@server/serviceStation/toolManagement/warehouse'
import { stationStaff } from '@server/stations/cast'
import { findEngineers } from '@server/stations/stations'
import { allAnswered, decideApproval, http, intercept, loseAnswer, person, signInAs } from '@server/testing'
import HandoverDetail from './common/handover/detail.vue'
import HandoverForm from './common/handover/new.vue'
import RequisitionDetail from './common/iwms/detail.vue'
import ScrapDetail from './common/scrap/detail.vue'
import ScrapForm from './common/scrap/new.vue'
import ToolDetail from './common/toolQuery/detail.vue'
import CountCard from './myTool/inventory/CountCard.vue'
import CountForm from './myTool/inventory/new.vue'

/** A new tool of the engineer who is signed in. */
const newTool = () =>
  takeIn(person(cast.engineer).member.workNo, materials.only({ materialName: '扭矩扳手' }).materialNo)!

/** Opens the page to which the former one has led. */
async function opened(view: Component, address: RegExp) {
  // The tap that led here may return before the route has changed, so the path is polled. The new
  // page then gets the very query that the former one put into the address.
  await expect.poll(() => testRouter.currentRoute.value.path).toMatch(address)
  return mountPage(view, testRouter.currentRoute.value.query as Record<string, string>)
}

test('a stored draft without a reason leads to its form, which keeps the rest and takes its place', async () => {
  await signInAs(cast.engineer)
  const { instanceNo } = newTool()
  const attachments = [{ attachUrlList: [demoPhoto('现场')] }]
  // The reason is left empty, which is what keeps this draft from being submitted straight from
  // its detail page.
  const form = { stationId: '', instanceNo, usedDuration: '', scrapReason: '', attachments }
  await createScrapOrder({ ...form, scrapType: 'DAMAGE_SCRAP' })
  // Filters by the tool, since the engineer may have other scrap orders. The newest comes first,
  // as the expectation at the end relies on.
  const stored = async () => {
    const { list } = await getScrapOrdersMe({ pageNum: 1, pageSize: 20 })
    return list.filter(one => one.instanceNo === instanceNo)
  }
  const [draft] = await stored()

  await (await mountPage(ScrapDetail, { type: 'me', data: JSON.stringify(draft) })).tap('提交')
  const page = await opened(ScrapForm, /scrap\/new$/)
  // The draft was stored with an empty usedDuration, so this text can't have come from it.
  expect(page.text()).toContain('0年0月')
  await page.get('textarea').setValue('手柄断裂')
  await page.tap('提交')
  // Submitting the form makes a second order and abandons the draft. The type and photos were not
  // entered again, so they show that the form took them over. Polling covers the moment at which
  // the new order exists but the old one isn't abandoned yet.
  await expect
    .poll(() => stored())
    .toMatchObject([
      {
        status: 'IN_REVIEW',
        scrapReason: '手柄断裂',
        scrapType: 'DAMAGE_SCRAP',
        attachments: draft.attachments,
      },
      { id: draft.id, status: 'ABANDONED' },
    ])
})

test('a stored hand-over without a receiver leads to its form, too', async () => {
  await signInAs(cast.engineer)
  const { instanceNo } = newTool()
  const giver = { fromKeeper: '', fromEmployeeNo: '', toKeeper: '', toEmployeeNo: '', toPhone: '' }
  const form = {
    handoverType: '离职',
    planHandoverDate: '2030-01-31',
    reason: '调往总部',
    remark: '调往总部',
  }
  // Saved with the receiver's fields blank, so the hand-over can't go in as it is.
  const id = await saveHandoverOrderDraft({ ...giver, ...form, items: [{ instanceNo, photoUrls: [] }] })

  const detail = await mountPage(HandoverDetail, { type: 'me', id: String(id) })
  expect(detail.text()).toContain(form.remark)
  await detail.tap('提交')
  const page = await opened(HandoverForm, /handover\/new$/)
  await page.tap(person(cast.secondEngineer).member.name)
  await page.tap('提交')
  // waitFor tries again as long as the expectation throws. Two rows are enough: the new order, and
  // behind it the draft whose place it took.
  await vi.waitFor(async () => {
    const { list } = await getHandoverOrdersMe({ pageNum: 1, pageSize: 2 })
    expect(list).toMatchObject([
      { ...form, status: 'IN_REVIEW', items: [{ instanceNo }] },
      { id, status: 'ABANDONED' },
    ])
  })
})

const storeScrap = (instanceNo: string) =>
  createScrapOrder({
    stationId: '',
    instanceNo,
    usedDuration: '',
    scrapType: 'EXPIRE_SCRAP',
    scrapReason: '',
  })

test('a scrap order that is stored once its user has opened another one leaves that alone', async () => {
  await signInAs(cast.engineer)
  // The order for "late" gets its answer late, while "other" already has a stored draft, which the
  // user opens in the meantime.
  const [late, other] = [newTool(), newTool()]
  const id = await storeScrap(other.instanceNo)
  const draft = (await getScrapOrdersMe({ pageNum: 1, pageSize: 9 })).list.find(one => one.id === id)

  const page = await mountPage(ScrapForm, { data: JSON.stringify(late) })
  // Does nothing until the interceptor below puts the real release in its place.
  let arrive = () => {}
  intercept(async (url, call) => {
    // Without a return value the request goes its usual way, so nothing but the creation of a
    // scrap order is held up.
    if (!url.endsWith(createScrapOrder.path)) return
    // The request is passed on before the wait, so the server has stored the order while the page
    // still waits for its answer.
    const answer = await http(url, call)
    await new Promise<void>(resolve => (arrive = resolve))
    return answer
  })
  page.getComponent(DictRow).vm.$emit('update:modelValue', 'EXPIRE_SCRAP')
  await page.get('textarea').setValue('手柄断裂')
  await page.tap('暂存')
  // Once the record is there, the request has been handled, and the user can move on with its
  // answer outstanding.
  await expect.poll(() => scraps.where('toolId', late.id!)).toHaveLength(1)
  history.replaceState(null, '') // the next page counts as another one
  await mountPage(ScrapDetail, { type: 'me', data: JSON.stringify(draft) })
  // Lets the answer through while the other order's page is open. Waiting for all answers gives
  // the first form the chance to do its harm, if it does any, before the draft is looked at again.
  arrive()
  await allAnswered()
  const form = await mountPage(ScrapForm, { draft: JSON.stringify(draft) }) // the form of the same draft
  await form.tap('废弃')
  await form.tap('确定')
  await form.shows('已废弃')
  // The late order stays a draft, and the other one is abandoned by the user's own tap. Had the
  // late answer been applied to the wrong draft, this pair would differ.
  expect([late, other].map(tool => scraps.where('toolId', tool.id!)[0].status)).toEqual([
    'CREATED',
    'ABANDONED',
  ])
})

test('whoever leaves hands over all his tools with one tap, but for one that has been scrapped meanwhile', async () => {
  await signInAs(cast.engineer)
  // Leaves no scrap order in review, so that the tool scrapped below is the one difference in the
  // number of rows.
  for (const { id } of scraps.all(one => one.status === 'IN_REVIEW'))
    scraps.update(id, { status: 'REJECTED' })
  const scrapped = newTool()
  const page = await mountPage(HandoverForm)
  // Reads the state of the checkboxes as the text "true" or "false", in the order of the rows.
  const ticks = () => page.findAll('[role=checkbox]').map(one => one.attributes('aria-checked'))
  await expect.poll(() => ticks().length).toBeGreaterThan(1)
  await page.tap('全选')
  // A set folds equal states into one, so this holds when all rows are ticked, however many there
  // are.
  expect(new Set(ticks())).toEqual(new Set(['true']))
  await page.tap('取消全选')
  expect(new Set(ticks())).toEqual(new Set(['false']))

  await page.tap('全选')
  const number = ticks().length
  await page.tap(person(cast.secondEngineer).member.name)
  page.getComponent(DictRow).vm.$emit('update:modelValue', '离职')
  // The form has loaded its list by now, so it still offers the tool and learns of the change from
  // the server's refusal.
  tools.update(scrapped.id, { status: 'SCRAPPED' })
  await page.tap('提交')
  // The refusal takes the scrapped tool out of the form: of 5 rows, 4 would be left. The rest stay
  // chosen, so a second tap on the button is enough to hand them over.
  await expect.poll(() => ticks().length).toBe(number - 1)
  expect(page.text()).toContain(`工具 ${scrapped.instanceNo} 不是在用状态`)
  await page.tap('提交')
  await page.shows('提交成功')
})

test('a tool whose hand-over got no answer is no longer offered once the phone has ended the app', async () => {
  await signInAs(cast.engineer)
  const { instanceNo } = newTool()
  // Both visits use the same address, which goes on naming the tool after it has been handed over.
  const open = () => mountPage(HandoverForm, { data: JSON.stringify({ instanceNo }) })
  const page = await open()
  await page.shows(instanceNo)
  await page.tap(person(cast.secondEngineer).member.name)
  page.getComponent(DictRow).vm.$emit('update:modelValue', '离职')
  // The page is told of a failure although the server has taken the hand-over, as the empty form
  // after the restart shows.
  loseAnswer(/submit$/)
  await page.tap('提交')
  await page.shows('提交失败')
  await startAnew()

  const again = await open()
  // The tool in the address is checked against the server again, otherwise it could be handed over
  // twice.
  await again.shows('共 0 件')
  expect(again.text()).not.toContain(instanceNo)
})

// Both ways of choosing count as an entry: a tap on one row, and the link that ticks them all.
test.each([
  ['by its row', '.item'],
  ['with all others', '.card button.link'],
])('a tool that was chosen %s is dropped only after a question', async (_, tapped) => {
  await signInAs(cast.engineer)
  newTool()
  const page = await mountPage(HandoverForm)
  await expect.poll(() => page.findAll('[role=checkbox]').length).toBeGreaterThan(0)
  await page.get(tapped).trigger('click')
  // Gives the page a moment to take in the choice before the user goes back.
  await delay(5)
  // The return value doesn't matter here; the question on the page is what proves that the entry
  // isn't dropped silently.
  pressBack()
  await page.shows(t('record.unsaved'))
})

test('a refused scrap order is corrected in its form, and stays until the new one is stored', async () => {
  await signInAs(cast.engineer)
  const { instanceNo } = newTool()
  const form = { stationId: '', instanceNo, usedDuration: '', scrapReason: '到期' }
  // Creates, submits and rejects an order, as the form is to start from a refused one.
  const id = await createScrapOrder({ ...form, scrapType: 'EXPIRE_SCRAP' })
  await submitScrapOrder({ id })
  const { orderNo } = scraps.get(id)!
  decideApproval(orderNo, 'reject')
  // Gives the states of all orders for this tool, the oldest first, so a replacement shows up as a
  // further entry at the end.
  const stored = () => scraps.all(one => one.toolId === scraps.get(id)!.toolId).map(one => one.status)

  // The page gets no more than the order's number, so it has to fetch the rest.
  await (await mountPage(ScrapDetail, { type: 'me', data: JSON.stringify({ orderNo }) })).tap('编辑')
  const page = await opened(ScrapForm, /scrap\/new$/)
  // One digit too many gives a number that the engineer has no tool for. The form must stop before
  // it stores anything, so the refused order stands alone and unchanged.
  await page.get('input').setValue(`${instanceNo}0`)
  await page.tap('提交')
  expect([shownToast.value?.message, stored()]).toEqual([`您名下没有工具 ${instanceNo}0`, ['REJECTED']])

  await page.get('input').setValue(instanceNo)
  let refusals = 1
  // The first submission finds refusals at 1 and is refused; the next finds 0 and passes. Other
  // requests don't touch the counter, because the address is tested before it.
  intercept(url => (url.endsWith('/submit') && refusals-- > 0 ? Response.json({ code: 1 }) : undefined))
  await page.tap('提交')
  // Storing worked and submitting didn't: the new order is left as a draft, and the refused one
  // has given way to it.
  expect(stored()).toEqual(['ABANDONED', 'CREATED'])
  await page.get('textarea').setValue('到期，已无法校准')
  await page.tap('提交')
  // The changed reason makes a third order, which takes the place of the draft just as that took
  // the place of the refused one.
  expect(stored()).toEqual(['ABANDONED', 'ABANDONED', 'IN_REVIEW'])
})

test('what is corrected after a refused submission is there again after a restart, and goes only after a question', async () => {
  await signInAs(cast.engineer)
  const tool = newTool()
  const page = await mountPage(ScrapForm, { data: JSON.stringify(tool) })
  page.getComponent(DictRow).vm.$emit('update:modelValue', 'EXPIRE_SCRAP')
  await page.get('textarea').setValue('到期')
  // Refuses submissions for the rest of the test, while the order itself can still be stored.
  intercept(url => (url.endsWith('/submit') ? Response.json({ code: 1 }) : undefined))
  await page.tap('提交')
  // Waits until the first wording is on the server, so that the next one is a correction that
  // exists on the phone alone.
  await expect.poll(() => scraps.all().at(-1)!.scrapReason).toBe('到期')
  await page.get('textarea').setValue('到期，已无法校准')
  pressBack()
  await page.shows(t('record.unsaved'))
  await endApp()
  // Opened with the tool once more, not with a draft. The server knows the shorter wording, so the
  // longer one must come from what the phone kept.
  const again = await mountPage(ScrapForm, { data: JSON.stringify(tool) })
  expect(again.get('textarea').element.value).toBe('到期，已无法校准')
})

test('a draft whose correction is taken back after a restart is still submitted', async () => {
  await signInAs(cast.engineer)
  const { instanceNo } = newTool()
  // The reason goes from "旧" to "到期", which is sent in vain, then to a longer text, and after the
  // restart back to "到期".
  const form = { stationId: '', instanceNo, usedDuration: '', scrapReason: '旧' }
  await createScrapOrder({ ...form, scrapType: 'EXPIRE_SCRAP' })
  async function openDraft() {
    // Asks for the newest order anew, so the second call follows the order that the first
    // submission may have left in place of the old one.
    const { list } = await getScrapOrdersMe({ pageNum: 1, pageSize: 1 })
    return mountPage(ScrapForm, { draft: JSON.stringify(list[0]) })
  }
  let refusals = 1
  intercept(url => (url.endsWith('/submit') && refusals-- > 0 ? Response.json({ code: 1 }) : undefined))
  const page = await openDraft()
  await page.get('textarea').setValue('到期')
  await page.tap('提交')
  // Waits for the failure to be told before typing goes on, so the correction comes after the
  // submission has ended.
  await expect.poll(() => shownToast.value?.message).toBe('提交审批失败')
  await page.get('textarea').setValue('到期，已无法校准')
  await endApp()
  const again = await openDraft()
  // The text is again the one that was sent with the refused submission. A form that went by
  // changes alone would find nothing to do, yet the order still has to go in.
  await again.get('textarea').setValue('到期')
  await again.tap('提交')
  await expect.poll(() => scraps.all().at(-1)).toMatchObject({ status: 'IN_REVIEW', scrapReason: '到期' })
})

test('a scrap order whose submission got no answer goes in once', async () => {
  await signInAs(cast.engineer)
  const tool = newTool()
  const page = await mountPage(ScrapForm, { data: JSON.stringify(tool) })
  page.getComponent(DictRow).vm.$emit('update:modelValue', 'EXPIRE_SCRAP')
  await page.get('textarea').setValue('到期')
  loseAnswer(/submit$/)
  // The first tap loses its answer and reports a failure. The second finds that the order has gone
  // in already and says so, and doesn't send another.
  for (const told of ['操作失败', '已提交']) {
    await page.tap('提交')
    await page.shows(told)
  }
  // An expected array must also match in length, so a second order for the tool would fail here.
  expect(scraps.all(one => one.toolId === tool.id)).toMatchObject([{ status: 'IN_REVIEW' }])
})

test('a tool whose number is typed over no longer gives the form its name and price', async () => {
  await signInAs(cast.engineer)
  const { list } = await getToolInstanceListMe({ pageNum: 1, pageSize: 1 })
  const page = await mountPage(ScrapForm, { data: JSON.stringify(list[0]) })
  // The row handed over in the address supplies the name at first.
  expect(page.row('工具名称').text()).toContain(list[0].toolName)
  // The typed text isn't that tool's number any more, so what was known about the tool no longer
  // applies.
  await page.get('input').setValue('GJ')
  expect(page.row('工具名称').text()).not.toContain(list[0].toolName)
  // The label and a dash, which stands for a price that isn't known.
  expect(page.row('单价').text()).toBe('单价—')
})

// Days count from today: -1 expired yesterday, 1 expires tomorrow. An expired tool proposes its
// type by itself; when a tool that is still good follows it, as in [-1, 1], the proposal goes
// again. A type that the user has chosen stays, whatever tools come after it.
test.each([
  ['', [-1], '到期报废'],
  ['', [1], '请选择'],
  ['', [-1, 1], '请选择'],
  ['DAMAGE_SCRAP', [1, -1], '损坏报废'],
])(
  'after a choice of "%s", tools that expire in %j days are scrapped as "%s"',
  async (chosen, expiries, type) => {
    await signInAs(cast.engineer)
    // The date is set on the objects given to the page, not on the server's records. The name
    // hides the imported table within this test.
    const tools = expiries.map(days => ({
      ...newTool(),
      expireDate: dayjs().add(days, 'day').format('YYYY-MM-DD'),
    }))
    // Runs once with the first tool in the address and once with an empty form, as a tool may come
    // in either way.
    for (const data of [JSON.stringify(tools[0]), '{}']) {
      const page = await mountPage(ScrapForm, { data })
      const row = page.getComponent(DictRow)
      if (chosen) row.vm.$emit('update:modelValue', chosen)
      // The tools are chosen one after the other, so the last one decides what is proposed.
      for (const tool of tools) page.getComponent({ name: 'SearchRow' }).vm.$emit('choose', tool)
      await expect.poll(() => row.text()).toContain(type)
    }
  },
)

test('a stored hand-over can’t be saved without its tools, while these have failed to load', async () => {
  await signInAs(cast.engineer)
  const orders = async () => (await getHandoverOrdersMe({ status: 'CREATED', pageNum: 1, pageSize: 9 })).list
  const before = await orders()
  // Lets the tools fail to load, while the stored hand-overs can still be read for the comparison.
  intercept(url => (url.includes('tool-instances') ? new Response('', { status: 502 }) : undefined))
  const page = await mountPage(HandoverForm, { draft: JSON.stringify(before[0]) })
  await page.tap('暂存')
  // Saving a form without its tools would overwrite the stored hand-over with an empty list, so
  // nothing may have been changed or added.
  expect(await orders()).toEqual(before)
})

test('whoever says where a tool is stored that has gone to a colleague meanwhile reads so, and is asked nothing as he goes back', async () => {
  await signInAs(cast.engineer)
  const tool = newTool()
  const page = await mountPage(ToolDetail, { type: 'me', data: JSON.stringify(tool) })
  await page.get('input').setValue('服务车')
  const { memberId: keeperId } = cast.secondEngineer
  // Keeper and station change together, as if the tool had been handed over while the page was
  // open.
  tools.update(tool.id, { keeperId, stationId: person(cast.secondEngineer).member.orgId })
  await page.tap('保存')
  await page.shows('工具不存在')
  // The field is gone, and with it the unsaved text; pressBack gives false when nothing holds the
  // user back.
  expect([page.find('input').exists(), pressBack()]).toEqual([false, false])
})

test('where a tool is stored is not lost by going back before it is saved', async () => {
  await signInAs(cast.engineer)
  const id = newTool().id!
  const open = () => mountPage(ToolDetail, { type: 'me', id: String(id) })
  const page = await open()
  // Typed and cleared again, the field is as it was at first, so there is nothing to ask about.
  for (const text of ['服务车', '']) await page.get('input').setValue(text)
  expect(pressBack()).toBe(false)
  await page.get('input').setValue('服务车 2 号箱')
  pressBack()
  await page.shows(t('record.unsaved'))
  await endApp()
  const again = await open()
  // Set after the page has opened, which needs its own reading requests. From here on reading
  // fails while saving, which uses another method, gets through.
  intercept((_, { method }) => (method === 'GET' ? new Response('{}', { status: 500 }) : undefined))
  await again.tap('保存')
  await expect.poll(() => tools.get(id)!.storageLocation).toBe('服务车 2 号箱')
  // Though the tool can't be read again after saving, the page keeps the saved text and no longer
  // counts it as unsaved.
  expect([again.get('input').element.value, pressBack()]).toEqual(['服务车 2 号箱', false])
})

test.each([
  ['the phone has ended the app behind the camera', switchApps],
  ['the user has gone back', async () => void stackPages.splice(0)],
])('a count is still there when %s', async (_, leave) => {
  await signInAs(cast.engineer)
  const { list } = await getInventorySubTasks({ status: 'PENDING', pageNum: 1, pageSize: 1 })
  const open = () => mountPage(CountForm, { data: JSON.stringify(list[0]) })
  const page = await open()
  await page.get('textarea').setValue('手柄断裂')
  // Nothing is saved by a tap before leaving, so the form must have kept the text as it was typed.
  await leave()
  const restarted = await open()
  expect(restarted.get('textarea').element.value).toBe('手柄断裂')
})

test('a scrap order shows as it stands, however old the row is that led to it', async () => {
  await signInAs(cast.engineer)
  const { list } = await getScrapOrdersMe({ pageNum: 1, pageSize: 1 })
  // Plays a list row that is out of date. The page must show the reason from the server instead of
  // the one handed to it.
  const data = JSON.stringify({ ...list[0], scrapReason: '旧的原因' })
  const page = await mountPage(ScrapDetail, { type: 'me', data })
  await page.shows(list[0].scrapReason)
})

test('what was entered for handing a tool over is there again after the phone has ended the app, for that tool alone', async () => {
  await signInAs(cast.engineer)
  const tools = [newTool(), newTool()]
  const { name } = person(cast.secondEngineer).member
  // Both tools use the same form, so what the phone keeps must be told apart by the tool in the
  // address.
  async function open(place: number) {
    const page = await mountPage(HandoverForm, { data: JSON.stringify(tools[place]) })
    const ticks = () => page.findAll('[role=checkbox][aria-checked=true]').length
    const chosen = () => page.texts('.chips .chosen, .chips [aria-pressed=true]')
    return { page, remark: page.get('textarea'), ticks, chosen }
  }
  const { page, remark } = await open(0)
  await remark.setValue('调往总部')
  await page.tap(name)
  // Ticks one more tool beside the one from the address, which makes two.
  await page.get('[role=checkbox][aria-checked=false]').trigger('click')
  await endApp()
  const other = await open(1)
  // The second tool's form starts fresh: its own tool is ticked, and there is no remark and no
  // receiver from the first.
  expect([other.remark.element.value, other.ticks(), other.chosen()]).toEqual(['', 1, []])
  const again = await open(0)
  // The order is remark, number of ticks and receiver, all as they were left.
  expect([again.remark.element.value, again.ticks(), again.chosen()]).toEqual(['调往总部', 2, [name]])
})

test('who was to get the tools is the first on offer when a stored hand-over is corrected', async () => {
  await signInAs(cast.engineer)
  // The third engineer of the station, so that the order of that list wouldn't put him in front.
  const { name, workNo } = person(stationStaff.nanjing.engineers[2]).member
  const page = await mountPage(HandoverForm, {
    draft: JSON.stringify({ id: 1, toEmployeeNo: workNo, items: [] }),
  })
  const first = page.get('.chip button')
  expect([first.text(), first.attributes('aria-pressed')]).toEqual([name, 'true'])
})

test('of engineers with the same name, also the giver’s, each can be given a tool', async () => {
  await signInAs(cast.engineer)
  const giver = person(cast.engineer).member
  const receivers = findEngineers()
    .filter(one => one.id !== giver.id)
    .slice(0, 2)
  // Now three people share one name, the giver and both receivers, so a name alone no longer tells
  // who is meant.
  for (const { id } of receivers) members.update(id, { name: giver.name })
  for (const { phone, workNo } of receivers) {
    const page = await mountPage(HandoverForm, { data: JSON.stringify(newTool()) })
    // The phone number is added to the name to tell them apart. The stored work number then shows
    // that the right one was taken.
    await page.tap(`${giver.name}（${phone}）`)
    await page.tap('暂存')
    const { list } = await getHandoverOrdersMe({ status: 'CREATED', pageNum: 1, pageSize: 1 })
    expect(list[0].toEmployeeNo).toBe(workNo)
  }
})

test('a count that lacks something leads to the first tool that it is about', async () => {
  await signInAs(cast.engineer)
  const { list } = await getInventorySubTasks({ status: 'PENDING', pageNum: 1, pageSize: 1 })
  const page = await mountPage(CountForm, { data: JSON.stringify(list[0]) })
  const cards = await vi.waitUntil(() => page.findAllComponents(CountCard))
  // With a photo the first card is complete, so the second is the first that lacks something.
  cards[0].getComponent(PhotoGrid).props('photos')!.push({ url: 'a' })
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView')
  // The spy sits on the prototype that all elements share, so it is taken off even if the test
  // fails.
  onTestFinished(() => scroll.mockRestore())
  await page.tap('提交')
  await page.tap('确定')
  // The contexts are the elements on which the method was called: one single scroll, to the second
  // card.
  expect(scroll.mock.contexts).toEqual([cards[1].element])
})

test('a requisition tells how many of its tools were taken in, as far as their numbers are known', async () => {
  await signInAs(cast.engineer)
  const { list } = await getIwmsReceiveRecordsMe({ status: 'PARTIAL', pageNum: 1, pageSize: 1 })
  const open = (record: object) => mountPage(RequisitionDetail, { data: JSON.stringify(record) })
  await (await open(list[0])).shows('1/2 成功，1 失败')
  // Without its lines the record doesn't tell what became of the tools, so the page may name them
  // but not count them.
  const plain = await open(omit(list[0], ['lines']))
  for (const name of list[0].toolName.split('、')) await plain.shows(name)
  expect(plain.text()).not.toMatch(/成功|已建立/)
})

test('a tool that is handed over during a count goes from its form, which keeps the others as they were counted', async () => {
  await signInAs(cast.engineer)
  const { list } = await getInventorySubTasks({ status: 'PENDING', pageNum: 1, pageSize: 1 })
  const open = () => mountPage(CountForm, { data: JSON.stringify(list[0]) })
  let page = await open()
  // Reads the variable page at the time of the call, so it follows the form that is opened after
  // the restart.
  const shown = () => page.findAllComponents(CountCard).map(card => card.props('modelValue').instanceNo)
  // A length of 0 counts as false, so the wait goes on until there are cards to take apart.
  const [first, second, ...others] = await vi.waitUntil(() => shown().length && shown())
  // The third field belongs to the first of the others, which stays when the two tools before it
  // go.
  await page.findAll('textarea')[2].setValue('手柄断裂')
  const handOver = (instanceNo: string) =>
    tools.update(tools.only({ instanceNo }).id, { keeperId: person(cast.secondEngineer).member.id })
  // The first tool changes hands while the app is in the background, so the form has to look again
  // when it returns.
  await switchApps(() => handOver(first))
  await expect.poll(shown).toEqual([second, ...others])
  await endApp()
  // The second one goes while the app is ended, so the kept entries name a tool that is no longer
  // on the list.
  handOver(second)
  page = await open()
  await expect.poll(shown).toEqual(others)
  // The text has moved from the third place to the first: kept entries are matched by the tool's
  // number, not by their position.
  expect(page.get('textarea').element.value).toBe('手柄断裂')

  // Someone else's change ends the sub task, which the open form notices when the user comes back
  // to it.
  subTasks.update(list[0].id, { status: 'IN_REVIEW' })
  await switchApps()
  await page.shows('已提交或已结束')
})

test('a count that was submitted without an answer is over once the phone has ended the app', async () => {
  await signInAs(cast.engineer)
  const { list } = await getInventorySubTasks({ status: 'PENDING', pageNum: 1, pageSize: 1 })
  const open = () => mountPage(CountForm, { data: JSON.stringify(list[0]) })
  const page = await open()
  const cards = await vi.waitUntil(() => page.findAllComponents(CountCard))
  // Both photo grids of a card are filled, so no tool lacks anything and the count can be
  // submitted.
  for (const card of cards)
    card.findAllComponents(PhotoGrid).forEach(grid => grid.props('photos')!.push({ url: demoPhoto('现场') }))
  loseAnswer(/submit/)
  await page.tap('提交')
  await page.tap('确定')
  await page.shows('提交失败')
  await endApp()
  // The row in the address still says that the count is pending; the server's state has to win.
  await (await open()).shows(t('record.ended'))
})
