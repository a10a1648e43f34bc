import { afterEach, expect, it } from 'vitest'
import { simulate, type Simulation } from '@/device/platform'
import { childView } from '@/runtime/childView'
import { shownToast } from '@/runtime/feedback'
import { jumpMini, launchMiniProgram } from './miniPrograms'

const fleet = '/marketing/crm/trellow/index'
afterEach(() => void (childView.value = undefined))

it.each<[Simulation['miniProgram'], string | undefined]>([
  [undefined, undefined],
  ['missing', '未安装微信'],
  ['failed', '跳转小程序失败'],
])('opens the fleet mini program from its menu entry: %s', async (miniProgram, toast) => {
  simulate({ miniProgram })
  expect(launchMiniProgram({ path: fleet })).toBe(true)
  await expect.poll(() => [shownToast.value?.message, !childView.value]).toEqual([toast, Boolean(toast)])
})

it.each([`${fleet}/`, `${fleet}?id=1`, '/pages/index'])('leaves %s to the app', path => {
  expect(launchMiniProgram({ path })).toBe(false)
})

it.each(['missing', 'failed'] as const)(
  'says nothing about referrals when WeChat is %s',
  async miniProgram => {
    simulate({ miniProgram })
    await jumpMini()
    expect(shownToast.value).toBeUndefined()
  },
)
