import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { allAnswered, intercept, playMap, signInAs } from '@server/testing'
import { mapLocationData } from './chosenPlace'
import LocationMap from './LocationMap.vue'

beforeEach(() => void playMap())

test('a position that comes late does not take away the place that the user has chosen', async () => {
  await signInAs(cast.salesperson)
  simulate({ position: undefined })
  const getCurrentPosition = vi.fn<(found: (position: object) => void) => void>()
  vi.spyOn(navigator, 'geolocation', 'get').mockReturnValue({ getCurrentPosition } as never)
  const page = await mountPage(LocationMap, { longitude: 'null', latitude: 'null' })
  await expect.poll(() => page.find('[role=option]').exists() && getCurrentPosition.mock.calls.length).toBe(1)
  await page.get('[role=option]').trigger('click')

  getCurrentPosition.mock.calls[0][0]({ coords: { longitude: 117.2, latitude: 31.8 } })
  await flushPromises()
  expect(page.find('[role=option][aria-selected=true]').exists()).toBe(true)
})

test('a search begins with what lies near the middle of the map', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(LocationMap, { longitude: '87.62', latitude: '43.82' })
  await page.shows('天山停车场')
  await page.get('input').setValue('物流园')
  await expect.poll(() => page.text()).not.toContain('停车场')
  expect(page.get('[role=option]').text()).toContain('天山物流园')
})

test('whoever goes back before the address is there has chosen no place', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(LocationMap, { longitude: '120.2', latitude: '30.2' })
  await page.shows('停车场')
  let answer = () => {}
  intercept(url => (url.includes('Regeo') ? new Promise<void>(resolve => (answer = resolve)) : undefined))
  await page.tap('确定')
  await mountPage(() => null)
  answer()
  await allAnswered()
  expect(mapLocationData.get()).toBeUndefined()
})
