import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leaveNull, signInAs } from '@server/testing'
import PlaceSheet from './PlaceSheet.vue'

test('a truck can be registered in a province that has no cities', async () => {
  await signInAs(cast.salesperson)
  leaveNull('children')
  const chosen: string[] = []
  const page = await mountPage(() =>
    h(PlaceSheet, { show: true, onChoose: place => chosen.push(place.registrationCityName) }),
  )
  await page.shows('北京市')
  await page.tap('确定')
  expect(chosen).toEqual(['北京市'])
})
