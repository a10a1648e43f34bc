/*
 * Turns the tracks of a trip, its condition and its stops into what a map draws. Tracks are
 * thinned out and become lines, the first line gives the area to fit and the two ends, and the
 * planned stops are added as places after them.
 */
import {
  getLanguage,
  pointTypes,
  type ConditionRecord,
  type GpxRouteInfo,
  type RefuelPoint,
  type Trip,
} from '@/api/marketing/energyCalculation'
import type { Point } from '@/device/location'
import type { Line, Place } from '@/kit/places/maps'
import { say } from '@/areas/marketing/crm/visit/energyCalculation/common'
import { douglasPeucker } from './simplify'

export type Tracks = Partial<Record<Trip, GpxRouteInfo>>
export interface RouteMap {
  lines: Line[]
  places: Place[]
  fit: Point[]
}

/**
 * A stop without coordinates is left out, and so is one at exactly 0, since both are falsy.
 */
const isPlanned = ({ name, type, isPreset, longitude, latitude }: RefuelPoint) =>
  !['起点', '终点'].includes(name) &&
  type !== pointTypes.start &&
  type !== pointTypes.end &&
  isPreset !== 1 &&
  longitude &&
  latitude

const shownName = (name: string) =>
  !getLanguage().includes('zh-') && name.includes('号') ? `No${name.replace('号', '')}` : name

/** The lines and points of a route on the map. Undefined without a track. */
export function getMapData(
  tracks: Tracks,
  condition?: Partial<ConditionRecord>,
  stops: RefuelPoint[] = [],
): RouteMap | undefined {
  // The order matters: `lines[0]` is the way out, or the way back if the way out has fewer than
  // two points. The ends are taken from that line.
  const lines = [
    { points: tracks.out?.point ?? [], color: '#01BD01' },
    { points: tracks.back?.point ?? [], color: '#0084ff' },
  ]
    .filter(({ points }) => points.length >= 2)
    .map(({ points, color }) => ({ points: douglasPeucker(points, 0.0002), color }))
  if (!lines.length) return

  const fit = lines[0].points
  const charging = stops.filter(isPlanned).map(({ name, longitude, latitude }, id): Place => ({
    id,
    longitude: longitude!,
    latitude: latitude!,
    name: shownName(name),
    sign: '⚡︎',
    tone: 'amber',
  }))
  const ends: Place[] = [
    {
      ...fit[0],
      id: 'start',
      name: condition?.start || say('startPoint'),
      sign: say('startPoint')[0],
      tone: 'green',
    },
    {
      ...fit.at(-1)!,
      id: 'end',
      name: condition?.dest || say('endPoint'),
      sign: say('endPoint')[0],
      tone: 'red',
    },
  ]
  return { lines, fit, places: [...ends, ...charging] }
}
