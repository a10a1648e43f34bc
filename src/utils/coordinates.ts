import type { Point } from '@/device/location'

/**
 * The app has points in three coordinate systems: WGS-84 from phones, GCJ-02 for Chinese maps, and BD-09 for the service
 * stations at the server. Between them, a point moves by up to 700 m.
 */

const { PI, abs, atan2, cos, hypot, sin, sqrt } = Math

/** The middle of a map that has nothing else to show. */
export const capital: Point = { longitude: 116.397428, latitude: 39.90923 }

/** The ellipsoid of GCJ-02: its semi-major axis in metres, and its squared eccentricity. */
const axis = 6378245
const flatness = 0.006693421622965943

/** The sum of sine waves by which GCJ-02 moves a point. */
const wave = (value: number, ...parts: [height: number, length: number][]) =>
  parts.reduce((sum, [height, length]) => sum + (height * sin((value * PI) / length) * 2) / 3, 0)

/**
 * Boxes that cover the mainland (west, south, east, north), since only its maps are shifted. Foreign cities are outside,
 * except those right at the border.
 */
const mainland = [
  [107.9, 17.8, 118, 21.6],
  [106.5, 21.4, 123, 22.9],
  [99.9, 21, 101.9, 22.1],
  [98.6, 22.1, 104.8, 22.9],
  [98.6, 22.9, 123, 23.9],
  [97.5, 23.9, 123, 27.9],
  [91.4, 26.7, 97.5, 27.9],
  [88.7, 27.2, 89.2, 27.9],
  [84.8, 27.8, 123, 28.5],
  [83.1, 28.5, 123, 29.7],
  [80, 29.7, 123, 30.9],
  [77.7, 30.9, 123, 35.6],
  [75, 35.6, 124.2, 37],
  [73.4, 37, 124.2, 41.4],
  [78.1, 41.4, 124.2, 42.1],
  [79.9, 42.1, 124.2, 42.9],
  [80.1, 42.9, 96.5, 45.4],
  [82.2, 45.4, 91.2, 47.3],
  [85.4, 47.3, 90.6, 48.2],
  [85.4, 48.2, 89.2, 49.3],
  [124.2, 39.9, 131.4, 43],
  [110.2, 42.9, 131.4, 45.1],
  [111.5, 45.1, 133.6, 46],
  [115.4, 46, 134.9, 48.5],
  [115.4, 48.5, 131.1, 50],
  [118.9, 50, 127.7, 53.6],
]
const isShifted = (longitude: number, latitude: number) =>
  mainland.some(
    ([west, south, east, north]) =>
      longitude >= west && longitude <= east && latitude >= south && latitude <= north,
  )

export function wgs84ToGcj02(longitude: number, latitude: number): Point {
  if (!isShifted(longitude, latitude)) return { longitude, latitude }
  const x = longitude - 105
  const y = latitude - 35
  const common = 0.1 * x * y + wave(x, [20, 1 / 6], [20, 1 / 2])
  const north =
    -100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.2 * sqrt(abs(x)) +
    common +
    wave(y, [20, 1], [40, 3], [160, 12], [320, 30])
  const east =
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * sqrt(abs(x)) +
    common +
    wave(x, [20, 1], [40, 3], [150, 12], [300, 30])
  const angle = (latitude * PI) / 180
  const bend = 1 - flatness * sin(angle) ** 2
  return {
    longitude: longitude + (east * 180) / ((axis / sqrt(bend)) * cos(angle) * PI),
    latitude: latitude + (north * 180) / (((axis * (1 - flatness)) / (bend * sqrt(bend))) * PI),
  }
}

const turn = (3000 * PI) / 180

/** Converts GCJ-02 to BD-09. */
export function TxTransBMapMap(lng: number, lat: number) {
  const length = hypot(lng, lat) + 0.00002 * sin(lat * turn)
  const angle = atan2(lat, lng) + 0.000003 * cos(lng * turn)
  return { lng: length * cos(angle) + 0.0065, lat: length * sin(angle) + 0.006 }
}

/** Converts BD-09 to GCJ-02. Returns 0 and 0 if a coordinate is missing. */
export function bMapTransQQMap(lng: number, lat: number) {
  if (!lng || !lat) return { lng: 0, lat: 0 }
  const x = lng - 0.0065
  const y = lat - 0.006
  const length = hypot(x, y) - 0.00002 * sin(y * turn)
  const angle = atan2(y, x) - 0.000003 * cos(x * turn)
  return { lng: length * cos(angle), lat: length * sin(angle) }
}

/** A point with its coordinate system, which is WGS-84 by default. */
export interface DatumPoint extends Point {
  datum?: 'WGS-84' | 'GCJ-02' | 'BD-09'
}

/** Converts a point for the map. */
export function toGcj02({ longitude, latitude, datum = 'WGS-84' }: DatumPoint): Point {
  if (datum === 'WGS-84') return wgs84ToGcj02(longitude, latitude)
  if (datum === 'GCJ-02') return { longitude, latitude }
  const { lng, lat } = bMapTransQQMap(longitude, latitude)
  return { longitude: lng, latitude: lat }
}

const earthRadius = 6378137
const radians = (degrees: number) => (degrees * PI) / 180

/** The distance in metres. Points in different coordinate systems need a `datum`. */
export function distance(from: DatumPoint, to: DatumPoint) {
  const [a, b] = from.datum === to.datum ? [from, to] : [toGcj02(from), toGcj02(to)]
  const north = sin(radians(b.latitude - a.latitude) / 2) ** 2
  const east = sin(radians(b.longitude - a.longitude) / 2) ** 2
  const chord = north + cos(radians(a.latitude)) * cos(radians(b.latitude)) * east
  return 2 * earthRadius * Math.asin(Math.min(1, sqrt(chord)))
}
