/*
 * Tests the order confirmation page against the test server, signed in as headquarters. They cover
 * recovery after failed requests, searching, a colleague's confirmation in the meantime, and the
 * station picker. `failOnce` makes one matching request fail, and `search` changes the search text
 * while the user is away from the page.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import {
  batchDistributeStation,
  confirmCode,
  confirmationKinds,
  getStationList,
} from '@/api/serviceStation/orderConfirmation'
import { searchText } from '@/features/search/useSearchPage'
import { shownToast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import OrderConfirmation from './index.vue'

// `void` drops the result of signing in, since Vitest would run a function returned from here as a
// cleanup.
beforeEach(async () => void (await signInAs(cast.headquarters)))

/**
 * Answers the first fitting request with status 500. Returning nothing leaves a request alone, and
 * the flag is set before the answer, so a retry gets through.
 */
function failOnce(fits: (url: string, body: string) => boolean) {
  let hasFailed = false
  intercept((url, { body }) => {
    if (hasFailed || !fits(url, String(body))) return
    hasFailed = true
    return new Response('{}', { status: 500 })
  })
}

const search = (text: string) => lookElsewhere(() => searchText('orderConfirmation').set({ text }))

test('the same search asks the server again after a failure', async () => {
  const page = await mountPage(OrderConfirmation)
  await page.shows('工单号')
  const [, orderNo] = page.text().match(/工单号：(\w+)/)!
  // Matching on the order number spares the list request that has already filled the page.
  failOnce((_, body) => body.includes(orderNo))
  await search(orderNo)
  // Waiting for the message ensures that the first search has failed before the second begins.
  await expect.poll(() => shownToast.value?.message).toBe('获取列表数据失败')
  // The text is the same as before, so a page that reacted only to a changed text would stay
  // without the order.
  await search(orderNo)
  await page.shows(orderNo)
})

test('a search that is in force stands above the list, and can be emptied there', async () => {
  const page = await mountPage(OrderConfirmation)
  await page.shows('工单号')
  await search('没有这个')
  await page.shows('暂无数据')
  const box = page.get<HTMLInputElement>('input[type=search]')
  expect(box.element.value).toBe('没有这个')
  await box.setValue('')
  await page.shows('工单号')
})

test('an order that a colleague has confirmed meanwhile is gone when the user is back', async () => {
  const page = await mountPage(OrderConfirmation)
  await page.shows('工单号')
  const [, orderNo] = page.text().match(/工单号：(\w+)/)!
  // One station is enough here; its details make up the confirmation that is sent directly to the
  // server, past the mounted page.
  const { list } = await getStationList({ keywords: '', pageNum: 1, pageSize: 1 })
  const { id: customerId, franchiseeName: agencyName, stationType } = list[0]
  const typeCode = confirmationKinds[0].value
  await batchDistributeStation({ taskCode: [orderNo], agencyName, customerId, typeCode, stationType })
  await switchApps()
  await expect.poll(() => page.text()).not.toContain(orderNo)
})

test('stations that failed are asked for again when the picker opens', async () => {
  failOnce(url => url.includes('getStationList'))
  const page = await mountPage(OrderConfirmation)
  // The confirm button depends on this code, so the test has to add it before looking for the
  // button.
  useUserStore().$patch({ menusList: [{ code: confirmCode }] }) // the menus load after the page
  await page.shows('确认服务站')
  // Lets pending promise callbacks run before the click, so that opening the picker is what has to
  // bring the options.
  await flushPromises()
  await page.get('.van-button').trigger('click')
  await expect.poll(() => page.find('[role=option]').exists()).toBe(true)
})

test('a station that was ticked for one order is not ticked for the next', async () => {
  const page = await mountPage(OrderConfirmation)
  useUserStore().$patch({ menusList: [{ code: confirmCode }] })
  // Looked up afresh at each call, because elements found earlier may be replaced when the page
  // renders again.
  const ask = (nth: number) => page.findAll('.van-button').filter(one => one.text() === '确认服务站')[nth]
  // A second button means that at least two orders are listed, which the test needs.
  await expect.poll(() => ask(1)).toBeTruthy()
  await ask(0).trigger('click')
  const option = () => page.find('[role=option]')
  await expect.poll(() => option().exists()).toBe(true)
  await option().trigger('click')
  expect(option().attributes('aria-selected')).toBe('true')
  await page.tap('取消')
  await ask(1).trigger('click')
  await expect.poll(() => option().exists()).toBe(true)
  // This is the first option again, now opened from the second order, so a tick left over from the
  // cancelled choice would show.
  expect(option().attributes('aria-selected')).toBe('false')
})
