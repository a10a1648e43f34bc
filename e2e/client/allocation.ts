import type { CustomerBook } from '@/api/customerBook'
import { today, type Ask } from '@e2e/support'

/** Allocates a customer of the pool as a manager, and returns the query for the page of the request. */
export const anAllocation = (book: CustomerBook) => async (ask: Ask) => {
  const { list } = await ask(book.getCustomerPoolList, { pageNum: 1, pageSize: 20 })
  const [{ accountId }] = await ask(book.querySalesEmployeeList)
  const toAssignCustomers = [{ customerId: list.find(one => one.canSelected)!.id }]
  await ask(book.submitCustomerAssignAudit, { toAssignCustomers, accountId })
  const [{ auditFlowIdStr }] = await ask(book.qryAuditRecord, { month: today.slice(0, 7) })
  return { auditFlowId: auditFlowIdStr!, busiType: '101' }
}
