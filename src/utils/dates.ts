import dayjs from 'dayjs'

/** The kinds of dates: the number of wheels to choose one, and the text that servers expect. */
export const dateModes = {
  'year-month': { wheels: 2, text: 'YYYY-MM' },
  date: { wheels: 3, text: 'YYYY-MM-DD 00:00:00' },
  /** A date without the midnight after it. */
  day: { wheels: 3, text: 'YYYY-MM-DD' },
  datetime: { wheels: 5, text: 'YYYY-MM-DD HH:mm:00' },
}
export type DateMode = keyof typeof dateModes

/** An instant in milliseconds, or the time of choosing. */
export type DateLimit = number | 'now'

/** The instant of a date's text, if it is valid. */
export const timeOf = (text?: string | null) => (text && dayjs(text).valueOf()) || undefined

/** The latest time for which a customer can plan to buy a truck: December of next year. */
export const inNextDecember = () => dayjs().month(11).add(1, 'year').valueOf()

/** Removes the seconds from times in a text: "2026-03-12 08:30". Other values stay as they are. */
export const shortTime = <Value>(time: Value) =>
  typeof time === 'string' ? time.replace(/(\d{4}-\d\d-\d\d \d\d:\d\d):\d\d/g, '$1') : time

/** The day of a time, "2026-03-12", or today. */
export const dayText = (time?: dayjs.ConfigType) => dayjs(time).format('YYYY-MM-DD')

/** The day of a time, or "-" without one. */
export const dayOf = (time?: string | null) => (time ? dayText(time) : '-')

/** The last character of a weekday: "三" for 周三 and 星期三. */
export const weekday = (day: dayjs.ConfigType) => '日一二三四五六'[dayjs(day).day()]

/** A month as a title, "2026年03月". */
export const monthTitle = (month?: string) => (month ? dayjs(month).format('YYYY年MM月') : '')

type DateValue = Date | string | number | null | undefined

/**
 * Formats a date. In the pattern, y is the year, M the month, d the day, h the hour (0 to 23), m the minute, s the second.
 */
export function formatDate(value: DateValue, pattern = 'yyyy-MM-dd hh:mm') {
  if (!value) return ''
  const date = dayjs(value)
  if (!date.isValid()) {
    console.warn('params date can not be transform into Date')
    return ''
  }
  return date.format(pattern.replace(/[ydh]/g, letter => letter.toUpperCase()))
}

/** The day on which a customer is called next, without its time. */
export const cutNextFollowTime = (value: DateValue) => formatDate(value, 'yyyy-MM-dd')
