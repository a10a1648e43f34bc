import { expect, it } from 'vitest'
import { distance, bMapTransQQMap, TxTransBMapMap, wgs84ToGcj02 } from './coordinates'

const beijing = [116.404, 39.915] as const

it('turns a point of one datum into another', () => {
  const near = (longitude: number, latitude: number) => [
    expect.closeTo(longitude, 5),
    expect.closeTo(latitude, 5),
  ]
  const values = [wgs84ToGcj02, TxTransBMapMap, bMapTransQQMap].map(convert => {
    const { longitude, latitude, lng, lat } = convert(...beijing) as Record<string, number>
    return [longitude ?? lng, latitude ?? lat]
  })
  expect(values).toEqual([
    near(116.410244, 39.916404),
    near(116.41037, 39.921337),
    near(116.397627, 39.908657),
  ])
})

it('leaves points abroad and missing coordinates alone', () => {
  expect(wgs84ToGcj02(13.4, 52.5)).toEqual({ longitude: 13.4, latitude: 52.5 })
  expect(bMapTransQQMap(0, 30)).toEqual({ lng: 0, lat: 0 })
})

it('measures metres, also between points of different datums', () => {
  const measured = { longitude: 120, latitude: 30 }
  expect(distance(measured, { longitude: 120, latitude: 31 })).toBeCloseTo(111_319.5, 0)

  const onMap = wgs84ToGcj02(120, 30)
  const { lng, lat } = TxTransBMapMap(onMap.longitude, onMap.latitude)
  expect(distance(measured, { longitude: lng, latitude: lat, datum: 'BD-09' })).toBeLessThan(1)
})
