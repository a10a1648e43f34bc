import dayjs, { type ConfigType, type Dayjs, type ManipulateType } from 'dayjs'
import { perDataSet } from './dataSet'

const clock = perDataSet('clock', () => ({ offset: 0 }))

/** The time now, in milliseconds. Everything that depends on the date asks here, demo data too. */
export const now = () => Date.now() + clock().offset

/** A time as records and lists show it. */
export const timeText = (time: number | string | Dayjs) => dayjs(time).format('YYYY-MM-DD HH:mm:ss')
export const nowText = () => timeText(now())
export const timeAgo = (amount: number, unit: ManipulateType) => timeText(dayjs(now()).subtract(amount, unit))

/** The minutes between two times without their seconds: from 8:00:40 to 16:00:10 it is eight hours. */
export const minutesBetween = (from?: string, until?: string) =>
  from && until ? dayjs(until.slice(0, 16)).diff(from.slice(0, 16), 'minute') : undefined

/** For demo data with fixed times of the day: a time that still lies ahead becomes now. */
export const atMostNow = (time: string) => (time < nowText() ? time : nowText())

/** The day so many days after today or `from`, as "YYYY-MM-DD". */
export const inDays = (days: number, from: ConfigType = now()) =>
  dayjs(from).add(days, 'day').format('YYYY-MM-DD')
export const today = () => inDays(0)
/** The month so many months after this one or that of `from`, as "YYYY-MM". */
export const inMonths = (months: number, from: ConfigType = now()) =>
  dayjs(from).add(months, 'month').format('YYYY-MM')
export const thisMonth = () => inMonths(0)

/** Whether a text begins with a day of the calendar. `dayjs` alone takes even "2026-02-31". */
export function isDay(text = '') {
  const day = text.slice(0, 10)
  return /^(19|20)\d\d-/.test(day) && dayjs(day).format('YYYY-MM-DD') === day
}

/** The public holidays with a fixed date. The others move from year to year, and count as work days here. */
const holidays = ['01-01', '05-01', '10-01', '10-02', '10-03']
export const isWorkDay = (day: string) => dayjs(day).day() % 6 > 0 && !holidays.includes(day.slice(5))

/** By how much a phone's clock may be ahead. */
const clockError = 15 * 60_000

/** Whether a time that a phone has sent can be in the past. Its clock may be a little ahead. */
export const isPast = (time: string) => dayjs(time).valueOf() <= now() + clockError

/** For tests and stories: the clock runs on from this time. */
export function setClock(time: string | number | Date) {
  clock().offset = new Date(time).getTime() - Date.now()
}
