/*
 * Lets a load fail twice and then succeed, with a tap after each attempt.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { onDemand } from './onDemand'

it("asks for what didn't load once more at each tap", async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const load = vi
    .fn()
    .mockRejectedValueOnce('line is down')
    .mockRejectedValueOnce('still')
    .mockResolvedValue('map')
  const part = onDemand(load)
  // The last 3 shows that a tap after the success loads nothing more.
  for (const tries of [1, 2, 3, 3]) {
    await flushPromises()
    expect(load).toHaveBeenCalledTimes(tries)
    document.body.click()
  }
  expect(await part).toBe('map')
})
