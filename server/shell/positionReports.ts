import dayjs from 'dayjs'
import { groupBy, sortBy, sumBy } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import {
  getRealTimePosition,
  startLocationSwitch,
  stopLocationSwitch,
  uploadLocation,
  uploadVisitPosition,
  type PositionReport,
} from '@/api/positionReports'
import { now, timeText } from '@server/core/clock'
import { collection } from '@server/core/database'
import { Refusal } from '@server/core/refusal'
import { newSecret } from '@server/core/secret'
import { serve } from '@server/core/serve'

interface Spot extends Pick<PositionReport, 'longitude' | 'latitude' | 'time'> {
  userId: number
  /** `visit`: on the track of a sales visit. `staff`: where a station's people are at work. */
  kind: 'visit' | 'staff'
  /** The record of the reporting key with which the place was sent. */
  keyId?: number
}

export const spots = collection<Spot>('positionSpots')

/**
 * Keys for reporting one's position, each made when a user switches reporting on. After the end, a key is still valid
 * for places from before, which a phone without a connection sends late.
 */
const reportingKeys = collection<{ key: string; userId: number; endedAt?: number }>('reportingKeys')
const keyOf = (userId: number, key: string) =>
  reportingKeys.where('key', key).find(one => one.userId === userId)

/** So long after the end of reporting, places still count: a phone may measure once more until it gets the answer. */
const lastMeasure = 60_000

/** Ends the user's reporting, on whichever phone it runs. */
export function endReporting(userId: number) {
  for (const { id, endedAt } of reportingKeys.where('userId', userId))
    if (!endedAt) reportingKeys.update(id, { endedAt: now() })
}

function keep(kind: Spot['kind'], userId: number, { key, longitude, latitude, time }: PositionReport) {
  spots.insert({ kind, userId, longitude, latitude, time, keyId: keyOf(userId, key)?.id })
}

serve(uploadVisitPosition, signedIn, (report, { user }) => keep('visit', user.id, report))

serve(uploadLocation, signedIn, (report, { user }) => {
  if (report.key !== String(user.id)) {
    const known = keyOf(user.id, report.key)
    if (!known || report.time > (known.endedAt ?? Infinity) + lastMeasure)
      throw new Refusal('实时定位已在别处关闭或重新开启', 403)
  }
  keep('staff', user.id, report)
})

serve(startLocationSwitch, signedIn, (_, { user }) => {
  endReporting(user.id)
  const key = newSecret()
  reportingKeys.insert({ key, userId: user.id })
  return key
})

serve(stopLocationSwitch, signedIn, ({ userId }, { user }) => {
  const known = keyOf(user.id, userId) // the app sends its key in this field
  if (known && !known.endedAt) endReporting(user.id)
})

serve(getRealTimePosition, signedIn, (_, { user }) => {
  const own = spots
    .where('userId', user.id)
    .filter(one => one.kind === 'staff' && dayjs(one.time).isSame(now(), 'day'))
  const today = sortBy(own, ['time']) // a phone without a connection sends places late
  const last = today.at(-1)?.time
  const periods = Object.values(groupBy(today, ({ keyId = 0 }) => keyId))
  const reported = sumBy(periods, period => period.at(-1)!.time - period[0].time)
  return {
    time: last ? timeText(last) : '',
    openingDuration: Math.round(reported / 360_000) / 10,
  }
})
