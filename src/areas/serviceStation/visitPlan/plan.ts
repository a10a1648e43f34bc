import dayjs from 'dayjs'
import {
  lastPlanningDay,
  planningDay,
  queryVisitPlanList,
  type StationVisitItem,
  type VisitAddress,
} from '@/api/serviceStation/visitPlan'
import { regionFields } from '@/areas/serviceStation/components/districts'
import { handOver } from '@/kit/page/handOver'

/** A visit of the plan. Unless it is new, it has its former place and customer. */
interface PlacedVisit {
  visit: StationVisitItem
  place?: number
  customerId?: number
}
/** The visit that the plan hands to the form, and the one that the form hands back. */
export const editedVisit = handOver<PlacedVisit>('editedVisit')
export const enteredVisit = handOver<PlacedVisit>('enteredVisit')
/** The address that was entered for the form's visit. */
export const enteredAddress = handOver<VisitAddress>('visitAddress')

export const blankAddress = (): VisitAddress => ({
  ...regionFields([]),
  address: '',
})

export const failed = '网络超时'

/** The station's plan for a month, if there is one. */
export async function planFor(month: string) {
  const { list } = await queryVisitPlanList({ pageNum: 1, pageSize: 100 })
  return list.find(plan => plan.planDate === month)
}

/** The month that can be planned today, if any. */
export function planMonth(today = dayjs()) {
  if (today.date() >= planningDay) return today.startOf('month').add(1, 'month').format('YYYY-MM')
  if (today.date() <= lastPlanningDay) return today.format('YYYY-MM')
}
