import dayjs from 'dayjs'
import { ref } from 'vue'
import { takesClocks, type ScSignUpResponse } from '@/api/clockIn'
import { onShow } from '@/runtime/lifecycle'
import { useToday } from '@/utils/today'

type Clocks = readonly ScSignUpResponse[]

/** Returns whether a shift that began the day before goes on past midnight. */
const isNightShift = (clocks: Clocks, today: string) =>
  clocks.length > 0 && clocks.slice(1).every(({ time }) => time >= today)

/**
 * Returns the working day that a page shows. A day lasts until five in the morning while its shift goes on, or while the
 * page `waits` for what is being typed: a clock-in at 2:00 belongs to the evening before. `moveOn` takes the clock-ins of
 * each day that has loaded.
 */
export function useWorkingDate(waits: () => unknown = () => false) {
  const today = useToday()
  const date = ref(dayjs().subtract(5, 'hour').format('YYYY-MM-DD'))
  let present = date.value
  function moveOn(clocks?: Clocks) {
    const isShown = date.value === present
    const lasts = !clocks || waits() || isNightShift(clocks, today.value)
    if (isShown && lasts && takesClocks(present, Date.now())) return
    present = today.value
    if (isShown) date.value = present
  }
  onShow(() => moveOn())
  return { date, moveOn }
}
