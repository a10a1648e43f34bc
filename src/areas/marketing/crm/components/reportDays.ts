import dayjs from 'dayjs'
import { dayText } from '@/utils/dates'

/** The newest day with data. */
export const yesterday = () => dayText(dayjs().subtract(1, 'day'))

/** The day that an address names, as "YYYY-MM-DD", if it can be read. */
export const dayFrom = (text: string | undefined) =>
  text && dayjs(text).isValid() ? dayText(text) : undefined

/** The id that an address names. Its openers write none as "null". */
export const idFrom = (text: string | undefined) => Number(text) || undefined
