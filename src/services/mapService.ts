import type { PlacesAnswer, RouteAnswer } from '@/api/mapService'
import { MAP_NEARBY, MAP_PLACES, MAP_ROUTES } from '@/config'
import { http } from '@/device/http'
import type { Point } from '@/device/location'

/** Asks the map service at an address from the build's settings. `gaps` replace the names in its braces: `{keywords}`. */
async function ask<Answer extends object>(
  address: string,
  gaps: Record<string, string>,
): Promise<Partial<Answer>> {
  if (!address) return {}
  const url = address.replace(/\{(\w+)\}/g, (_, name) => encodeURIComponent(gaps[name]))
  const answer = await http(url, { method: 'GET', headers: {}, timeOut: 10_000 })
  if (!answer.ok) throw new Error(`The map service answers ${answer.status}.`)
  return answer.json()
}

const textOf = ({ longitude, latitude }: Point) => `${longitude},${latitude}`
export function pointOf(text: string): Point {
  const [longitude, latitude] = text.split(',').map(Number)
  return { longitude, latitude }
}

/** Places by their names or addresses, first those of the city. */
export const placesCalled = async (keywords: string, city: string) =>
  (await ask<PlacesAnswer>(MAP_PLACES, { keywords, city })).pois ?? []

/** Places around a point, the nearest first. Without `keywords`, places of all kinds. */
export const placesAround = async (point: Point, keywords = '') =>
  (await ask<PlacesAnswer>(MAP_NEARBY, { location: textOf(point), keywords })).pois ?? []

/** Returns the best road between two points, if the map service knows one. */
export async function drivingRoute(from: Point, to: Point) {
  const { route } = await ask<RouteAnswer>(MAP_ROUTES, { from: textOf(from), to: textOf(to) })
  const path = route?.paths?.[0]
  if (!path) return
  const points = path.steps.flatMap(({ polyline }) => polyline.split(';').map(pointOf))
  return { points, metres: Number(path.distance) }
}
