import type { Id } from '@/api/customerBook'
import type { DispatchCustomerSummary } from '@/api/marketing/monthPlans'
import type { ChangeLogReq, PlanCustomer } from '@/api/monthPlans'
import { stored } from '@/device/storage'
import { keptByPage } from '@/utils/results'

/** What the plan page tells the form that it opens. */
interface RowRequest {
  changeType: string
  id?: number | null
  status?: number
  visitMonth?: string
  /** The row to replace or to edit. */
  selectCustomerItem?: PlanCustomer
  /** Who is on the plan already. */
  customerIdList?: Id[]
  changeLogReq?: ChangeLogReq
  isLastMonthPlan?: boolean
  syncCustomerId?: Id
  syncCustomerItem?: DispatchCustomerSummary
  syncCustomerFormData?: PlanCustomer
}

/** What comes back: one row, or several. */
export interface RowAnswer {
  changeType: string
  selectCustomerItem?: PlanCustomer
  /** The row that the form was opened for. */
  handed?: PlanCustomer
  selectCustomers?: PlanCustomer[]
  /** They come from the order-dispatch table. */
  appendCustomers?: boolean
}

export const customerData = stored<RowRequest>('customerData', { until: 'switchOrg' })
/** What the form was opened for, also after a restart. */
export const rowRequest = () => keptByPage('rowRequest', customerData.take())
export const customerDataItem = stored<RowAnswer>('customerDataItem', { until: 'restart' })

/** Leaves the answer for the plan page. */
export const handBack = (answer: RowAnswer) => customerDataItem.save(answer)
