import { clamp } from 'es-toolkit'
import type { Point } from '@/device/location'

type Corner = [longitude: number, latitude: number]

/** Zoom level 1 spans 180 degrees, and each further level half as much. */
function cameraOn([minLng, minLat]: Corner, [maxLng, maxLat]: Corner) {
  const span = Math.max(maxLng - minLng, maxLat - minLat)
  const center = { longitude: (minLng + maxLng) / 2, latitude: (minLat + maxLat) / 2 }
  return { zoom: clamp(Math.ceil(Math.log2(180 / span)) + 1, 1, 20), center, minLat, minLng, maxLat, maxLng }
}

/** The centre and the zoom level at which a map shows all these routes. */
export function getCameraInfo(routes: { points: Point[] }[]) {
  const points = routes.flatMap(route => route.points)
  const corner = (pick: typeof Math.min): Corner => [
    pick(...points.map(one => one.longitude)),
    pick(...points.map(one => one.latitude)),
  ]
  return points.length ? cameraOn(corner(Math.min), corner(Math.max)) : undefined
}

/** The same for bounds, one level wider. */
export function getCameraInfo2(bounds?: [southWest: Corner, northEast: Corner]) {
  const camera = bounds && cameraOn(...bounds)
  return camera && { ...camera, zoom: Math.max(3, camera.zoom - 1) }
}
