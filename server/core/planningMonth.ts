import dayjs, { type Dayjs } from 'dayjs'
import { inMonths, now } from './clock'

/** A plan that was begun on the last evening can still be saved in the night. */
const hoursAfterMidnight = 3

/** The month that can be planned now: from `firstDay` on the next one, up to the 15th the current one. */
export function planningMonth(firstDay: number) {
  const openAt = (time: Dayjs) => {
    if (time.date() >= firstDay) return inMonths(1, time)
    if (time.date() <= 15) return time.format('YYYY-MM')
  }
  const time = dayjs(now())
  return openAt(time) ?? openAt(time.subtract(hoursAfterMidnight, 'hour'))
}
