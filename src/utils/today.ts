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
 * A period that the user can change. While it is the present one, it follows the calendar, but not while `waits` returns
 * true, such as while the user types.
 */
function usePresent<Period>(periodOf: (day: string) => Period, waits = () => false) {
  const period = shallowRef(periodOf(useToday().value))
  watch(
    computed<string>(before => (before && waits() ? before : today.value)),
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
export const useDay = (later = 0, waits?: () => boolean) => usePresent(shifted(later, 'day'), waits)
/** This month, "YYYY-MM", or so many months later. */
export const useMonth = (later = 0, waits?: () => boolean) =>
  usePresent(shifted(later, 'month', 'YYYY-MM'), waits)
/** This year, as a number. */
export const useYear = () => usePresent(day => dayjs(day).year())

/**
 * A range of dates: `useRange([-7, 0], 'day')` is the last week. The start changes only after the end, so that it is never
 * later.
 */
export function useRange([from, to]: [number, number], unit: Unit, format?: string) {
  const present = shifted(to, unit, format)
  const end = usePresent(present)
  const start = usePresent(shifted(from, unit, format), () => end.value !== present(today.value))
  return { start, end }
}
