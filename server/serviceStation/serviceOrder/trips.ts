/*
 * Works out the state of a station's trackers, invents routes between two points, and answers
 * requests for maps, trajectories and virtual numbers from them. Neither the trackers nor the
 * routes are stored: a tracker's state follows from the orders that hold its id, and a route is
 * computed anew from its ends. The map's route, a trajectory and the distance in kilometres share
 * one function, so they agree for the same two points.
 */
import { range } from 'es-toolkit'
import { homeStations } from '@/api/audience'
import {
  getgetVehicleTrajectoryByOrderId,
  getGPSList,
  getvirtualNumber,
  isWithCrew,
} from '@/api/serviceStation/serviceOrder'
import type { RouteAnswer } from '@/api/mapService'
import type { Point } from '@/device/location'
import { distance } from '@/utils/coordinates'
import { divide } from '@/utils/money'
import { refuseUnless } from '@server/core/refusal'
import { route, serve } from '@server/core/serve'
import { regeocode } from '@server/shell/mapService'
import { seenOrders, serviceOrders } from '.'
import type { Order } from './kinds'

// Plays the trackers, the map service's planner of routes and the telephone exchange.

const offline = 0
const online = 1
const asleep = 2
const inUse = 3

/**
 * Whether an order keeps its tracker: also while the crew's request to give up is undecided, since it may be refused.
 */
const holdsTracker = (order: Order) => isWithCrew(order) || order.status === 'ABNORMAL_FINISH_AUDIT'

/** A station's trackers. A tracker that an order has is in use until the order is done. */
export const trackersOf = (orgId: number) =>
  [online, online, offline, asleep, online].map((state, index) => {
    // Keeps ids apart between stations: organisation 7 has 71 to 75, organisation 8 starts at 81.
    // There is room for ten trackers; an eleventh would get the first id of the next organisation.
    const id = orgId * 10 + index + 1
    const isCarried = serviceOrders.where('gpsId', id).some(holdsTracker)
    return { id, userName: `便携GPS-${index + 1}号`, state: isCarried ? inUse : state }
  })

/**
 * False for a tracker that is offline, asleep or in use, and also for an id of another station,
 * since only this station's list is searched.
 */
export const isFreeTracker = (orgId: number, gpsId: number) =>
  trackersOf(orgId).some(({ id, state }) => id === gpsId && state === online)

export const addressAt = ({ longitude, latitude }: Point) =>
  String(regeocode(`${longitude},${latitude}`).regeocode?.formatted_address ?? '')

/** An invented route along streets that run east and north in turn. */
function routeBetween(from: Point, to: Point) {
  const legs = 3
  const along = (axis: keyof Point, leg: number) => from[axis] + ((to[axis] - from[axis]) * leg) / legs
  // Seven points for three legs. Over the turns 0 to 6 the longitude is at leg 0, 1, 1, 2, 2, 3, 3
  // and the latitude at 0, 0, 1, 1, 2, 2, 3, so one of them moves at a time and the last point is
  // exactly `to`.
  const points = range(2 * legs + 1).map(turn => ({
    longitude: along('longitude', Math.ceil(turn / 2)),
    latitude: along('latitude', Math.floor(turn / 2)),
  }))
  // `slice(1)` shifts the indexes by one, so `points[index]` is the point before `point`.
  const metres = points.slice(1).reduce((sum, point, index) => sum + distance(points[index], point), 0)
  return { points, metres: Math.round(metres) }
}

export const kilometresBetween = (from: Point, to: Point) => divide(routeBetween(from, to).metres, 1000, 3)

serve(getGPSList, homeStations, (_, { org }) => trackersOf(org.id))

route('get', 'mapRoutes', http => {
  const [from, to] = ['origin', 'destination'].map(name => {
    const [longitude, latitude] = (http.req.query(name) ?? '').split(',').map(Number)
    return { longitude, latitude }
  })
  const { metres, points } = routeBetween(from, to)
  const polyline = points.map(({ longitude, latitude }) => `${longitude},${latitude}`).join(';')
  return http.json({
    route: { paths: [{ distance: String(metres), steps: [{ polyline }] }] },
  } satisfies RouteAnswer)
})

serve(getgetVehicleTrajectoryByOrderId, homeStations, ({ id }, call) => {
  const { gpsId, marks } = seenOrders(call).need(id)
  const { depart, arrive } = marks
  // Without a tracker, or before the crew has both departed and arrived, the track is empty rather
  // than refused.
  if (!gpsId || !depart || !arrive) return { trajectoryList: [], mileages: 0 }
  const { points, metres } = routeBetween(depart as Point, arrive as Point)
  // The first and the last point show the addresses noted by the crew. The points between, and an
  // end whose address is empty, are looked up by their coordinates.
  const ends: Record<number, string> = { 0: depart.address, [points.length - 1]: arrive.address }
  return {
    trajectoryList: points.map((point, index) => ({
      gdLon: point.longitude,
      gdLat: point.latitude,
      position: ends[index] || addressAt(point),
    })),
    mileages: divide(metres, 1000, 1),
  }
})

serve(getvirtualNumber, homeStations, ({ phoneCalled }) => {
  refuseUnless(phoneCalled.trim(), '客户没有留下电话')
  // Keeps the last eight digits: a number that ends in 12345678 becomes 17012345678.
  return `170${phoneCalled.slice(-8)}`
})
