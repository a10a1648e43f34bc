import dayjs from 'dayjs'
import { dayText } from '@/utils/dates'

/** Monday and Sunday of the last whole week, or of the week so many `before` it. */
export function pastWeek(today: string, before = 0) {
  const sunday = dayjs(today).subtract((dayjs(today).day() || 7) + before * 7, 'day')
  return [dayText(sunday.subtract(6, 'day')), dayText(sunday)]
}

export function countdownText(milliseconds: number) {
  const seconds = Math.floor(Math.abs(milliseconds) / 1000)
  return `${milliseconds < 0 ? '已超' : ''}${Math.floor(seconds / 3600)}时${Math.floor(seconds / 60) % 60}分${seconds % 60}秒`
}
