import dayjs from 'dayjs'
import { ref, shallowRef, watch } from 'vue'
import { onShow } from '@/runtime/lifecycle'

const today = ref('')
const read = () => (today.value = dayjs().format('YYYY-MM-DD'))

/** Today's date, "YYYY-MM-DD". A page that was left open overnight shows the new one. */
export function useToday() {
  read()
  onShow(read)
  return today
}

/** A period to choose, which begins as the present one. As long as it is that, it moves on with it. */
function usePresent<Period>(periodOf: (day: string) => Period) {
  const period = shallowRef(periodOf(useToday().value))
  watch(
    today,
    (now, before) => {
      if (period.value === periodOf(before)) period.value = periodOf(now)
    },
    { flush: 'sync' },
  )
  return period
}
/** Today, or so many days or months later. `useDay(-1)` is for a report that comes overnight. */
export const useDay = (later = 0, unit: 'day' | 'month' = 'day') =>
  usePresent(day => dayjs(day).add(later, unit).format('YYYY-MM-DD'))
/** The same for a month, "YYYY-MM". */
export const useMonth = (later = 0) => usePresent(day => dayjs(day).add(later, 'month').format('YYYY-MM'))
/** This year, as a number. */
export const useYear = () => usePresent(day => dayjs(day).year())
