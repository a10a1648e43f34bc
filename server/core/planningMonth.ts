import dayjs from 'dayjs'
import { inMonths, now, thisMonth } from './clock'

/** The month whose visits can be planned now: from `firstDay` on the next one, up to the 15th the current one. */
export function planningMonth(firstDay: number) {
  const day = dayjs(now()).date()
  if (day >= firstDay) return inMonths(1)
  if (day <= 15) return thisMonth()
}
