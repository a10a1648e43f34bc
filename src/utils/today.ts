import dayjs from 'dayjs'
import { ref, watch } from 'vue'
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
function usePresent(periodOf: (day: string) => string) {
  const period = ref(periodOf(useToday().value))
  watch(
    today,
    (now, before) => {
      if (period.value === periodOf(before)) period.value = periodOf(now)
    },
    { flush: 'sync' },
  )
  return period
}
/** Today, or so many days later. `useDay(-1)` is for a report that comes overnight. */
export const useDay = (later = 0) => usePresent(day => dayjs(day).add(later, 'day').format('YYYY-MM-DD'))
/** The same for a month, "YYYY-MM". */
export const useMonth = (later = 0) => usePresent(day => dayjs(day).add(later, 'month').format('YYYY-MM'))
