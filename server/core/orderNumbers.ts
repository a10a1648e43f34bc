import dayjs, { type ConfigType } from 'dayjs'
import { now } from './clock'
import { collection, outsideTransaction } from './database'

const counters = collection<{ start: string; count: number }>('orderNumbers')

/**
 * The next number of a day: `orderNumber('WO')` is "WO202603150001". Seeds give the day of their record. The number of
 * a refused call isn't used again.
 */
export function orderNumber(prefix: string, day: ConfigType = now()) {
  const start = prefix + dayjs(day).format('YYYYMMDD')
  return outsideTransaction(() => {
    const counter = counters.find(one => one.start === start) ?? counters.insert({ start, count: 0 })
    const { count } = counters.update(counter.id, { count: counter.count + 1 })
    return start + String(count).padStart(4, '0')
  })
}
