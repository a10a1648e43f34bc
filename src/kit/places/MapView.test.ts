import { expect, test } from 'vitest'
import { h } from 'vue'
import type { Point } from '@/device/location'
import { mountPage } from '@/testing/page'
import MapView from './MapView.vue'

test('a truck that has never told where it is leaves the others on the map', async () => {
  const known = { longitude: 120, latitude: 30 }
  const unknown = {} as Point
  const page = await mountPage(() =>
    h(MapView, {
      center: unknown,
      fit: [unknown],
      places: [
        { ...unknown, id: 1, name: '浙A00001' },
        { ...known, id: 2, name: '浙A00002' },
      ],
      lines: [{ points: [unknown, known] }],
    }),
  )
  await expect.poll(() => page.texts('.map-mark')).toEqual(['浙A00002'])
})
