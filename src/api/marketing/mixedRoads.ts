import { round, sumBy } from 'es-toolkit'
import type { MixedRoadSegment } from './energyCalculation'

// The road types of a trip's segments, from which a truck's energy use is calculated. The trip's `length` is in km, and
// null until it is known. Each `check…` is true where all is well.

/** A trip's segments as they are edited, and the road type of what they leave over. */
export interface MixedRoad {
  segments: MixedRoadSegment[]
  restRoad: number | null
}

const hasSoundEnd = ({ endMileage: end }: MixedRoadSegment, length: number | null) =>
  !!end && end > 0 && end <= (length ?? 0)
const isPlaced = (segment: MixedRoadSegment, length: number | null) =>
  segment.startMileage != null &&
  segment.startMileage >= 0 &&
  hasSoundEnd(segment, length) &&
  segment.endMileage! > segment.startMileage
const overlap = (a: MixedRoadSegment, b: MixedRoadSegment) =>
  a !== b && a.startMileage! < b.endMileage! && b.startMileage! < a.endMileage!
const isFilled = ({ startMileage, endMileage }: MixedRoadSegment) =>
  startMileage != null && endMileage != null

/** Checks the start or the end of a segment as its field is left. The road type may still be missing then. */
export function checkInputValue(
  segment: MixedRoadSegment,
  list: MixedRoadSegment[],
  isStart: boolean,
  length: number | null,
) {
  if (isStart ? segment.startMileage == null : !hasSoundEnd(segment, length)) return false
  return !isFilled(segment) || list.every(other => isPlaced(other, length) && !overlap(other, segment))
}

export const checkList = (list: MixedRoadSegment[], length: number | null) =>
  list.every(
    segment =>
      isPlaced(segment, length) && segment.pavementCondition && !list.some(other => overlap(other, segment)),
  )

/** Rounded, since floating-point errors could leave a rest on a trip that is wholly covered. */
export const restMileage = ({ segments }: MixedRoad, length: number | null) =>
  round((length ?? 0) - sumBy(segments.filter(isFilled), one => one.endMileage! - one.startMileage!), 2)

export const checkTrip = (road: MixedRoad, length: number | null) =>
  checkList(road.segments, length) && (restMileage(road, length) <= 0 || !!road.restRoad)

export const editedRoad = (saved?: MixedRoadSegment[] | null): MixedRoad => ({
  segments: (saved ?? []).filter(one => typeof one.startMileage === 'number').map(one => ({ ...one })),
  restRoad: saved?.findLast(one => typeof one.startMileage !== 'number')?.pavementCondition ?? null,
})

export function savedRoad(road: MixedRoad, length: number | null): MixedRoadSegment[] {
  const rest = restMileage(road, length)
  const closing = rest > 0 ? [{ startMileage: null, endMileage: rest, pavementCondition: road.restRoad }] : []
  return [...road.segments.map(one => ({ ...one })), ...closing]
}
