import dayjs from 'dayjs'

/** The kinds of date that a user can choose: how many wheels they take, and the text that servers expect. */
export const dateModes = {
  'year-month': { wheels: 2, text: 'YYYY-MM' },
  date: { wheels: 3, text: 'YYYY-MM-DD 00:00:00' },
  /** A date alone, without the midnight after it. */
  day: { wheels: 3, text: 'YYYY-MM-DD' },
  datetime: { wheels: 5, text: 'YYYY-MM-DD HH:mm:00' },
}
export type DateMode = keyof typeof dateModes

/** An instant in milliseconds, or the one at which somebody chooses. */
export type DateLimit = number | 'now'

/** The instant that a date's text means, if it is one. */
export const timeOf = (text?: string | null) => (text && dayjs(text).valueOf()) || undefined

/** This day and time in December of the next year. */
export const inNextDecember = () => dayjs().month(11).add(1, 'year').valueOf()

/** Times as people read them, without seconds, also within a text: "2026-03-12 08:30". All else stays as it is. */
export const shortTime = <Value>(time: Value) =>
  typeof time === 'string' ? time.replace(/(\d{4}-\d\d-\d\d \d\d:\d\d):\d\d/g, '$1') : time

/** The day of a time, "2026-03-12": today's without one. */
export const dayText = (time?: dayjs.ConfigType) => dayjs(time).format('YYYY-MM-DD')

/** The same for a page, where a missing time is a dash. */
export const dayOf = (time?: string | null) => (time ? dayText(time) : '-')

/** What a weekday's name ends with: "三" of 周三 and 星期三. */
export const weekday = (day: dayjs.ConfigType) => '日一二三四五六'[dayjs(day).day()]

/** A month in words, "2026年03月". */
export const monthTitle = (month?: string) => (month ? dayjs(month).format('YYYY年MM月') : '')

type DateValue = Date | string | number | null | undefined

/** The pattern's letters: y year, M month, d day, h hour (0 to 23), m minute, s second. */
export function formatDate(value: DateValue, pattern = 'yyyy-MM-dd hh:mm') {
  if (!value) return ''
  const date = dayjs(value)
  if (!date.isValid()) {
    console.warn('params date can not be transform into Date')
    return ''
  }
  return date.format(pattern.replace(/[ydh]/g, letter => letter.toUpperCase()))
}

export const cutNextFollowTime = (value: DateValue) => formatDate(value, 'yyyy-MM-dd')
