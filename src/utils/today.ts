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
export const useDay = () => usePresent(day => day)
/** For a report that comes overnight. */
export const useYesterday = () => usePresent(day => dayjs(day).subtract(1, 'day').format('YYYY-MM-DD'))
/** The same for a month, "YYYY-MM". */
export const useMonth = () => usePresent(day => day.slice(0, 7))
