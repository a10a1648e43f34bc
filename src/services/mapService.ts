import type { PlacesAnswer, RouteAnswer } from '@/api/mapService'
import { MAP_NEARBY, MAP_PLACES, MAP_ROUTES } from '@/config'
import { http } from '@/device/http'
import type { Point } from '@/device/location'

/** Asks the map service itself, at an address of the build's settings: `gaps` are what stands in its braces. */
async function ask<Answer extends object>(
  address: string,
  gaps: Record<string, string>,
): Promise<Partial<Answer>> {
  if (!address) return {}
  const url = address.replace(/\{(\w+)\}/g, (_, name) => encodeURIComponent(gaps[name]))
  return (await http(url, { method: 'GET', headers: {}, timeOut: 10_000 })).json()
}

const textOf = ({ longitude, latitude }: Point) => `${longitude},${latitude}`
export function pointOf(text: string): Point {
  const [longitude, latitude] = text.split(',').map(Number)
  return { longitude, latitude }
}

/** Those of the city come first. */
export const placesCalled = async (keywords: string, city: string) =>
  (await ask<PlacesAnswer>(MAP_PLACES, { keywords, city })).pois ?? []

/** The nearest come first. Without `keywords`, whatever there is. */
export const placesAround = async (point: Point, keywords = '') =>
  (await ask<PlacesAnswer>(MAP_NEARBY, { location: textOf(point), keywords })).pois ?? []

/** The best way to drive, if there is one. */
export async function drivingRoute(from: Point, to: Point) {
  const { route } = await ask<RouteAnswer>(MAP_ROUTES, { from: textOf(from), to: textOf(to) })
  const path = route?.paths?.[0]
  if (!path) return
  const points = path.steps.flatMap(({ polyline }) => polyline.split(';').map(pointOf))
  return { points, metres: Number(path.distance) }
}
