import { expect, it, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { getLocation, getNativeLocationInfo } from './secondLocation'

it('asks the second source when the first one fails, for 10 s at most', async () => {
  vi.useFakeTimers()
  await signInAs(cast.salesperson)
  simulate({ position: 'refused' })
  const refusal = { success: false, message: '未获得定位权限，请到系统设置中开启' }
  expect(await getLocation()).toEqual(refusal) // the permission isn't asked for twice
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  simulate({ position: undefined })
  const getCurrentPosition = (_: unknown, fail: (error: object) => void) => fail({ code: 2 })
  vi.spyOn(navigator, 'geolocation', 'get').mockReturnValue({ getCurrentPosition } as never)
  const answer = getLocation()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await answer).toEqual({ success: false, message: '原生定位超时，请重试' })
  expect(warn).toHaveBeenCalledOnce()
  warn.mockRestore()
  simulate({ position: { longitude: 121.47, latitude: 31.23 } })
  expect(await getNativeLocationInfo()).toMatchObject({
    success: true,
    longitude: expect.closeTo(121.4745, 3),
    province: '上海市',
    town: '',
  })
})

it('takes a rough position that comes late, with its address', async () => {
  vi.useFakeTimers()
  await signInAs(cast.salesperson)
  const position = { longitude: 121.47, latitude: 31.23, accuracy: 800, after: 7_500 }
  simulate({ position })
  const answer = getNativeLocationInfo()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await answer).toMatchObject({ success: true, province: '上海市' })
})
