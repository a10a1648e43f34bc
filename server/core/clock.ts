import dayjs from 'dayjs'
import { perDataSet } from './dataSet'

const clock = perDataSet('clock', () => ({ offset: 0 }))

/** The time now, in milliseconds. Everything that depends on the date asks here, demo data too. */
export const now = () => Date.now() + clock().offset

/** The time now as records and lists show it. */
export const nowText = () => dayjs(now()).format('YYYY-MM-DD HH:mm:ss')

/** For a test or a story: its clock runs on from this time. */
export function setClock(time: string | number | Date) {
  clock().offset = new Date(time).getTime() - Date.now()
}
