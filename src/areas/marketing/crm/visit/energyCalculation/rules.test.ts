import { range } from 'es-toolkit'
import { expect, it } from 'vitest'
import type { GpxRouteInfo } from '@/api/marketing/energyCalculation'
import { checkTrip, editedRoad, savedRoad } from '@/api/marketing/mixedRoads'
import { distanceAxis } from './component/chartParts'
import { glideDistance } from './component/inertia'
import { getCameraInfo, getCameraInfo2 } from '@/spare/camera'
import { getMapData } from './component/mapData'
import { filterByDirection } from './component/simplify'
import { conditionErrors, draftOf } from './condition/conditionUtils'
import { createAltitudeChart, formatChartData } from './prediction/predictionChartData'
import { createReplenshChart } from './replenishment/replenishChartData'
import { sentPoints, tablesOf } from './replenishment/stops'
import { createFeeChart, createFuelCostDifference } from './tco/tcoChartData'
import { measured } from './common'
import { changedSince } from './usePair'

const segments = (...spans: number[][]) =>
  spans.map(([startMileage, endMileage]) => ({ startMileage, endMileage, pavementCondition: 1 }))
const yearly = (...costs: number[]) => costs.map((cost, year) => ({ year, cost }))

it.each([
  [
    [
      [0, 10],
      [10, 20],
    ],
    2,
    true,
  ],
  [
    [
      [0, 10],
      [5, 15],
    ],
    2,
    false,
  ],
  [[[20, 10]], 2, false],
  [[[20, 30.4]], 2, false],
  [[[0, 10]], null, false],
  [
    [
      [0, 10.1],
      [10.1, 20.2],
      [20.2, 30.3],
    ],
    null,
    true,
  ],
])('checks the segments %j with the rest as road type %s', (spans, restRoad, isSound) => {
  expect(checkTrip({ segments: segments(...spans), restRoad }, 30.3)).toBe(isSound)
})

it('takes a currency as changed with its symbol, which another one shares', () => {
  const filled = { symbol: '$', currenciesName: 'USD', tirpNum: 2 }
  const dollars = { symbol: '$', currenciesName: 'SGD' }
  expect(changedSince(filled, { ...filled, ...dollars })).toEqual(dollars)
})

it('saves the rest of a trip as its last segment, and reads it back', () => {
  const road = { segments: segments([0, 10]), restRoad: 3 }
  expect(savedRoad(road, 15).at(-1)).toEqual({ startMileage: null, endMileage: 5, pavementCondition: 3 })
  expect(editedRoad(savedRoad(road, 15))).toEqual(road)
})

it('limits only the return trip’s temperature', () => {
  const errors = conditionErrors({
    ...draftOf().form,
    outAtmosphereTemperature: 80,
    backAtmosphereTemperature: -50,
    outTotalWeight: 0,
  })
  expect(errors).toMatchObject({
    backAtmosphereTemperature: '请输入大于 -50 且小于 50 的数字',
    outTotalWeight: '请输入大于0的数字',
    backTotalWeight: '请输入返程货重',
  })
  expect(errors).not.toHaveProperty('outAtmosphereTemperature')
  expect(errors).not.toHaveProperty('outWindSpeed')
})

it.each([
  [9, 9, 1],
  [49, 49, 4],
  [50, 62, 4],
  [57, 62, 5],
  [103, 112, 10],
])('lays %i distances on %i categories', (count, categories, interval) => {
  const { data, axisLabel } = distanceAxis(range(count))
  expect([data.length, axisLabel.interval]).toEqual([categories, interval])
  expect(data.filter((km, index) => axisLabel.formatter(String(km), index)).length - count).toBeLessThan(2)
})

it('reads profiles in km, and draws nothing without the return trip’s', () => {
  const profile = JSON.stringify({ mileage: [12_345, 'x'], altitude: [120.5, 87.254] })
  const both = formatChartData({ result: 1, outMileAltitude: profile, backMileAltitude: profile }, 'Altitude')
  expect(both.mileage).toEqual([12.35, 0])
  expect(createAltitudeChart(both).yAxis).toMatchObject({ min: 87.25 })
  expect(
    formatChartData({ result: 1, outMileAltitude: profile, backMileAltitude: 'null' }, 'Altitude'),
  ).toEqual({})
})

