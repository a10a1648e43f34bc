import { omit } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { shownModals } from '@/runtime/feedback'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { reviews } from '@server/stations/reviews'
import { signInAs } from '@server/testing'
import Evaluate from './evaluate.vue'
import Reviews from './evaluateList.vue'

test('two taps ask once whether a bad rating is meant', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(Evaluate, { id: String(demoOrderId('maintenance')) })
  await vi.waitFor(() => expect(page.text()).toContain('不满意'))
  await page.choice('不满意').trigger('click')
  await page.tap('提交')
  await page.tap('提交')
  expect(shownModals).toHaveLength(1)
})

test.each(['comes back to them', 'turns to another tab'])(
  'a review that has come meanwhile also counts on the tabs once the user %s',
  async how => {
    await signInAs(cast.serviceAdvisor)
    const review = omit(reviews.all()[0], ['id'])
    const page = await mountPage(Reviews, { stationId: String(review.stationId) })
    const count = () => Number(/全部 (\d+)/.exec(page.text())?.[1])
    await expect.poll(count).toBeGreaterThan(0)
    const before = count()
    reviews.insert(review)
    await (how.includes('back') ? switchApps() : page.tab('最新').trigger('click'))
    await expect.poll(count).toBe(before + 1)
  },
)
