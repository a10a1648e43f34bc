/*
 * Drives the follow-up page and its order popup against the test server, above all to see what is
 * kept when the phone ends the app. The restart tests pick a lead through `leadInWork`, mount the
 * page, change something, call `endApp` and mount the page again with the same id. Other tests
 * hold answers up or make requests fail, to control what the page gets to see and in which order.
 */
import { flushPromises } from '@vue/test-utils'
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { h } from 'vue'
import { getUnbindOrderList, stages } from '@/api/digitalMarketing/leads'
import { cmsUpload } from '@/api/uploads'
import BindOrderPop from '@/areas/digitalMarketing/clue/myClues/components/BindOrderPop.vue'
import { pressBack } from '@/runtime/stack'
import { chooseInBrowser, photo } from '@/testing/files'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { stateOf, type Lead } from '@server/digitalMarketing/lead'
import { leads } from '@server/digitalMarketing/records'
import { breakDown, holdUp, intercept, signInAs } from '@server/testing'
import BasicInfo from './components/BasicInfo.vue'
import FollowUp from './index.vue'

/** A lead of the user at this stage. */
async function leadInWork(stage: Lead['stage']) {
  // Signing in comes first, because it decides whose leads are searched and whose pages open.
  const { id: ownerId } = await signInAs(cast.salesperson)
  // The stage alone isn't enough: `stateOf` must also give `followed`. The `!` relies on the
  // records holding such a lead.
  return leads.find(one => one.ownerId === ownerId && one.stage === stage && stateOf(one) === 'followed')!
}

test('the follow-up goes on at the same step after the phone has ended the app during the call', async () => {
  const lead = await leadInWork(stages.wechat)
  async function openStep() {
    const page = await mountPage(FollowUp, { id: String(lead.id) })
    await page.shows('拨打电话')
    // A function and not a text, since the current step changes while the page stays mounted.
    const current = () => page.get('[aria-current=step]').text()
    return { page, current }
  }
  const first = await openStep()
  const begun = first.current()
  // The step is unfinished, so "下一步" only raises the question that "跳过此步骤" then answers.
  await first.page.tap('下一步')
  await first.page.tap('跳过此步骤')
  const reached = first.current()
  // Without this check, a page that never left its first step would pass the comparison after the
  // restart.
  expect(reached).not.toBe(begun)
  await endApp()
  expect((await openStep()).current()).toBe(reached)
})

test('a screenshot that arrives in the background is there again after the phone has ended the app', async () => {
  const lead = await leadInWork(stages.wechat)
  async function open() {
    const page = await mountPage(FollowUp, { id: String(lead.id) })
    await expect.poll(() => page.find('.photo-grid').exists()).toBe(true)
    return page
  }
  // Held up before the page opens, so that the upload can't be answered before the app is being
  // ended.
  const answer = holdUp(new RegExp(cmsUpload.path))
  const page = await open()
  const hasArrived = () => page.find('[aria-label="照片 1"]').exists()
  await page.get('[aria-label=添加照片]').trigger('click')
  await flushPromises()
  await chooseInBrowser(photo())
  // The answer is released inside the callback of `endApp`, and the poll waits until the photo is
  // on the old page. Only then is the page opened anew.
  await endApp(async () => {
    answer()
    await expect.poll(hasArrived).toBe(true)
  })
  expect((await open()).find('[aria-label="照片 1"]').exists()).toBe(true)
})

test('an order that was chosen for a lead is there again after the phone has ended the app', async () => {
  const lead = await leadInWork(stages.closing)
  const clueId = String(lead.id)
  const [order] = await getUnbindOrderList({ clueId, phone: lead.phone, pageNum: 1, pageSize: 100 })
  const open = () => mountPage(FollowUp, { id: clueId })
  const page = await open()
  await page.shows('拨打电话')
  // Emits the popup's event directly, which leaves the search for orders out of this test.
  page.getComponent(BindOrderPop).vm.$emit('confirm', [order])
  await endApp()
  const again = await open()
  await again.shows(order.orderNo)
})

