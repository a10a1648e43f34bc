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

/** A day to choose from, which begins as today. As long as it is today's, it moves on with it. */
export function useDay() {
  const day = ref(useToday().value)
  watch(
    today,
    (now, before) => {
      if (day.value === before) day.value = now
    },
    { flush: 'sync' },
  )
  return day
}
