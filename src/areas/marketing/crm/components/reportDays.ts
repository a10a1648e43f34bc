import dayjs from 'dayjs'

export const daysBack = (days: number) => dayjs().subtract(days, 'day').format('YYYY-MM-DD')

/** The day that an address names, as "YYYY-MM-DD", if it can be read. */
export const dayFrom = (text: string | undefined) =>
  text && dayjs(text).isValid() ? dayjs(text).format('YYYY-MM-DD') : undefined

/** The id that an address names. Its openers write none as "null". */
export const idFrom = (text: string | undefined) => Number(text) || undefined
