import dayjs, { type ConfigType } from 'dayjs'

/** The time since a date, in years and months. The day of the month doesn't count. */
export function calcUsedDuration(since?: string, today?: ConfigType) {
  if (!since) return ''
  const months = dayjs(today).startOf('month').diff(dayjs(since).startOf('month'), 'month')
  return `${Math.floor(months / 12)}年${months % 12}月`
}
