/*
 * Checks the station list and the reviews: stars, order, the moment when stations appear, and
 * masked phone numbers. Some tests look at the page, others ask the API directly, and the last
 * does both, because a number hidden on the page could still be in the answer.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { getEvaluationDetail, getFranchiseesList } from '@/api/serviceStation/station'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { reviews } from '@server/stations/reviews'
import { http, intercept, signInAs } from '@server/testing'
import ReviewList from './evaluateList.vue'
import StationStand from './index.vue'

test('a station whose customers are all satisfied has four of five stars', async () => {
  await signInAs(cast.stationManager)
  // All reviews are changed, so it doesn't matter which station comes first in the list.
  for (const { id } of reviews.all()) reviews.update(id, { maintenanceResult: '满意' })
  const page = await mountPage(StationStand, { franchiseeType: 'FRANCHISEE' })
  await expect.poll(() => page.get('article').text()).toContain('4.0分')
})

test('stations show only together with what they can do, so that none moves under the finger', async () => {
  await signInAs(cast.stationManager)
  let answer = () => {}
  // Keeps the promise's resolver outside, so the test decides when the held request may go on.
  const held = new Promise<void>(resolve => (answer = resolve))
  const answered: string[] = []
  intercept(async (url, call) => {
    if (url.includes('franchisee_assembly')) await held
    const found = await http(url, call)
    // Noted only once the answer is there, so the wait below ends with the stations fetched and
    // their abilities still held back.
    answered.push(url)
    return found
  })
  const page = await mountPage(StationStand, { franchiseeType: 'FRANCHISEE' })
  await vi.waitUntil(() => answered.some(url => url.includes(getFranchiseesList.path)))
  // Gives the page the chance to render what it has; without this the missing article might just
  // be a matter of timing.
  await flushPromises()
  expect(page.find('article').exists()).toBe(false)
  answer()
  await expect.poll(() => page.get('article').text()).toContain('变速箱')
})

test('of stations that are equally far, the better ones come first', async () => {
  await signInAs(cast.stationManager)
  // The request gives no position, so distance can't decide the order.
  const { list } = await getFranchiseesList({ pageNum: 1, pageSize: 100 })
  const scores = list.map(one => one.score ?? 0)
  expect(scores).toEqual(scores.toSorted((a, b) => b - a))
  // With nearly equal scores the comparison above would prove little, hence more than three
  // different ones.
  expect(new Set(scores).size).toBeGreaterThan(3)
})

// The first three and last four characters stay, and each one between becomes a star. The hyphen
// counts too: 12 characters leave 5 stars.
test.each([
  ['13857201234', '138****1234'],
  ['0816-2345678', '081*****5678'],
])('a review tells the number %s only as %s', async (userPhone, shown) => {
  await signInAs(cast.stationManager)
  const [{ id, stationId }] = reviews.all()
  reviews.update(id, { userPhone })
  const page = await mountPage(ReviewList, { stationId: String(stationId) })
  await page.shows(shown)
  expect(page.text()).not.toContain(userPhone)
  const answer = await getEvaluationDetail({ franchiseesId: stationId, pageNum: 1, pageSize: 10 })
  // Searching the whole answer as text finds the number in whatever field it might stand.
  expect(JSON.stringify(answer)).not.toContain(userPhone)
})
