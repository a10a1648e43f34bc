import type { Point } from '@/device/location'

/** The distance in degrees, as if the earth were flat. */
function distanceToSegment(point: Point, from: Point, to: Point) {
  const dx = to.longitude - from.longitude
  const dy = to.latitude - from.latitude
  const x = point.longitude - from.longitude
  const y = point.latitude - from.latitude
  const along = Math.min(1, Math.max(0, (x * dx + y * dy) / (dx ** 2 + dy ** 2) || 0))
  return Math.hypot(x - along * dx, y - along * dy)
}

/** Leaves out the points that lie within the tolerance of the line through the others. */
export function douglasPeucker<P extends Point>(track: P[], tolerance: number) {
  if (track.length <= 2) return track
  const kept = new Set([0, track.length - 1])
  const parts = [[0, track.length - 1]]
  for (const [first, last] of parts) {
    let split = 0
    let farthest = tolerance
    for (let index = first + 1; index < last; index++) {
      const distance = distanceToSegment(track[index], track[first], track[last])
      if (distance > farthest) [split, farthest] = [index, distance]
    }
    if (!split) continue
    kept.add(split)
    parts.push([first, split], [split, last])
  }
  return track.filter((_, index) => kept.has(index))
}

/** Keeps the first two points, and those into which the track turns by at least so many degrees. */
export function filterByDirection<P extends Point>(track: P[], threshold: number) {
  const stepTo = (index: number) => [
    track[index].longitude - track[index - 1].longitude,
    track[index].latitude - track[index - 1].latitude,
  ]
  function turnInto(index: number) {
    const [ux, uy] = stepTo(index - 1)
    const [vx, vy] = stepTo(index)
    return (Math.atan2(Math.abs(ux * vy - uy * vx), ux * vx + uy * vy || 0) * 180) / Math.PI
  }
  return track.filter((_, index) => index < 2 || turnInto(index) >= threshold)
}
