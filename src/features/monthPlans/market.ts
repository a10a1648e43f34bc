// The monthly plans of the markets that have them. At the back-end: `servePlans(planMarketOf(…))`.
import type { CustomerBook } from '@/api/customerBook'
import type { DictionarySource } from '@/api/dictionary'
import type { PlanOperations } from '@/api/monthPlans'

/** All that the shared plan pages need to know of a market. */
export interface PlanMarket {
  root: '/marketing/crm/visit/monthPlan' | '/gcustomer/monthPlan'
  customerPage: '/marketing/crm/client/customDetail' | '/gcustomer/client/customDetail'
  api: PlanOperations
  book: CustomerBook
  dictionaries: DictionarySource
  /** The categories of customers who can be planned, joined by commas, if not the sales company's. */
  categories?: string
  /** What is said when a change's "other" reason has no text, by the type of the change. */
  otherReasonPrompts?: Record<string, string>
  /** What targets are counted in, and what a plan's sum of them is called. */
  goal: { unit: string; title: string }
}

export const changeDictionaries = [
  'visit_plan_customer_change_reason',
  'visit_plan_customer_change_type',
] as const
