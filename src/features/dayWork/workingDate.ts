import dayjs from 'dayjs'
import { ref } from 'vue'
import { takesClocks, type ScSignUpResponse } from '@/api/clockIn'
import { onShow } from '@/runtime/lifecycle'
import { useToday } from '@/utils/today'

type Clocks = readonly ScSignUpResponse[]

/** Whether a shift that began the day before has gone on past midnight. */
const wentOn = (clocks: Clocks, today: string) =>
  clocks.length > 0 && clocks.slice(1).every(({ time }) => time >= today)

/**
 * The date of the working day that is shown, to choose. It begins as today, or until five in the morning as the day
 * before if that one's shift went on past midnight, and moves on by the same rule, unless it `waits` for what is being
 * typed. `moveOn` takes the clock-ins of each day that has loaded.
 */
export function useWorkingDate(waits: () => unknown = () => false) {
  const today = useToday()
  const date = ref(dayjs().subtract(5, 'hour').format('YYYY-MM-DD'))
  let present = date.value
  function moveOn(clocks?: Clocks) {
    const isShown = date.value === present
    const lasts = !clocks || waits() || wentOn(clocks, today.value)
    if (isShown && lasts && takesClocks(present, Date.now())) return
    present = today.value
    if (isShown) date.value = present
  }
  onShow(() => moveOn())
  return { date, moveOn }
}