it.each([
  [2.34, [{ xAxis: 23 }]],
  [0, [{ xAxis: 0 }]],
  [null, []],
])('marks the break-even time %s', (differenceBackPeriod, data) => {
  const costs = yearly(10, 20, 30, 40, 50, 60)
  const { series } = createFeeChart({ oilCostList: costs, electricCostList: costs, differenceBackPeriod })
  expect(series).toMatchObject([{ data: range(10, 61) }, { markLine: { data } }])
})

it('stacks each year’s increase on the former total', () => {
  const { series } = createFuelCostDifference({ electricCarbonBenefitList: yearly(1.24, 3.06, 2.5) })
  expect(series).toMatchObject([
    { data: [0, 1.2, 3.1] },
    { data: [1.2, 1.9, -0.6] },
    { data: [{ name: '1.2' }, { name: '3.1' }, { name: '2.5' }] },
  ])
})

it.each([
  [0.4, 5],
  [5.1, 10],
  [47.3, 50],
  [100, 100],
  [901, 1000],
])('ends the energy axis for %d kWh at %i', (energy, max) => {
  expect(createReplenshChart([{ mileage: 0, soc: 1, energy }]).yAxis[1]).toMatchObject({
    max,
    interval: max / 5,
  })
})

it('sends only the designated points, in order and named by position', () => {
  const points = [{ distance: 120 }, { type: 2 }, { distance: 30 }, { type: 1 }].map(point => ({
    name: '',
    isPreset: 1,
    ...point,
  }))
  const sent = sentPoints([...points, { name: '1号', type: 0, isPreset: 0 }])
  expect(sent.map(({ name, distance }) => [name, distance])).toEqual([
    ['起点', undefined],
    ['2', 30],
    ['3', 120],
    ['终点', undefined],
  ])
})

it.each([
  [
    [1, 0, 2, 0, 1],
    [
      [1, 2, undefined],
      [3, 4, undefined],
    ],
  ],
  [
    [1, 0],
    [[], [1, undefined]],
  ],
  [[1], [[], []]],
])('splits the points %j at the turning point', (types, legs) => {
  const tables = tablesOf(types.map((type, mileage) => ({ type, mileage, isShow: 1, canRefuel: 0 })))
  expect(Object.values(tables).map(rows => rows.map(row => row.mileage))).toEqual(legs)
})

it('maps a track by its corners, with the planned stops alone', () => {
  const point = range(101).map(step => ({
    longitude: 120 + step / 100,
    latitude: 30 + Math.abs(step - 50) / 100,
  }))
  const stops = [{ name: '1号' }, { name: '2', isPreset: 1 }, { name: '3号', longitude: 0 }].map(stop => ({
    ...point[9],
    ...stop,
  }))
  const { lines, places } = getMapData({ back: { point } as GpxRouteInfo }, { start: '港口' }, stops)!
  expect(lines[0].points).toEqual([point[0], point[50], point[100]])
  expect(places.map(place => place.name)).toEqual(['港口', '终点', '1号'])
})

it.each([
  [100, 200, 110],
  [10, 200, 0],
  [0, 0, 0],
])('glides on after %i px in %i ms', (dragged, time, distance) => {
  expect(glideDistance(dragged, time)).toBe(distance)
})

it.each([
  [200, 1, 3],
  [45, 3, 3],
  [10, 6, 5],
  [0, 20, 19],
])('looks at %i degrees from level %i', (span, zoom, wider) => {
  const points = [0, span].map(longitude => ({ longitude, latitude: 0 }))
  expect([
    getCameraInfo([{ points }])?.zoom,
    getCameraInfo2([
      [0, 0],
      [span, 0],
    ])?.zoom,
  ]).toEqual([zoom, wider])
})

it('keeps the turns of a track, and takes a standstill for none', () => {
  const track = [0, 1, 2, 1, 1].map(longitude => ({ longitude, latitude: 0 }))
  expect(filterByDirection(track, 180)).toEqual([track[0], track[1], track[3]])
  expect(filterByDirection(track, 0)).toEqual(track)
})

it.each([
  [1.256, '1.26 年'],
  [0, '0 年'],
  [null, '--'],
  [undefined, '--'],
])('%s years are %s', (years, text) => expect(measured(years, '年')).toBe(text))
