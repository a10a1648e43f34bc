import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leaveNull, signInAs } from '@server/testing'
import PlaceSheet from './PlaceSheet.vue'

/** Confirms the wheels as they open, and returns the chosen place. */
async function firstPlace(props: { city?: string; storeId?: string } = {}) {
  await signInAs(cast.salesperson)
  const chosen: string[] = []
  const page = await mountPage(() =>
    h(PlaceSheet, { show: true, ...props, onChoose: place => chosen.push(place.registrationCityName) }),
  )
  await page.shows('北京市')
  await page.tap('确定')
  return chosen
}

test('a truck can be registered in a province that has no cities', async () => {
  leaveNull('children')
  expect(await firstPlace()).toEqual(['北京市'])
})

test('the wheels open at the chosen city, or else in that of the store', async () => {
  expect(await firstPlace({ storeId: '2' })).toEqual(['南京市'])
  expect(await firstPlace({ storeId: '2', city: '3301' })).toEqual(['杭州市'])
})
