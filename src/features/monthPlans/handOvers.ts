import type { Id } from '@/api/customerBook'
import type { DispatchCustomerSummary } from '@/api/marketing/monthPlans'
import type { ChangeLogReq, PlanCustomer } from '@/api/monthPlans'
import { handOver, openedWith } from '@/kit/page/handOver'

/** The plan page's request to the form that it opens. */
interface RowRequest {
  changeType: string
  id?: number | null
  status?: number
  visitMonth?: string
  /** The row to replace or to edit. */
  selectCustomerItem?: PlanCustomer
  /** The customers who are already on the plan. */
  customerIdList?: Id[]
  changeLogReq?: ChangeLogReq
  isLastMonthPlan?: boolean
  syncCustomerId?: Id
  syncCustomerItem?: DispatchCustomerSummary
  syncCustomerFormData?: PlanCustomer
}

/** The form's result: one row, or several. */
export interface RowAnswer {
  changeType: string
  selectCustomerItem?: PlanCustomer
  /** The row that the form was opened for. */
  original?: PlanCustomer
  selectCustomers?: PlanCustomer[]
  /** The rows come from the order-dispatch table. */
  appendCustomers?: boolean
}

export const customerData = handOver<RowRequest>('customerData')
/** Returns the request of the open form, also after a restart. */
export const rowRequest = () => openedWith(customerData)
export const customerDataItem = handOver<RowAnswer>('customerDataItem')

/** Hands the result to the plan page. */
export const handBack = (answer: RowAnswer) => customerDataItem.save(answer)
