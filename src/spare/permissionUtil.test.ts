/*
 * Simulates phones that refuse or grant permissions, and checks the answers and what the user is
 * told.
 */
import { expect, it } from 'vitest'
import { currentPosition } from '@/device/location'
import { simulate } from '@/device/platform'
import { shownModals, shownToast } from '@/runtime/feedback'
import { addInterceptor, checkAppMediaPermission } from './permissionUtil'

it('offers the settings after a refusal, without waiting for the choice', async () => {
  simulate({ platform: 'android', refused: ['READ_EXTERNAL_STORAGE'] })
  // Nothing here answers the modal, so a check that waited for the choice would never return.
  expect(await checkAppMediaPermission()).toBe(false)
  expect(shownModals[0].content).toBe('没有权限，是否前往设置页面？')
  simulate({ platform: 'ios' })
  expect(await checkAppMediaPermission()).toBe(true)
})

it('says why the app needs a missing permission, each time before the system asks', async () => {
  simulate({
    platform: 'android',
    position: { longitude: 1, latitude: 1 },
    refused: ['ACCESS_FINE_LOCATION'],
  })
  // The interceptor has to be in place before the position is asked for, or no explanation would
  // be shown.
  await addInterceptor()
  await currentPosition()
  expect(shownToast.value).toEqual({ message: expect.stringContaining('用于上报所在位置'), position: 'top' })
})
