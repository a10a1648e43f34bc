import { expect, it, onTestFinished, vi } from 'vitest'
import { record } from './microphone'

it('keeps the phone awake while it records, and records where that is refused', async () => {
  const release = vi.fn()
  const request = vi.fn(async () => ({ release }))
  const mediaDevices = { getUserMedia: async () => ({ getTracks: () => [] }) }
  vi.stubGlobal('navigator', { mediaDevices, wakeLock: { request } })
  vi.stubGlobal(
    'MediaRecorder',
    class extends EventTarget {
      static isTypeSupported = () => true
      start() {}
      stop() {
        this.dispatchEvent(new Event('stop'))
      }
    },
  )
  onTestFinished(() => void vi.unstubAllGlobals())

  const { stop } = await record()
  expect(request).toHaveBeenCalledWith('screen')
  expect(release).not.toHaveBeenCalled()
  await stop()
  expect(release).toHaveBeenCalledOnce()

  request.mockRejectedValue(new DOMException('', 'NotAllowedError'))
  expect(await (await record()).stop()).toBeInstanceOf(File)
})
