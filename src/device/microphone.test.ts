import { expect, it, vi } from 'vitest'
import { provideMicrophone } from '@/testing/microphone'
import { record } from './microphone'

it('keeps the phone awake while it records, and records where that is refused', async () => {
  const release = vi.fn()
  const request = vi.fn(async () => ({ release }))
  provideMicrophone({ wakeLock: { request } })

  const { stop } = await record()
  expect(request).toHaveBeenCalledWith('screen')
  expect(release).not.toHaveBeenCalled()
  await stop()
  expect(release).toHaveBeenCalledOnce()

  request.mockRejectedValue(new DOMException('', 'NotAllowedError'))
  expect(await (await record()).stop()).toBeInstanceOf(File)
})
