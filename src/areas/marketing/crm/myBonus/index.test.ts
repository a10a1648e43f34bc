/*
 * Checks that the bonus page shows dashes, not zeros, until its sums have arrived.
 */
import { expect, test, vi } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import MyBonus from './index.vue'

test('nobody reads that he has earned nothing while a slow line brings the sums', async () => {
  await signInAs(cast.salesperson)
  let arrive = () => {}
  const late = new Promise<void>(resolve => (arrive = resolve))
  // Holds the requests back until arrive is called. The promise brings no reply of its own, so the
  // test server then answers.
  intercept(() => late)
  const page = await mountPage(MyBonus)
  const sums = () => page.findAll('.amounts b').map(one => one.text())
  expect(new Set(sums())).toEqual(new Set(['-']))
  arrive()
  await vi.waitFor(() => expect(sums()[0]).toMatch(/[1-9]/))
})
