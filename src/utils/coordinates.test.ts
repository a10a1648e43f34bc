/*
 * Checks the conversions between the three coordinate systems, the boxes that decide where the
 * shift of GCJ-02 applies, and the distance, which converts points first if their systems differ.
 * Coordinates are written with the longitude first.
 */
import { expect, it } from 'vitest'
import { distance, bMapTransQQMap, TxTransBMapMap, wgs84ToGcj02 } from './coordinates'

const beijing = [116.404, 39.915] as const

it('turns a point of one datum into another', () => {
  // Five digits allow a difference of 0.000005 degrees, about half a metre.
  const near = (longitude: number, latitude: number) => [
    expect.closeTo(longitude, 5),
    expect.closeTo(latitude, 5),
  ]
  // The converters don't form a chain: each gets the same two numbers and reads them in its own
  // system. One returns `longitude` and `latitude`, the others `lng` and `lat`, so the pair that
  // is undefined gives way to the other.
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

it('leaves missing coordinates alone', () => {
  expect(bMapTransQQMap(0, 30)).toEqual({ lng: 0, lat: 0 })
})

it('shifts what lies in China, and nothing abroad', () => {
  // Outside the boxes the input comes back unchanged, so an exact comparison of one coordinate is
  // enough.
  const isShifted = ([longitude, latitude]: number[]) =>
    wgs84ToGcj02(longitude, latitude).latitude !== latitude
  const atHome = {
    喀什: [75.99, 39.47],
    阿合奇: [78.45, 40.94],
    霍尔果斯: [80.42, 44.21],
    塔城: [82.98, 46.75],
    阿勒泰: [88.14, 47.85],
    额济纳: [101.06, 41.96],
    二连浩特: [111.98, 43.65],
    满洲里: [117.38, 49.6],
    漠河: [122.54, 52.97],
    黑河: [127.53, 50.24],
    抚远: [134.31, 48.36],
    丹东: [124.35, 40.0],
    亚东: [88.91, 27.48],
    瑞丽: [97.85, 24.01],
    勐腊: [101.56, 21.46],
    河口: [103.94, 22.53],
    凭祥: [106.77, 22.09],
    东兴: [107.97, 21.55],
    三亚: [109.51, 18.25],
    香港: [114.17, 22.28],
    舟山: [122.2, 29.98],
    普兰: [81.18, 30.29],
    聂拉木: [85.97, 28.16],
    塔什库尔干: [75.23, 37.77],
    绥芬河: [131.15, 44.4],
    饶河: [134.0, 46.8],
    珲春: [130.37, 42.86],
    集安: [126.19, 41.13],
  }
  // Some of these lie just beyond a box: 高平 at 106.25 is west of the one that starts at 106.5 and
  // holds 凭祥 at 106.77.
  const abroad = {
    曼谷: [100.5, 13.75],
    河内: [105.85, 21.03],
    海防: [106.68, 20.86],
    万象: [102.6, 17.97],
    马尼拉: [120.98, 14.6],
    新加坡: [103.82, 1.35],
    阿拉木图: [76.93, 43.25],
    比什凯克: [74.59, 42.87],
    乌兰巴托: [106.91, 47.92],
    新德里: [77.21, 28.61],
    首尔: [126.98, 37.57],
    柏林: [13.4, 52.5],
    伊斯兰堡: [73.05, 33.68],
    拉合尔: [74.34, 31.55],
    列城: [77.58, 34.15],
    加德满都: [85.32, 27.71],
    廷布: [89.64, 27.47],
    密支那: [97.4, 25.38],
    腊戌: [97.75, 22.93],
    高平: [106.25, 22.67],
    咸兴: [127.54, 39.83],
    符拉迪沃斯托克: [131.89, 43.12],
    哈巴罗夫斯克: [135.07, 48.48],
    赤塔: [113.5, 52.03],
    乔巴山: [114.53, 48.07],
    乌列盖: [89.97, 48.97],
    扎尔肯特: [80.0, 44.17],
    卡拉科尔: [78.39, 42.49],
  }
  // Comparing lists of names makes a failure show which places are wrong.
  expect(Object.keys(atHome).filter(name => !isShifted(atHome[name as keyof typeof atHome]))).toEqual([])
  expect(Object.keys(abroad).filter(name => isShifted(abroad[name as keyof typeof abroad]))).toEqual([])
})

it('measures metres, also between points of different datums', () => {
  const measured = { longitude: 120, latitude: 30 }
  // One degree of a great circle is 6378137 × π / 180, or about 111319.5 m. Neither point has a
  // datum, so they are compared without conversion.
  expect(distance(measured, { longitude: 120, latitude: 31 })).toBeCloseTo(111_319.5, 0)

  // Takes the measured point through GCJ-02 to BD-09. `distance` brings both to GCJ-02 again, so
  // only rounding and the inexact way back remain. Without the datum, the offset between the
  // systems would count as distance.
  const onMap = wgs84ToGcj02(120, 30)
  const { lng, lat } = TxTransBMapMap(onMap.longitude, onMap.latitude)
  expect(distance(measured, { longitude: lng, latitude: lat, datum: 'BD-09' })).toBeLessThan(1)
})