test('an order that was chosen by mistake is not bound', async () => {
  const lead = await leadInWork(stages.closing)
  const clueId = String(lead.id)
  const [order] = await getUnbindOrderList({ clueId, phone: lead.phone, pageNum: 1, pageSize: 100 })
  const page = await mountPage(FollowUp, { id: clueId })
  await page.shows('拨打电话')
  page.getComponent(BindOrderPop).vm.$emit('confirm', [order])
  await page.shows(order.orderNo)
  await page.get('.stack').trigger('input')
  await page.tap('移除')
  expect(page.text()).not.toContain(order.orderNo)
  pressBack()
  await flushPromises()
  // With the order removed, going back must not speak of unsaved changes.
  expect(page.text()).not.toContain('未保存')
})

test('the highlighted answer stays at an unfinished step, and shows what it lacks', async () => {
  const lead = await leadInWork(stages.wechat)
  const page = await mountPage(FollowUp, { id: String(lead.id) })
  await page.shows('拨打电话')
  const step = () => page.get('[aria-current=step]').text()
  const begun = step()
  await page.tap('下一步')
  // This button is the highlighted answer. It has to keep the user at the step, where the other
  // answer would skip it.
  await page.get('.van-dialog__confirm').trigger('click')
  await flushPromises()
  expect(step()).toBe(begun)
  // The remark isn't a row of any step. `basicChecks` demands it at each of them.
  expect(page.get('.row[data-wrong]').text()).toContain('跟进备注')
})

test('a search for orders that fails does not say that there are none', async () => {
  const { id } = await leadInWork(stages.closing)
  const page = await mountPage(() => h(BindOrderPop, { show: true, clueId: String(id) }))
  const nothing = '未搜索到该手机号/订单号的订单信息'
  async function search(text: string, outcome: string) {
    await page.get('input').setValue(text)
    // Key code 13 is Enter, which starts the search.
    await page.get('input').trigger('keypress', { keyCode: 13 })
    await page.shows(outcome)
  }
  // The empty result comes first, so that its message is on the page and has to go when the next
  // search fails.
  await search('13900000000', nothing)
  breakDown()
  await search('DD1', '网络超时')
  expect(page.text()).not.toContain(nothing)
})

test('a corrected search for orders counts, and the first one that comes late does not', async () => {
  const lead = await leadInWork(stages.closing)
  const clueId = String(lead.id)
  const [order] = await getUnbindOrderList({ clueId, phone: lead.phone, pageNum: 1, pageSize: 100 })
  // Holds up only the request for `DD0`, so that the second search overtakes the first.
  const arrive = holdUp(/orderNo=DD0/)
  const page = await mountPage(() => h(BindOrderPop, { show: true, clueId }))
  for (const text of ['DD0', lead.phone]) {
    await page.get('input').setValue(text)
    await page.get('input').trigger('keypress', { keyCode: 13 })
  }
  await page.shows(order.orderNo)
  // The late answer arrives now and must not replace the orders that are already shown.
  arrive()
  await flushPromises()
  expect(page.text()).toContain(order.orderNo)
})

test('a follow-up that has found no line is sent with its next call after a restart, too', async () => {
  const lead = await leadInWork(stages.closing)
  const inTwoDays = dayjs().add(2, 'day').format('YYYY-MM-DD')
  const open = async () => {
    const page = await mountPage(FollowUp, { id: String(lead.id) })
    await page.shows('拨打电话')
    // `form` is the object that the page itself passes down, so assigning to it acts like the
    // user's input.
    return { page, form: page.getComponent(BasicInfo).props('lead') }
  }
  const { page, form } = await open()
  // The page fills this date in by itself. Waiting for it makes sure that it is part of the form
  // before the failed submit.
  await expect.poll(() => form.nextFollowTime).toBe(inTwoDays)
  // These are the required answers of the closing step, and the remark that every follow-up needs.
  Object.assign(form, { signContract: 1, orderPhone: lead.phone, followRemark: '周三再谈' })
  // `fetch` rejects with a `TypeError` when there is no connection, which this imitates.
  intercept(() => Promise.reject(new TypeError('Failed to fetch')))
  await page.tap('提交')
  await page.shows('操作失败')
  // An interceptor that returns `undefined` lets requests reach the server again.
  intercept(() => undefined)
  await endApp()
  await (await open()).page.tap('提交')
  await expect.poll(() => leads.get(lead.id)!.nextCall).toBe(inTwoDays)
})
