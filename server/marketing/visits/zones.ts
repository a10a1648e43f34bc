import dayjs from 'dayjs'
import type { VisitAbroad } from '@/api/visits'
import { convertZoneTime } from '@/utils/timeZones'
import { now, timeText } from '@server/core/clock'

// All times of a visit are local times in its own time zone. Without one, it is the server's.

export type Zoned = Pick<VisitAbroad, 'timeZone'>

/** The local time at the place of a visit, now or at an instant. */
export const localTimeAt = ({ timeZone }: Zoned, instant = now()) =>
  timeZone ? convertZoneTime(new Date(instant).toISOString().slice(0, 19), 0, timeZone) : timeText(instant)

/** The present day at the place of a visit, "YYYY-MM-DD". */
export const todayAt = (visit: Zoned) => localTimeAt(visit).slice(0, 10)

const hasOffset = (time: string) => /T.*(Z|[+-]\d\d:\d\d)$/.test(time) && dayjs(time).isValid()

/** A sent time as the visit's local time. One with an offset is converted. */
export const toLocalTime = (visit: Zoned, time = '') =>
  hasOffset(time) ? localTimeAt(visit, Date.parse(time)) : time

/** A sent time that is local already, without its offset. */
export const withoutOffset = (time: string) => (hasOffset(time) ? time.slice(0, 19).replace('T', ' ') : time)

export const withLocalTimes = <Point extends { actTime?: string }>({ timeZone }: Zoned, point?: Point) =>
  timeZone && point?.actTime
    ? { ...point, actTimeLocalStr: `${point.actTime}(${timeZone})`, actTimeLocalStr2: point.actTime }
    : point
