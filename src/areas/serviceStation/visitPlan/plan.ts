import { planStatus, type StationVisitItem, type VisitAddress } from '@/api/serviceStation/visitPlan'
import { regionFields } from '@/areas/serviceStation/components/districts'
import { stored } from '@/device/storage'
import { codes } from '@/utils/codes'

/** A visit of the plan, and where it stands there unless it is new. */
interface PlacedVisit {
  visit: StationVisitItem
  place?: number
}
/** What the plan hands to the form, and the form to the plan. */
export const editedVisit = stored<PlacedVisit>('editedVisit', { until: 'restart' })
export const enteredVisit = stored<PlacedVisit>('enteredVisit', { until: 'restart' })
/** Where the form's visit leads. */
export const enteredAddress = stored<VisitAddress>('visitAddress', { until: 'restart' })

export const statuses = codes([
  [planStatus.saved, '已保存', 'blue'],
  [planStatus.inApproval, '审批中', 'amber'],
  [planStatus.approved, '已通过', 'green'],
  [planStatus.rejected, '已驳回', 'red'],
  [planStatus.withdrawn, '已撤回', 'grey'],
])

export const blankAddress = (): VisitAddress => ({
  ...regionFields([]),
  address: '',
})

export const failed = '网络超时'
