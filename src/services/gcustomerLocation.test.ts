/*
 * Sets the phone's position and checks which of the codes 200, 300 or 400 `getLocation` answers.
 * The signed-in salesperson's token is stored first, since usage events are uploaded only with
 * one.
 */
import { beforeEach, expect, it } from 'vitest'
import { simulate } from '@/device/platform'
import { storage } from '@/device/storage'
import { cast } from '@server/core/cast'
import { person } from '@server/testing'
import { getLocation } from './gcustomerLocation'

beforeEach(() => {
  const { session } = person(cast.salesperson)
  storage.set('Token', session.access_token)
  storage.set('userData', session.additional_user)
})

const almaty = { longitude: 76.95, latitude: 43.24 }

// At sea the map service names no country, which ends in a refusal, while 0,0 is refused before
// the service is asked.
it.each([
  [
    'in China',
    { longitude: 121.47, latitude: 31.23 },
    { code: 200, data: { area: '310101', country: '中国' } },
  ],
  ['abroad', almaty, { code: 300, data: { ...almaty, addressComponent: { country: '哈萨克斯坦' } } }],
  ['at sea', { longitude: -140, latitude: -30 }, { code: 400, message: '获取地址编码失败' }],
  [
    'where nothing was measured',
    { longitude: 0, latitude: 0 },
    { code: 400, message: '获取位置失败，请稍候再试' },
  ],
  ['after a refusal', 'refused' as const, { code: 400, errMsg: expect.any(String) }],
])('tells a place %s', async (_, position, answer) => {
  simulate({ position })
  expect(await getLocation()).toMatchObject(answer)
})
