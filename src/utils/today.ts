import dayjs from 'dayjs'
import { computed, shallowRef, watch } from 'vue'
import { day, readDay } from '@/runtime/lifecycle'

const today = computed(() => dayjs(day.value).format('YYYY-MM-DD'))

/** Today's date, "YYYY-MM-DD". A page that was left open overnight shows the new one. */
export function useToday() {
  readDay()
  return today
}

/**
 * A period to choose, which begins as the present one. As long as it is that, it moves on with it. While it `waits`,
 * such as for what is being typed, it moves on only afterwards.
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

/** Today, or so many days later. `useDay(-1)` is for a report that comes overnight. */
export const useDay = (later = 0, waits?: () => boolean) => usePresent(shifted(later, 'day'), waits)
/** The same for a month, "YYYY-MM". */
export const useMonth = (later = 0, waits?: () => boolean) =>
  usePresent(shifted(later, 'month', 'YYYY-MM'), waits)
/** This year, as a number. */
export const useYear = () => usePresent(day => dayjs(day).year())

/** From when to when: `useRange([-7, 0], 'day')` is the last week. The start moves on only with the end, or it could pass it. */
export function useRange([from, to]: [number, number], unit: Unit, format?: string) {
  const present = shifted(to, unit, format)
  const end = usePresent(present)
  const start = usePresent(shifted(from, unit, format), () => end.value !== present(today.value))
  return { start, end }
}
