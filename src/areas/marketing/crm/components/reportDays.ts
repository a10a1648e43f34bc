import dayjs from 'dayjs'
import { dayText } from '@/utils/dates'
import { exactNumber } from '@/utils/number'

/** The newest day with data. */
export const yesterday = () => dayText(dayjs().subtract(1, 'day'))

/** A day from a page's address as "YYYY-MM-DD", if it can be read. */
export const dayFrom = (text: string | undefined) =>
  text && dayjs(text).isValid() ? dayText(text) : undefined

/** An id from a page's address. Links can have "null" for none. */
export const idFrom = (text: string | undefined) => exactNumber(text) || undefined
