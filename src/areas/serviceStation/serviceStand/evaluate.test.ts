/*
 * Covers writing a review, adding to one and the counts in the list of reviews. A shared helper
 * fills in the form for a completed order and stops before sending, so that each test can first
 * lose the answer or let a colleague get ahead. The server's reviews then show whether a text
 * became a new review, an addition or nothing.
 */
import { omit } from 'es-toolkit'
import { expect, test } from 'vitest'
import { shownModals } from '@/runtime/feedback'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { reviews } from '@server/stations/reviews'
import { loseAnswer, signInAs } from '@server/testing'
import Evaluate from './evaluate.vue'
import Reviews from './evaluateList.vue'

/** Fills in a review without sending it. */
async function written() {
  // Returns the opener too, so a test can mount the same order again after a restart.
  await signInAs(cast.serviceAdvisor)
  const id = demoOrderId('completed')
  const open = () => mountPage(Evaluate, { id: String(id) })
  const page = await open()
  await page.shows('维修等待时间')
  await page.get('textarea').setValue('修得很快')
  // The photo goes straight into the grid's own array, which takes the place of picking a file.
  page
    .getComponent(PhotoGrid)
    .props('photos')!
    .push({ url: demoPhoto('维修现场') })
  for (const text of ['有配件', '小于15分钟', '小于4小时', '非常满意'])
    await page.choice(text).trigger('click')
  return { id, page, open }
}

test('two taps ask once whether a bad rating is meant', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(Evaluate, { id: String(demoOrderId('maintenance')) })
  await page.shows('不满意')
  await page.choice('不满意').trigger('click')
  await page.tap('提交')
  await page.tap('提交')
  // The second tap comes while the first question is still open and must not stack another.
  expect(shownModals).toHaveLength(1)
})

test('a review whose answer got lost isn’t offered as an addition to itself after a restart', async () => {
  const { id, page, open } = await written()
  loseAnswer(/getEvaluation$/)
  await page.tap('提交')
  // The review is stored although the page never learns of it; that is what the restart must cope
  // with.
  expect(reviews.where('orderId', id)).toMatchObject([{ finalEvaluation: '修得很快' }])
  await endApp()
  const next = await open()
  await next.shows('追加评价')
  // The text already counts as the review, so it must not come back as a draft for the addition.
  expect(next.get('textarea').element.value).toBe('')
})

test('what somebody writes about a repair that a colleague has rated meanwhile can be added to that', async () => {
  const { id, page } = await written()
  // A copy of an existing review without its id and addition, so that it is a new record with room
  // for one.
  const theirs = reviews.insert({ ...omit(reviews.all()[0], ['id', 'appendEvaluation']), orderId: id })
  await page.tap('提交')
  await page.shows('追加评价')
  // The first submission only revealed the colleague's review; this one sends the same text as an
  // addition.
  await page.tap('提交')
  await page.shows('追加评价成功')
  // Exactly one review may remain: the colleague's, with the text added and nothing else changed.
  expect(reviews.where('orderId', id)).toEqual([{ ...theirs, appendEvaluation: '修得很快' }])
})

test.each(['comes back to them', 'turns to another tab'])(
  'a review that has come meanwhile also counts on the tabs once the user %s',
  async how => {
    await signInAs(cast.serviceAdvisor)
    const review = omit(reviews.all()[0], ['id'])
    const page = await mountPage(Reviews, { stationId: String(review.stationId) })
    // Gives NaN until the tab shows its number, and NaN is not greater than 0, so the poll below
    // keeps waiting.
    const count = () => Number(/全部 (\d+)/.exec(page.text())?.[1])
    await expect.poll(count).toBeGreaterThan(0)
    const before = count()
    reviews.insert(review)
    // Returning to the app and changing the tab are separate triggers, and either has to refresh
    // the count.
    await (how.includes('back') ? switchApps() : page.tab('最新').trigger('click'))
    await expect.poll(count).toBe(before + 1)
  },
)
