import dayjs from 'dayjs'
import { clamp, range } from 'es-toolkit'

/** The numbers on the wheels: [year, month, day, hour, minute], or the first of them. */
export type Wheels = number[]

export function wheelsAt(time: number): Wheels {
  const date = dayjs(time)
  return [date.year(), date.month() + 1, date.date(), date.hour(), date.minute()]
}

export const timeAt = ([year, month, day = 1, hour = 0, minute = 0]: Wheels) =>
  new Date(year, month - 1, day, hour, minute).getTime()

const largest = [
  () => Infinity,
  () => 12,
  ([year, month]: Wheels) => new Date(year, month, 0).getDate(),
  () => 23,
  () => 59,
]

/**
 * The numbers that each wheel offers, and the chosen one: the wanted number, or the nearest within the limits. A limit
 * applies to a wheel only if all wheels before it stand at the limit, too.
 */
export function dateWheels(wanted: Wheels, min: Wheels, max: Wheels) {
  const chosen: Wheels = []
  const offered = wanted.map((wantedNumber, place) => {
    const isAt = (limit: Wheels) => chosen.every((number, index) => number === limit[index])
    const from = isAt(min) ? min[place] : place < 3 ? 1 : 0
    const to = isAt(max) ? max[place] : largest[place](chosen)
    chosen.push(clamp(wantedNumber, from, to))
    return range(from, to + 1)
  })
  return { chosen, offered }
}
