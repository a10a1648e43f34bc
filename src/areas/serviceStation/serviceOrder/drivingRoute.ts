import type { RouteAnswer } from '@/api/mapService'
import { MAP_ROUTES } from '@/config'
import { http } from '@/device/http'
import type { Point } from '@/device/location'

const textOf = ({ longitude, latitude }: Point) => `${longitude},${latitude}`
function pointOf(text: string): Point {
  const [longitude, latitude] = text.split(',').map(Number)
  return { longitude, latitude }
}

/** The best road between two points, if the map service knows one. */
export async function drivingRoute(from: Point, to: Point) {
  if (!MAP_ROUTES) return
  const address = MAP_ROUTES.replace('{from}', textOf(from)).replace('{to}', textOf(to))
  const answer = await http(address, { method: 'GET', headers: {}, timeOut: 10_000 })
  const { route }: RouteAnswer = await answer.json()
  const path = route?.paths?.[0]
  if (!path) return
  const points = path.steps.flatMap(({ polyline }) => polyline.split(';').map(pointOf))
  return { points, metres: Number(path.distance) }
}
