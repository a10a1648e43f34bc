import { isEqual, omit, uniqBy } from 'es-toolkit'
import {
  changeTypes,
  firstOfMonth,
  isCareRow,
  isKept,
  isRemoved,
  optTypes,
  planChecks,
  planStatuses,
  reasonFields,
  saveCodes,
  trucksOf,
  type PlanChangeLogEntry,
  type PlanCustomer,
} from '@/api/monthPlans'
import { isSame } from '@/utils/form'
import type { Outcome } from '@server/core/approvalFlow'
import { approvalKind } from '@server/core/approvals'
import { nowText, thisMonth } from '@server/core/clock'
import { newId, type Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { canRead, customerWith, isOwnedBy } from '@server/marketing/customerBook/customers'
import { checkTransport } from '@server/marketing/customerBook/saving'
import { refusalsIn } from '@server/office/todos'
import {
  goalOf,
  joinedRows,
  labelsOf,
  monthOf,
  openMonth,
  pageOfPlan,
  planningDay,
  planOf,
  type Plan,
  type PlanMarket,
  type PlanRow,
} from './plans'

const { draft, waiting, rejected, approved } = planStatuses

/**
 * A sent row as it is stored: with the server's own ids, and without the marks of the form. A row for another customer
 * gets a new id.
 */
export function storedRow({ book }: PlanMarket, sent: PlanCustomer, before?: PlanRow): PlanRow {
  const labels = labelsOf(book, customerWith(book, sent.customerId))
  return {
    ...omit(sent, ['optType', 'changeLogReq', 'hasChangedCustomer']),
    ...labels,
    id: before?.customerId === labels.customerId ? before.id : newId(),
    buyMonth: firstOfMonth(monthOf(sent.buyMonth ?? '')),
    modifyTime: nowText(),
    intentionList: trucksOf(sent).map(truck => ({
      ...omit(truck, ['optType']),
      id: before?.intentionList?.find(one => isSame(one.id, truck.id))?.id ?? newId(),
      week: Number(String(truck.week).replace('WEEK_', '')) || '',
    })),
  }
}

/** A row as JSON for the log of changes, where `optType` tells by a number how each truck was changed. */
export function rowForLog(row: PlanRow, sent?: PlanCustomer) {
  const marks = sent ? trucksOf(sent) : []
  const intentionList = trucksOf(row).map((one, index) => ({
    ...one,
    optType: Number(marks[index]?.optType ?? 0),
  }))
  return JSON.stringify({ ...row, intentionList })
}

/**
 * Refuses a change without a reason. Customers from the order-dispatch table need none, and neither do removals, except
 * in markets that explain these.
 */
function checkReason({ explainsRemovals }: PlanMarket, sent: PlanCustomer, before?: PlanRow) {
  const reason = sent.changeLogReq
  if (!reason && !explainsRemovals && (sent.isSyncOrderCustomer || isRemoved(sent))) return
  // A row with an id that the plan no longer has needs no reason, since the user hasn't added its customer.
  if (!before) return refuseUnless(sent.id || reason?.addReason?.trim(), '请输入审批通过后新增目标客户理由')
  const fields = reasonFields[reason?.changeReason ?? '']
  refuseUnless(Array.isArray(fields) && fields.every(([field]) => reason![field]), '请选择修改拜访计划理由')
  refuseUnless(isCount(reason!.lossCount), '台数应为不小于0的整数')
}

export const isCount = (value: unknown) => Number.isInteger(Number(value ?? 0)) && Number(value ?? 0) >= 0

function changeTypeOf(before?: PlanRow, after?: PlanRow) {
  if (!before || !after) return before ? changeTypes.remove : changeTypes.add
  return before.customerId === after.customerId ? changeTypes.edit : changeTypes.replace
}

const refuseRepeatedCustomers = (rows: PlanCustomer[]) =>
  refuseUnless(uniqBy(rows, row => String(row.customerId)).length === rows.length, '同一客户不能重复添加')

function draftRows(market: PlanMarket, sentRows: PlanCustomer[], plan?: Plan) {
  refuseRepeatedCustomers(sentRows)
  const before = (sent: PlanCustomer) => plan?.rows.find(row => isSame(row.id, sent.id))
  return joinedRows(sentRows.map(sent => storedRow(market, sent, before(sent))))
}

/** The change of an approved plan that a save asks for. Unmarked rows stay as they are. */
function changeOf(market: PlanMarket, plan: Plan, customerList: PlanCustomer[], marketShare?: number) {
  const rowsById = new Map(plan.rows.map(row => [row.id, row]))
  const changes: PlanChangeLogEntry[] = []
  for (const sent of customerList) {
    const before = rowsById.get(Number(sent.id))
    if ((sent.id && isSame(sent.optType ?? 0, optTypes.unchanged)) || (!before && isRemoved(sent))) continue
    const after = isRemoved(sent) ? undefined : storedRow(market, sent, before)
    // A synchronisation marks all its rows as changed, also those that are the same.
    if (after && isEqual({ ...after, modifyTime: before?.modifyTime }, before)) continue
    checkReason(market, sent, before)
    if (after) rowsById.set((before ?? after).id, after)
    else rowsById.delete(before!.id)
    changes.push({
      ...sent.changeLogReq,
      id: newId(),
      createTime: nowText(),
      changeType: changeTypeOf(before, after),
      beforeChange: before && rowForLog(before),
      afterChange: after && rowForLog(after, sent),
    })
  }
  refuseUnless(changes.length || marketShare !== plan.marketShare, '您未修改任何信息，请修改后提交')
  const rows = [...rowsById.values()]
  refuseRepeatedCustomers(rows)
  return { rows, marketShare, changes, submitTime: plan.submitTime }
}

/** The changes of a plan with each outcome of its first approval. */
const planAfter: Record<Outcome, () => Partial<Plan>> = {
  passed: () => ({ status: approved, passTime: nowText(), rejectTime: undefined }),
  rejected: () => ({ status: rejected, rejectTime: nowText() }),
  withdrawn: () => ({ status: draft }),
}

export function servePlanSaving(market: PlanMarket) {
  const { api, audience, book, plans } = market
  const requests = approvalKind<{ memberId: number; month: string }>(
    `${book.title}拜访计划`,
    ({ data }, outcome) => {
      const { id, changes, pending } = planOf(market, data.memberId, data.month)!
      if (!pending) return void plans.update(id, planAfter[outcome]())
      const { rows, marketShare, submitTime } = pending
      plans.update(id, {
        status: approved, // the plan stays approved, also if the change is refused
        pending: undefined,
        ...(outcome === 'passed'
          ? { rows, marketShare, changes: [...changes, ...pending.changes], passTime: nowText() }
          : { submitTime }),
      })
    },
  )
  refusalsIn(plans, plan => plan.status !== approved && plan.month >= thisMonth() && plan.auditId)

  /** The reason why a save is refused, if the page is older than the server's data. */
  function conflictOf(id: number | null, month: string, plan?: Stored<Plan>) {
    if (plan && plan.id !== id) return '该月已有拜访计划，请返回列表查看'
    if (plan?.status === waiting) return '拜访计划正在审批中，不能修改'
    if (!plan && (id || month !== openMonth()))
      return `现在不能填写该月的拜访计划：${planningDay}号起可填写次月，1至15号可填写本月`
  }

  /** A draft may hold all customers whom the member can read, and a submitted plan only his own. */
  function mayPlan({ customerId }: PlanRow, member: Stored<Member>, isSubmit: boolean) {
    const customer = customerWith(book, customerId)
    return isSubmit ? isOwnedBy(customer, member) : canRead(book, customer, member)
  }

  function submit({ id, month, pending }: Stored<Plan>, member: Stored<Member>) {
    const { id: auditId } = requests.start({
      title: `${pending ? '拜访计划变更' : '拜访计划'}：${member.name} ${month}`,
      applicant: member,
      steps: { 经理审批: book.staff.managersOf(member.id) },
      data: { memberId: member.id, month },
      appUrl: pageOfPlan(market.root, id),
    })
    plans.update(id, { status: waiting, auditId, submitTime: nowText() })
  }

  serve(api.visitPlanSave, audience, (save, { member }) => {
    const month = monthOf(save.visitMonth)
    const plan = planOf(market, member.id, month)
    const conflict = conflictOf(save.id, month, plan)
    if (conflict) return { code: saveCodes.outdated, message: conflict }

    const sentRows = save.customerList.filter(row => !isCareRow(row))
    const kept = sentRows.filter(isKept)
    const goal = goalOf(market, member.id, month)
    refuseWrong(planChecks(kept, goal === undefined && save.isSubmit))
    kept.forEach(checkTransport)
    market.check({ ...save, customerList: kept }, goal)

    const marketShare = save.marketShare ? Number(save.marketShare) : undefined
    const pending = plan?.status === approved ? changeOf(market, plan, sentRows, marketShare) : undefined
    refuseUnless(!pending || save.isSubmit, '已审批的计划不能保存为草稿')
    const rows = pending?.rows ?? draftRows(market, kept, plan)

    const refused = rows.filter(row => !mayPlan(row, member, save.isSubmit))
    if (refused.length) {
      // The answer has the names that were sent, so nobody learns others from it.
      const canNotSubmitCustomerList = refused.map(({ customerId }) => ({
        customerId,
        customerName: sentRows.find(row => isSame(row.customerId, customerId))?.customerName ?? '',
      }))
      return { code: saveCodes.colleaguesCustomers, canNotSubmitCustomerList }
    }

    const { id } = plan ?? plans.insert(newPlan(member.id, month))
    plans.update(id, pending ? { pending } : { rows, marketShare, status: draft })
    if (save.isSubmit) submit(plans.get(id)!, member)
    return { code: saveCodes.saved }
  })
}

export const newPlan = (memberId: number, month: string): Plan => ({
  memberId,
  month,
  status: draft,
  rows: [],
  canceled: [],
  changes: [],
})
