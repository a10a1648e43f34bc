/*
 * Formats visit times for titles and form fields, and copes with a missing time.
 */
import dayjs from 'dayjs'

export const titleOf = (visitTime?: string) =>
  visitTime ? `${dayjs(visitTime).format('YYYY年MM月DD日')} 分总拜访` : '分总拜访'

export const timeOfDay = (time?: string) => (time ? dayjs(time).format('HH:mm') : '')
