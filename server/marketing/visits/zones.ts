import dayjs from 'dayjs'
import type { VisitAbroad } from '@/api/visits'
import { convertZoneTime } from '@/utils/timeZones'
import { now, timeText } from '@server/core/clock'

// A visit keeps all its times as its own clock reads them. Without a zone, that is the server's clock.

export type Zoned = Pick<VisitAbroad, 'timeZone'>

/** What the visit's clock reads at an instant, or now. */
export const clockOf = ({ timeZone }: Zoned, instant = now()) =>
  timeZone ? convertZoneTime(new Date(instant).toISOString().slice(0, 19), 0, timeZone) : timeText(instant)

const hasOffset = (time: string) => /T.*(Z|[+-]\d\d:\d\d)$/.test(time) && dayjs(time).isValid()

/** A sent time on the visit's clock: one with an offset is an instant. */
export const onClock = (visit: Zoned, time = '') =>
  hasOffset(time) ? clockOf(visit, Date.parse(time)) : time

/** A sent time that is on the visit's clock already, whatever its offset says. */
export const wallClock = (time: string) => (hasOffset(time) ? time.slice(0, 19).replace('T', ' ') : time)

export const withLocalTimes = <Point extends { actTime?: string }>({ timeZone }: Zoned, point?: Point) =>
  timeZone && point?.actTime
    ? { ...point, actTimeLocalStr: `${point.actTime}(${timeZone})`, actTimeLocalStr2: point.actTime }
    : point
