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
  for (const tries of [1, 2, 3, 3]) {
    await flushPromises()
    expect(load).toHaveBeenCalledTimes(tries)
    document.body.click()
  }
  expect(await part).toBe('map')
})

it('no longer asks for what the server has replaced', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('<div id="app"></div>'))
  const start = document.createElement('script')
  start.setAttribute('src', '/assets/index-old.js')
  vi.spyOn(document, 'querySelector').mockReturnValue(start)
  const load = vi.fn().mockRejectedValue('gone')
  void onDemand(load)
  for (let tap = 0; tap < 3; tap++) {
    await flushPromises()
    document.body.click()
  }
  await flushPromises()
  expect(load).toHaveBeenCalledTimes(1)
})
