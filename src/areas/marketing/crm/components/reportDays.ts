import dayjs from 'dayjs'
import { dayText } from '@/utils/dates'

export const daysBack = (days: number) => dayText(dayjs().subtract(days, 'day'))

/** The day that an address names, as "YYYY-MM-DD", if it can be read. */
export const dayFrom = (text: string | undefined) =>
  text && dayjs(text).isValid() ? dayText(text) : undefined

/** The id that an address names. Its openers write none as "null". */
export const idFrom = (text: string | undefined) => Number(text) || undefined
