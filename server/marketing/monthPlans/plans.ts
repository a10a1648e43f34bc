import { pick, sumBy, uniqBy } from 'es-toolkit'
import type { Audience } from '@/api/audience'
import {
  planStatuses,
  type CustomerClaim,
  type LastMonthCheck,
  type PlanChangeLogEntry,
  type PlanCustomer,
  type PlanOperations,
  type PlanSave,
} from '@/api/monthPlans'
import { plus } from '@/utils/money'
import { collection, type Collection, type Stored } from '@server/core/database'
import { planningMonth } from '@server/core/planningMonth'
import { refuseUnless } from '@server/core/refusal'
import { customerWith } from '@server/marketing/customerBook/customers'
import type { Customer, Market } from '@server/marketing/customerBook/market'
import { textsOf } from '@server/marketing/customerBook/views'
import { completedVisits, endTimeOf, type VisitMarket } from '@server/marketing/visits/visits'

export type PlanRow = PlanCustomer & { id: number; customerId: number }

/** Months are "YYYY-MM". */
interface OfPersonAndMonth {
  memberId: number
  month: string
}

/** A logged change of a row. `from` and `into` are the ids of the row as it was and as it has become. */
export interface PlanChange extends PlanChangeLogEntry {
  from?: number
  into?: number
}

export interface Plan extends OfPersonAndMonth {
  status: number
  marketShare?: number
  rows: PlanRow[]
  /** The rows of customers who have got another owner since the approval. */
  canceled: PlanRow[]
  /** The oldest first. */
  changes: PlanChange[]
  /** What the member has changed since the approval. Its `changes` are all, with those that haven't passed yet. */
  change?: Partial<Plan> & Pick<Plan, 'rows' | 'changes'>
  auditId?: number
  submitTime?: string
  passTime?: string
  rejectTime?: string
}

/** A member's goal, which is valid from this month until the next one is issued. Null while it isn't issued yet. */
export type IssuedGoal = OfPersonAndMonth & { goal: number | null }
export type CareRow = OfPersonAndMonth & { customerId: number; planVisitCount: number; canceled?: true }

/** The rules in which the markets' plans differ. */
export interface PlanMarket {
  name: string
  /** The beginning of its pages' addresses. */
  root: string
  api: PlanOperations
  audience: Audience
  book: Market
  visits: VisitMarket
  plans: Collection<Plan>
  goals: Collection<IssuedGoal>
  careRows: Collection<CareRow>
  /** Called when a row is joined with another, with the ids of both. */
  onJoin: ((goneId: number, intoId: number) => void)[]
  /** The sum of the rows' targets. */
  totalOf(rows: PlanCustomer[]): number
  /** Refuses a save that breaks the market's own rules. `save` has only the rows that stay. */
  check(save: PlanSave, goal?: number): void
  /** True if removing a row from an approved plan needs a reason. */
  explainsRemovals?: boolean
  /** In markets where a customer may stand in only one plan a month: the colleague who has planned him. */
  claimOn?(customerId: number, planner: OfPersonAndMonth): CustomerClaim | undefined
  /** What to tell about last month's plan if its review isn't done yet. */
  unreviewed?(plan: Stored<Plan>): Partial<LastMonthCheck> | undefined
}

type Definition = Omit<PlanMarket, 'plans' | 'goals' | 'careRows' | 'onJoin'> & {
  seeds: { plans(): Plan[]; goals(): IssuedGoal[]; careRows?(): CareRow[] }
}

export const planMarketOf = ({ seeds, ...market }: Definition): PlanMarket => ({
  ...market,
  onJoin: [],
  plans: collection<Plan>(`${market.name}Plans`, seeds.plans),
  goals: collection<IssuedGoal>(`${market.name}IssuedGoals`, seeds.goals),
  careRows: collection<CareRow>(`${market.name}CareRows`, seeds.careRows),
})

export const pageOfPlan = (root: string, id: number) => `${root}/detail/index?pageType=details&id=${id}`

export function monthOf(text: string) {
  refuseUnless(/^\d{4}-(0[1-9]|1[0-2])/.test(text), '月份不正确')
  return text.slice(0, 7)
}

/** The day of the month from which the month is reviewed and the next one planned. */
export const planningDay = 25
export const openMonth = () => planningMonth(planningDay)

export const isOf = (memberId: number, month: string) => (one: OfPersonAndMonth) =>
  one.memberId === memberId && one.month === month

export const planOf = ({ plans }: PlanMarket, memberId: number, month: string) =>
  plans.find(isOf(memberId, month))
export const goalOf = ({ goals }: PlanMarket, memberId: number, month: string) =>
  goals.where('memberId', memberId).findLast(one => one.month <= month)?.goal ?? undefined

export const isApproved = ({ status }: Plan) => status === planStatuses.approved

/** The fields of a row that come from its customer. */
export function labelsOf(book: Market, customer: Stored<Customer>) {
  const texts = textsOf(book, customer)
  return {
    ...pick(texts, ['customerCateName', 'classificationName', 'typeName', 'levelName']),
    customerId: customer.id,
    customerName: customer.name,
    customerCate: customer.customerCate,
    typeLevelName: texts.typeName && texts.levelName && texts.typeName[0] + texts.levelName[0],
  }
}

/** Rows with the present names of their customers. The other fields stay as they were planned. */
export const withNames = (book: Market, rows: PlanRow[]) =>
  rows.map(row => ({ ...row, customerName: customerWith(book, row.customerId).name }))

const sums = ['goal', 'totalBuyNum', 'buyNum', 'haveOrderNum', 'lostOrderNum'] as const

const joinTwo = (one: PlanRow, other: PlanRow): PlanRow => ({
  ...one,
  ...Object.fromEntries(sums.map(field => [field, plus(one[field], other[field])])),
  haveOrder: other.haveOrder === 1 ? 1 : one.haveOrder,
  lostOrder: other.lostOrder === 1 ? 1 : one.lostOrder,
  intentionList: [...(one.intentionList ?? []), ...(other.intentionList ?? [])],
})

/** Joins rows of the same customer, as after a merge. The result has the trucks of both. */
export const joinedRows = (rows: PlanRow[]) =>
  uniqBy(rows, row => row.customerId).map(first =>
    rows.filter(row => row !== first && row.customerId === first.customerId).reduce(joinTwo, first),
  )

/** How many trucks a customer has signed for and got, in a month or altogether. */
export function dealCounts(book: Market, customerId: number, month = '') {
  const { customerResps = [], orderResps = [] } = book.deals.of(customerId)
  return {
    orderCount: sumBy(customerResps, one => (one.signDate.startsWith(month) ? one.totalProductCount : 0)),
    deliverCount: sumBy(orderResps, one => (one.checkOutDate.startsWith(month) ? one.totalFinishCount : 0)),
  }
}

export const visitCountOf = (
  visits: VisitMarket,
  { memberId, month }: OfPersonAndMonth,
  customerId: number,
) =>
  completedVisits(visits, customerId).filter(
    one => one.memberId === memberId && endTimeOf(one).startsWith(month),
  ).length
