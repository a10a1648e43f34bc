import dayjs from 'dayjs'
import { computed, shallowRef, watch } from 'vue'
import { day, readDay } from '@/runtime/lifecycle'

const today = computed(() => dayjs(day.value).format('YYYY-MM-DD'))

/** Today's date, "YYYY-MM-DD", which changes at midnight. */
export function useToday() {
  readDay()
  return today
}

/**
 * A period that the user can change. Until then it follows the calendar, but stands still while `isHeld` returns true, such
 * as while the user types something about it.
 */
function useCurrent<Period>(periodOf: (day: string) => Period, isHeld = () => false) {
  const period = shallowRef(periodOf(useToday().value))
  watch(
    computed<string>(before => (before && isHeld() ? before : today.value)),
    (now, before) => {
      if (period.value === periodOf(before)) period.value = periodOf(now)
    },
    { flush: 'sync' },
  )
  return period
}

type Unit = 'day' | 'month'
const shifted =
  (later: number, unit: Unit, format = 'YYYY-MM-DD') =>
  (day: string) =>
    dayjs(day).add(later, unit).format(format)

/** Today, or so many days later. `useDay(-1)` is yesterday. */
export const useDay = (later = 0, isHeld?: () => boolean) => useCurrent(shifted(later, 'day'), isHeld)
/** This month, "YYYY-MM", or so many months later. */
export const useMonth = (later = 0, isHeld?: () => boolean) =>
  useCurrent(shifted(later, 'month', 'YYYY-MM'), isHeld)
/** This year, as a number. */
export const useYear = () => useCurrent(day => dayjs(day).year())

/**
 * A range of dates: `useRange([-7, 0], 'day')` is the last week. Once the user has changed the end, the start follows the
 * calendar no longer, or it would pass the end.
 */
export function useRange([from, to]: [number, number], unit: Unit, format?: string) {
  const endOn = shifted(to, unit, format)
  const end = useCurrent(endOn)
  const start = useCurrent(shifted(from, unit, format), () => end.value !== endOn(today.value))
  return { start, end }
}
