/*
 * Tests the truck check page from an inspector's taps to what the server keeps. A test signs in,
 * mounts the page with one or two VINs, marks the radios and submits, then looks at the toast, the
 * shown truck or the stored preparation. Answers are swapped through intercept, and a colleague's
 * work is played by writing to the records directly with prepare while the page is open. The order
 * matters there: the page has to load first, so that it holds older data than the server.
 */
import { flushPromises, type DOMWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { batchCertcheckQuery } from '@/api/marketing/deliveryOperation'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { deliveries, preparationOf, prepare } from '@server/marketing/delivery/records'
import { intercept, signInAs } from '@server/testing'
import TruckCheck from './truckCheck.vue'

/** Marks in each of these rows that nothing is wrong. */
async function pass(marks: DOMWrapper<Element>[]) {
  // Rows are worded in two ways: the single checks are passed with '无误' and the closing question
  // with '是', so both texts count as a pass.
  for (const mark of marks) if (['无误', '是'].includes(mark.text())) await mark.trigger('click')
}

test('goes on waiting for the result when an answer gets lost, until the server refuses, and takes no other marks before', async () => {
  await signInAs(cast.factoryClerk)
  // These are used up in order: the first query for the result fails like a lost connection, the
  // second is refused by the server with a message of its own.
  const answers = [
    () => Promise.reject(new TypeError()),
    () => Promise.resolve(Response.json({ code: 404, message: '点检批次不存在' }, { status: 404 })),
  ]
  // Returning undefined leaves a request to the server, so the submit itself goes through and only
  // the queries for its result are replaced.
  intercept(url => (url.includes('get-batch-result') ? answers.shift()?.() : undefined))
  const page = await mountPage(TruckCheck, { vinList: deliveries.all()[0].vin })
  await page.shows('是否通过点检')
  await pass(page.findAll('[role=radio]'))
  // Faked only now, as the page has loaded by real timers; promises and dates stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await page.tap('提交')
  // Lets 3.1 seconds pass, enough for the next query, and gives the toast that is left after it.
  const complaint = async () => {
    await vi.advanceTimersByTimeAsync(3100)
    await flushPromises()
    return shownToast.value?.message
  }
  // Slides that take no marks are inert, so one slide without that attribute is enough to go on
  // marking.
  const takesMarks = () => page.find('.van-swipe-item:not([inert])').exists()
  // After the lost answer there is no toast and the slide is still locked; after the 404 the
  // server's message shows and the slide is open again.
  expect([await complaint(), takesMarks()]).toEqual([undefined, false])
  expect([await complaint(), takesMarks()]).toEqual(['点检批次不存在', true])
})

test('what an inspector has left out is told and marked, and nothing is sent', async () => {
  await signInAs(cast.factoryClerk)
  const page = await mountPage(TruckCheck, { vinList: deliveries.all()[0].vin })
  await page.shows('是否通过点检')
  // Gives the toast together with the label of the first field marked as wrong, so that both are
  // known to speak of the same gap.
  const complaint = async () => {
    await page.tap('提交')
    await flushPromises()
    return [shownToast.value?.message, page.find('[data-wrong] .label').text()]
  }
  expect(await complaint()).toEqual(['车辆铭牌未点检', '是否有误'])
  // Leaves out '是', unlike pass(), so that the closing question is the only gap left for the
  // second complaint.
  for (const mark of page.findAll('[role=radio]')) if (mark.text() === '无误') await mark.trigger('click')
  // The marks go as soon as the gaps are filled, without another submit.
  expect(page.find('[data-wrong]').exists()).toBe(false)
  expect(await complaint()).toEqual(['请选择是否通过点检', '是否通过点检'])
})

test('a fault that a colleague has found in a truck stays when another inspector sends that truck unchanged', async () => {
  await signInAs(cast.factoryClerk)
  const [first, second] = deliveries.all().map(one => one.vin)
  const { data: [passed] = [] } = await batchCertcheckQuery({ vinList: [first] })
  // Both versions have the same items, all '0', and differ in the overall status alone.
  const marked = (status: '0' | '1') => ({
    ...passed,
    status,
    checkData: passed.checkData.map(item => ({ ...item, status: '0' as const })),
  })
  prepare(first, { check: marked('1') })
  const page = await mountPage(TruckCheck, { vinList: `${first},${second}` })
  await page.shows('是否通过点检')
  // The page has loaded the first truck as '1' by now, so sending that value again would overwrite
  // the colleague's '0'.
  prepare(first, { check: marked('0') })
  // Only the second slide is marked; the first truck is submitted as it was loaded.
  await pass(page.findAll('.van-swipe-item')[1].findAll('[role=radio]'))
  await page.tap('提交')
  // Waiting for the second truck proves that the submit has arrived; only then does the unchanged
  // first truck mean anything.
  await expect.poll(() => preparationOf(second)?.check?.status).toBe('1')
  expect(preparationOf(first)!.check!.status).toBe('0')
})

test('where two inspectors have marked a truck differently, the second one sees that truck', async () => {
  await signInAs(cast.factoryClerk)
  const [first, second] = deliveries.all().map(one => one.vin)
  const { data: [certificate] = [] } = await batchCertcheckQuery({ vinList: [first] })
  const page = await mountPage(TruckCheck, { vinList: `${first},${second}` })
  async function passShown() {
    // The slides of both trucks are in the document, so the inert ones have to be left out to mark
    // just the truck on show.
    await pass(page.findAll('.van-swipe-item:not([inert]) [role=radio]'))
    await page.tap('提交')
  }
  await page.shows('实车点检(1/2)')
  await passShown()
  await page.shows('实车点检(2/2)')
  const checkData = certificate.checkData.map(item => ({ ...item, status: '1' as const }))
  // Comes after the inspector has marked the first truck and before the final submit, so the two
  // sets of marks first meet there.
  prepare(first, { check: { ...certificate, checkData, status: '0' } })
  await passShown()
  // The page goes back from the second truck to the first, whose marks are in dispute, and asks to
  // compare them.
  await page.shows('实车点检(1/2)')
  expect(shownToast.value?.message).toContain('请核对')
})

test('marks that find no line can be sent again', async () => {
  await signInAs(cast.factoryClerk)
  const page = await mountPage(TruckCheck, { vinList: deliveries.all()[0].vin })
  await page.shows('是否通过点检')
  await pass(page.findAll('[role=radio]'))
  intercept(() => Promise.reject(new TypeError('Failed to fetch')))
  await page.tap('提交')
  await page.shows('网络超时')
  // Takes the place of the failing handler, so the second submit reaches the server with the marks
  // still on the page.
  intercept(() => undefined)
  await page.tap('提交')
  await expect.poll(() => preparationOf(deliveries.all()[0].vin)?.check?.status).toBe('1')
})
