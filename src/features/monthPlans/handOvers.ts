import type { Id } from '@/api/customerBook'
import type { DispatchCustomerSummary } from '@/api/marketing/monthPlans'
import type { ChangeLogReq, PlanCustomer } from '@/api/monthPlans'
import { handOver, openedWith } from '@/kit/page/handOver'

/** What a form for a row of the plan is opened with. */
interface RowRequest {
  /** One of `changeTypes`. */
  changeType: string
  /** The plan's id, status and month. */
  id?: number | null
  status?: number
  visitMonth?: string
  /** The row to replace or to edit. */
  selectCustomerItem?: PlanCustomer
  /** The customers who are already on the plan. */
  customerIdList?: Id[]
  changeLogReq?: ChangeLogReq
  /** The row was carried over from last month, and has no month of purchase yet. */
  isLastMonthPlan?: boolean
  /** From the order-dispatch table: the customer, his row there, and what its form was filled with. */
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
