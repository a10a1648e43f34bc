// The monthly plans of the markets that have them. At the back-end: `servePlans(planMarketOf(…))`.
import type { CustomerBook } from '@/api/customerBook'
import type { DictionarySource } from '@/api/dictionary'
import type { PlanOperations } from '@/api/monthPlans'

/** The differences between the markets' plans. */
export interface PlanMarket {
  root: '/marketing/crm/visit/monthPlan' | '/gcustomer/monthPlan'
  customerPage: '/marketing/crm/client/customDetail' | '/gcustomer/client/customDetail'
  api: PlanOperations
  book: CustomerBook
  dictionaries: DictionarySource
  /** The categories of customers who can be planned, joined by commas, if not the sales company's. */
  categories?: string
  /** The messages for an "other" reason without a text, by the type of the change. */
  otherReasonPrompts?: Record<string, string>
  /** Takes a submitted plan back. */
  withdraw: (auditId: string | number, remark: string) => Promise<unknown>
  /** The unit of targets, and the label of their sum in a plan. */
  goal: { unit: string; title: string }
}

export const changeDictionaries = [
  'visit_plan_customer_change_reason',
  'visit_plan_customer_change_type',
] as const
