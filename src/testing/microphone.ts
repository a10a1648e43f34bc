import { onTestFinished, vi } from 'vitest'

/** Simulates a microphone until the test ends. Its recordings are silent. */
export function provideMicrophone(more: object = {}) {
  const getUserMedia = vi.fn(async () => ({ getTracks: () => [] }))
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia }, ...more })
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
  return getUserMedia
}
