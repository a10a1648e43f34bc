import dayjs from 'dayjs'
import type { Id } from '@/api/customerBook'
import {
  firstOfMonth,
  isCareRow,
  optTypes,
  planStatuses,
  type LastMonthCheck,
  type MonthVisitPlan,
  type PlanCustomer,
} from '@/api/monthPlans'
import type { LoadedRecord } from '@/kit/page/useRecord'
import { isEmpty } from '@/utils/form'
import type { PlanMarket } from './market'
import { isEdited, withCared, withEdited } from './rows'

/** The plan of a page. A new one has no id yet. */
export type ShownPlan = Omit<MonthVisitPlan, 'id'> & { id: number | null; lastMonth?: LastMonthCheck }

export type PlanRecord = LoadedRecord<ShownPlan>

const asLoaded = (row: PlanCustomer): PlanCustomer => ({ ...row, optType: optTypes.unchanged })

/** Loads a whole plan. Where it has no market share yet, last month's is proposed. */
export async function loadPlan({ api }: PlanMarket, id: Id): Promise<ShownPlan> {
  const plan = await api.visitPlanDetail({ id })
  return {
    ...plan,
    marketShare:
      isEmpty(plan.marketShare) || plan.marketShare === '0' ? plan.lastMonthMarketShare : plan.marketShare,
    customerList: [...plan.customerList.map(asLoaded), ...plan.dtos],
    canceledList: [...plan.canceledList.map(asLoaded), ...plan.cancelDtos],
  }
}

export const monthBefore = (month: string) =>
  firstOfMonth(dayjs(month).subtract(1, 'month').format('YYYY-MM'))

/** Returns a month's row in the list of the user's plans, if there is one: its id and status, without customers. */
export async function findPlan({ api }: PlanMarket, visitMonth: string) {
  const year = dayjs(visitMonth).year()
  const { list } = await api.monthVisitList({ year, status: '', pageNum: 1, pageSize: 20 })
  return list.find(plan => dayjs(plan.visitMonth).isSame(visitMonth, 'month'))
}

/** Starts a plan for a month, or loads the stored one, which a review may have created. */
export async function newPlan(market: PlanMarket, visitMonth: string): Promise<ShownPlan> {
  const stored = await findPlan(market, visitMonth)
  if (stored) return loadPlan(market, stored.id)
  const lastMonth = await market.api.getLastMonthCustomerNew({ visitMonth: monthBefore(visitMonth) })
  return {
    id: null,
    status: planStatuses.unsaved,
    visitMonth,
    goal: lastMonth.goal,
    lastMonth,
    canSubmit: true,
    needSubmit: true,
    customerCount: 0,
    changeCount: 0,
    customerList: lastMonth.dtos ?? [],
    canceledList: [],
    dtos: [],
    cancelDtos: [],
  }
}

/** Returns the user's unsaved entries in a plan, which the phone keeps. */
export const enteredInto = (plan: ShownPlan) => ({
  get marketShare() {
    return plan.marketShare
  },
  set marketShare(share) {
    plan.marketShare = share
  },
  /** As a text, so that the rows are restored as a whole. */
  get targets() {
    return JSON.stringify(plan.customerList.filter(isEdited))
  },
  set targets(text) {
    plan.customerList = withEdited(plan.customerList, JSON.parse(text))
  },
})

/** Returns the customers in care of a new plan. They are stored, but servers tell of them only once the plan is. */
export const caredIn = (plan: ShownPlan) => ({
  get rows() {
    return JSON.stringify(plan.customerList.filter(isCareRow))
  },
  set rows(text) {
    plan.customerList = withCared(plan.customerList, JSON.parse(text))
  },
})
