import { expect, it, onTestFinished, vi } from 'vitest'
import { provideMicrophone } from '@/testing/microphone'
import { enterApp, leaveApp } from '@/testing/phone'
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

it('ends when a call takes the microphone away, after which there would be silence', async () => {
  const track = Object.assign(new EventTarget(), { stop() {} })
  provideMicrophone({ mediaDevices: { getUserMedia: async () => ({ getTracks: () => [track] }) } })
  const { ended } = await record()
  track.dispatchEvent(new Event('mute'))
  expect(await ended).toBeLessThan(1)
})

it('silences what plays, which would be in the recording', async () => {
  provideMicrophone()
  const played = document.body.appendChild(document.createElement('audio'))
  onTestFinished(() => played.remove())
  const pause = vi.spyOn(played, 'pause').mockReturnValue()
  await (await record()).stop()
  expect(pause).toHaveBeenCalledOnce()
})

it.each([
  ['NotAllowedError', false],
  ['NotReadableError', true],
])('takes a %s for a permission: %s, since a call may hold the microphone', async (name, isAllowed) => {
  onTestFinished(leaveApp)
  enterApp('android', {})
  provideMicrophone({
    mediaDevices: { getUserMedia: () => Promise.reject(new DOMException('', name)) },
  })
  const { askPermission } = await import('./permissions')
  expect(await askPermission('RECORD_AUDIO')).toBe(isAllowed)
})
