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
 * user is typing: a clock-in at 2:00 belongs to the evening before. `moveOn` shows the next day if this one is over. It
 * takes the clock-ins of the day that has loaded.
 */
export function useWorkingDate(isTyping: () => unknown = () => false) {
  const today = useToday()
  const date = ref(dayjs().subtract(5, 'hour').format('YYYY-MM-DD'))
  /** The day that goes on now, while `date` may be another one that the user looks at. */
  let workingDay = date.value
  function moveOn(clocks?: Clocks) {
    const isShown = date.value === workingDay
    const mayLast = !clocks || isTyping() || isNightShift(clocks, today.value)
    if (isShown && mayLast && takesClocks(workingDay, Date.now())) return
    workingDay = today.value
    if (isShown) date.value = workingDay
  }
  onShow(() => moveOn())
  return { date, moveOn }
}
