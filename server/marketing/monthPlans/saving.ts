import { differenceBy, isEqual, omit, remove, uniqBy } from 'es-toolkit'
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
import { changesIn, withChange } from '@server/marketing/changes'
import { canRead, customerWith, isOwnedBy } from '@server/marketing/customerBook/customers'
import { checkTransport } from '@server/marketing/customerBook/saving'
import { refusalsIn } from '@server/office/todos'
import {
  goalOf,
  isApproved,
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
export function rowForLog(row: PlanRow, before = row) {
  const intentionList = trucksOf(row).map(truck => {
    const former = trucksOf(before).find(one => one.id === truck.id)
    const mark = isEqual(truck, former) ? optTypes.unchanged : former ? optTypes.changed : optTypes.added
    return { ...truck, optType: Number(mark) }
  })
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

/**
 * The change of an approved plan that a save asks for, with its log. Unmarked rows stay as they are. A change that is
 * corrected goes on from where it was, and keeps its reasons.
 */
function changeOf(market: PlanMarket, plan: Plan, customerList: PlanCustomer[], marketShare?: number) {
  const own = withChange(plan)
  const rowsById = new Map(own.rows.map(row => [row.id, row]))
  const changes = differenceBy(own.changes, plan.changes, one => one.id)
  for (const sent of customerList) {
    const row = rowsById.get(Number(sent.id))
    if ((sent.id && isSame(sent.optType ?? 0, optTypes.unchanged)) || (!row && isRemoved(sent))) continue
    const after = isRemoved(sent) ? undefined : storedRow(market, sent, row)
    // A synchronisation marks all its rows as changed, also those that are the same.
    if (after && isEqual({ ...after, modifyTime: row?.modifyTime }, row)) continue
    if (!plan.change) checkReason(market, sent, row)
    if (after) rowsById.set((row ?? after).id, after)
    else rowsById.delete(row!.id)

    const [earlier] = remove(changes, one => row !== undefined && one.into === row.id)
    const before = earlier ? plan.rows.find(one => one.id === earlier.from) : row
    if (!before && !after) continue // a customer who was added by this change, too
    changes.push({
      ...earlier,
      ...sent.changeLogReq,
      id: newId(),
      createTime: nowText(),
      changeType: changeTypeOf(before, after),
      from: before?.id,
      into: after?.id,
      beforeChange: before && rowForLog(before),
      afterChange: after && rowForLog(after, before),
    })
  }
  refuseUnless(
    plan.change || changes.length || marketShare !== plan.marketShare,
    '您未修改任何信息，请修改后提交',
  )
  const rows = [...rowsById.values()]
  refuseRepeatedCustomers(rows)
  return { rows, changes: [...plan.changes, ...changes] }
}

/** What becomes of a plan, or of its change, with each outcome. */
const planAfter: Record<Outcome, () => Partial<Plan>> = {
  passed: () => ({ status: approved, passTime: nowText(), rejectTime: undefined }),
  rejected: () => ({ status: rejected, rejectTime: nowText() }),
  withdrawn: () => ({ status: draft }),
}

export function servePlanSaving(market: PlanMarket) {
  const { api, audience, book, plans } = market
  const { write, pass } = changesIn(plans, isApproved)
  const requests = approvalKind<{ memberId: number; month: string }>(
    `${book.title}拜访计划`,
    ({ data }, outcome) => {
      const { id } = planOf(market, data.memberId, data.month)!
      const store = outcome === 'passed' ? pass : write
      store(id, planAfter[outcome]())
    },
  )
  refusalsIn(plans, plan => {
    const { status, month, auditId } = withChange(plan)
    return status !== approved && month >= thisMonth() && auditId
  })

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

  function submit({ id, month, change }: Stored<Plan>, member: Stored<Member>) {
    const { id: auditId } = requests.start({
      title: `${change ? '拜访计划变更' : '拜访计划'}：${member.name} ${month}`,
      applicant: member,
      steps: { 经理审批: book.staff.managersOf(member.id) },
      data: { memberId: member.id, month },
      appUrl: pageOfPlan(market.root, id),
    })
    write(id, { status: waiting, auditId, submitTime: nowText() })
  }

  serve(api.visitPlanSave, audience, (save, { member }) => {
    const month = monthOf(save.visitMonth)
    const stored = planOf(market, member.id, month)
    const plan = stored && withChange(stored)
    const conflict = conflictOf(save.id, month, plan)
    if (conflict) return { code: saveCodes.outdated, message: conflict }

    const sentRows = save.customerList.filter(row => !isCareRow(row))
    const kept = sentRows.filter(isKept)
    const goal = goalOf(market, member.id, month)
    refuseWrong(planChecks(kept, goal === undefined && save.isSubmit))
    kept.forEach(checkTransport)
    market.check({ ...save, customerList: kept }, goal)

    const marketShare = save.marketShare ? Number(save.marketShare) : undefined
    const content =
      stored && isApproved(stored)
        ? changeOf(market, stored, sentRows, marketShare)
        : { rows: draftRows(market, kept, plan) }
    refuseUnless(save.isSubmit || plan?.status !== approved, '已审批的计划不能保存为草稿')

    const refused = content.rows.filter(row => !mayPlan(row, member, save.isSubmit))
    if (refused.length) {
      // The answer has the names that were sent, so nobody learns others from it.
      const canNotSubmitCustomerList = refused.map(({ customerId }) => ({
        customerId,
        customerName: sentRows.find(row => isSame(row.customerId, customerId))?.customerName ?? '',
      }))
      return { code: saveCodes.colleaguesCustomers, canNotSubmitCustomerList }
    }

    const { id } = plan ?? plans.insert(newPlan(member.id, month))
    const saved = write(id, { ...content, marketShare, status: draft })
    if (save.isSubmit) submit(saved, member)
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
