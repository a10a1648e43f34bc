import dayjs from 'dayjs'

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

export const IntentionCarTypeHandle = (names?: string | null) => (names || '').replaceAll(',', '/')
