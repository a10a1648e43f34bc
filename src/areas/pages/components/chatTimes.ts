import dayjs from 'dayjs'
import { currentLanguage } from '@/locale'

const ago = (count: number, unit: Intl.RelativeTimeFormatUnit) =>
  new Intl.RelativeTimeFormat(currentLanguage(), { numeric: 'auto' }).format(-count, unit)

/** "昨天", "3天前", or the date after a week. '' for today. */
function dayText(time: number) {
  const days = dayjs().startOf('day').diff(dayjs(time).startOf('day'), 'day')
  if (days <= 0) return ''
  if (days < 7) return ago(days, 'day')
  const year = dayjs(time).isSame(undefined, 'year') ? undefined : 'numeric'
  return new Intl.DateTimeFormat(currentLanguage(), { year, month: 'short', day: 'numeric' }).format(time)
}

/** How long ago a time in milliseconds was, in a few letters. */
export function caculateTimeago(time: number) {
  const minutes = Math.max(0, Math.floor((Date.now() - time) / 60_000))
  if (minutes < 1) return dayText(time) || ago(0, 'second')
  return dayText(time) || (minutes < 60 ? ago(minutes, 'minute') : ago(Math.floor(minutes / 60), 'hour'))
}

const pause = 5 * 60

/** The time above a message. Only the first message and those after a pause have one. */
export function timeStampShow<Field extends string>(
  messages: readonly Record<Field, number>[],
  index: number,
  field: Field,
) {
  const time = messages[index][field]
  if (index && time - messages[index - 1][field] < pause) return ''
  return `${dayText(time * 1000)} ${dayjs(time * 1000).format('HH:mm')}`.trim()
}
