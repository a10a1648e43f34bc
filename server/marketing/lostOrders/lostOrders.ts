/*
 * Keeps the reports of lost orders, takes them through approval and serves them to the sales
 * force. fileLostOrder checks and stores a report, starts an approval and appends its id to
 * auditFlowId; end later writes the outcome back. A change of a passed report is held beside it
 * and replaces its fields only on approval, so readers pick a version with withChange or
 * versionFor. The last id in auditFlowId stands for the latest approval wherever one is withdrawn
 * or looked up. Purchase intentions of customers are read and closed here, too.
 */
import { mapValues, omit } from 'es-toolkit'
import { factory, salesForce } from '@/api/audience'
import {
  changeStatuses,
  closeIntention,
  deleteLostOrder,
  getIntention,
  getLostOrderDetail,
  getLostOrderList,
  lostOrderStates,
  lostOrderStatuses,
  queryLostOrderAuditRecord,
  reportChecks,
  reportLists,
  saveLostOrder,
  saveLostOrder2,
  withdrawLostOrderAudit,
  type LostOrderRecord,
  type LostOrderReport,
  type LostOrderStep,
} from '@/api/marketing/lostOrders'
import type { ReviewAnswers } from '@/api/marketing/monthPlans'
import { isSame } from '@/utils/form'
import type { Outcome } from '@server/core/approvalFlow'
import { approvalKind, approvalWith, unlinkRequests, withdraw } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { latestBy, pageOf } from '@server/core/lists'
import { nameOf, type Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { statusChanged, Refusal, refuseNegative, refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { changesIn, versionFor, withChange } from '@server/marketing/changes'
import { readsWorkOf } from '@server/marketing/contracts/contracts'
import {
  canModify,
  customerToChange,
  customerWith,
  followMerges,
} from '@server/marketing/customerBook/customers'
import { textsOf } from '@server/marketing/customerBook/views'
import { salesMarket } from '@server/marketing/salesCustomers'
import { managersOf } from '@server/marketing/salesOrganisation'
import { reviews } from '@server/marketing/salesPlans'
import { isTime } from '@server/marketing/visits/visits'
import { refusalsIn } from '@server/office/todos'
import { auditDetailOf } from './approvalLog'
import { demoLostOrders, linksTo, pageOfReport } from './demo'
import type { LostOrder } from './kinds'

export const lostOrders = collection<LostOrder>('lostOrders', demoLostOrders)

// Looks at the stored status, which stays passed while a change waits or after it is refused, so
// such a report goes on counting.
salesMarket.hasLostOrder = customerId =>
  Boolean(
    lostOrders.find(
      one => isSame(one.customerId, customerId) && one.auditStatus === lostOrderStatuses.passed,
    ),
  )

// Without this, a report would keep pointing to a customer that has been merged into another.
followMerges(salesMarket, lostOrders)

const { waiting, rejected, returned, passed } = lostOrderStatuses
const { unchanged, inApproval } = changeStatuses
/**
 * For a passed report, write puts the fields into its change and leaves the approved ones alone;
 * pass makes the change part of the report.
 */
const { write, pass } = changesIn(lostOrders, one => one.auditStatus === passed)

/** The number of a report's trucks to which Beidou records are linked. Set by the module that keeps the records. */
export const linkedTrucks = { of: (_reportId: number) => 0 }

/** Refuses a report of fewer trucks than are linked to it. */
const refuseBelowLinked = (id: number, { quantity }: LostOrderReport) =>
  refuseUnless(
    Number(quantity) >= linkedTrucks.of(id),
    `已关联${linkedTrucks.of(id)}台北斗数据，丢单数量不能少于此数`,
  )

interface Request {
  reportId: number
}

/** What becomes of a report, or of its change. */
function end({ data: { reportId } }: { data: Request }, outcome: Outcome) {
  const report = lostOrders.get(reportId)!
  // Records can be linked while a change waits, so the quantity is compared again here: with 4
  // trucks linked, a change to 3 cannot pass.
  if (outcome === 'passed') {
    refuseBelowLinked(reportId, withChange(report))
    return void pass(reportId, { auditStatus: passed, changeStatus: unchanged })
  }
  // Only a refused change becomes returned. A refused first filing becomes rejected, and a
  // withdrawal gives withdrawn in both cases.
  const auditStatus = report.change && outcome === 'rejected' ? returned : lostOrderStatuses[outcome]
  write(reportId, { auditStatus, changeStatus: unchanged })
}

const filings = approvalKind<Request>('丢单报备', end)
const changes = approvalKind<Request>('丢单变更', end)

// The status is read with the change applied, because a report whose change was refused is itself
// still passed. The result is the id of the latest approval, or false if nothing was refused.
refusalsIn(
  lostOrders,
  one => [rejected, returned].includes(withChange(one).auditStatus) && one.auditFlowId.at(-1),
  ({ id }) => pageOfReport(id, 'edit'),
)

/**
 * Refuses a wrong report, and returns its customer. A report can also be corrected after its customer has got a new
 * owner.
 */
function checkReport(report: LostOrderReport, member: Stored<Member>, before?: LostOrder) {
  // Only a customer that is new to the report must be one that the member may change.
  const isKnown = before && isSame(before.customerId, report.customerId)
  const customer = isKnown
    ? customerWith(salesMarket, report.customerId)
    : customerToChange(salesMarket, report.customerId, member)
  // Number accepts text, too: '3' passes, while an empty text becomes 0 and is refused like 2.5 or
  // 1001.
  const quantity = Number(report.quantity)
  if (!Number.isInteger(quantity) || quantity < 1 || quantity > 1000)
    throw new Refusal('丢单数量应为1-1000的整数')
  refuseWrong(reportChecks(report))
  refuseNegative({ 车身价格: report.carBodyPrice, 电池租金: report.batteryRentPrice })
  refuseUnless(isTime(report.lostTime), '请选择丢单时间')
  return customer
}

/** The member's own report, which must be in a state that allows one of these steps. */
function ownReportFor(id: LostOrderReport['id'], member: Stored<Member>, steps: LostOrderStep[]) {
  // A missing report and somebody else's get the same 404, so the answer does not reveal that the
  // id exists.
  const report = lostOrders.get(id)
  refuseUnless(report?.creatorId === member.id, '丢单报备不存在', 404)
  // The change counts here: a passed report with a returned change allows the steps of returned,
  // and nothing is allowed while a change is in approval.
  const { auditStatus, changeStatus } = withChange(report)
  refuseUnless(
    changeStatus === unchanged && steps.some(step => lostOrderStates[auditStatus]?.allows.includes(step)),
    statusChanged,
  )
  return report
}

/** Sends a report, or a change of one that has passed, to its approval, and returns the report's id. */
export function fileLostOrder(
  { id: knownId, ...report }: LostOrderReport,
  member: Stored<Member>,
  steps: LostOrderStep[] = ['resubmit'],
) {
  // This is the stored report without its change, so sending a returned change again still counts
  // as a change and not as a new filing.
  const before = knownId ? ownReportFor(knownId, member, steps) : undefined
  const { id: customerId, name } = checkReport(report, member, before)
  const isChange = before?.auditStatus === passed
  if (isChange) {
    refuseUnless(isSame(customerId, before.customerId), '已通过的丢单报备不能更换客户')
    refuseBelowLinked(before.id, report)
  }
  // The customer is left out, so a change holds none of its own; the last update sets it on the
  // report. A change is marked passed and inApproval, which also clears an earlier returned or
  // withdrawn status.
  const content = {
    ...omit(report, ['customerId']),
    auditStatus: isChange ? passed : waiting,
    changeStatus: isChange ? inApproval : unchanged,
  }
  const { id, auditFlowId } = before
    ? write(before.id, content)
    : lostOrders.insert({
        ...content,
        customerId,
        creatorId: member.id,
        createTime: nowText(),
        auditFlowId: [],
      })
  // The report must be stored first, because the request carries its id in the data and links.
  const approval = (isChange ? changes : filings).start({
    title: `${isChange ? '丢单变更' : '丢单报备'}：${name}`,
    applicant: member,
    steps: { 经理审批: managersOf(member.id) },
    data: { reportId: id },
    ...linksTo(id),
  })
  // The new id has to go last, since the end of this list is taken as the latest approval.
  return lostOrders.update(id, { customerId, auditFlowId: [...auditFlowId, approval.id] }).id
}

serve(saveLostOrder, salesForce, (report, { member }) => void fileLostOrder(report, member))
// Only this endpoint also allows the step change, which starts a change of a passed report.
serve(
  saveLostOrder2,
  salesForce,
  (report, { member }) => void fileLostOrder(report, member, ['change', 'resubmit']),
)

/**
 * The last argument lists the report's approvals, through which an approver from another branch
 * can read it.
 */
const seenLostOrders = visible(
  lostOrders,
  '丢单报备',
  ({ creatorId }, call) => readsWorkOf(creatorId, call),
  report => report.auditFlowId,
)
export const ownLostOrders = visible(
  lostOrders,
  '丢单报备',
  ({ creatorId }, { member }) => creatorId === member.id,
)

/**
 * Expects the version to be chosen already, as it drops the change without applying it.
 */
export function lostOrderRecordOf(stored: Stored<LostOrder>): LostOrderRecord {
  const { creatorId, ...report } = omit(stored, ['change'])
  const customer = customerWith(salesMarket, report.customerId)
  const { typeName, customerCateName } = textsOf(salesMarket, customer)
  const creatorName = nameOf(creatorId)
  return { ...report, customerName: customer.name, typeName, customerCateName, creatorName }
}

/**
 * Compares days as text and includes both ends, so '2026-01-05 00:00:00' lies in a period from
 * 2026-01-05 to 2026-01-05. The limits must be plain dates in the same form.
 */
export const isInPeriod = (time: string, period: { lostTimeStartStr: string; lostTimeEndStr: string }) =>
  time.slice(0, 10) >= period.lostTimeStartStr && time.slice(0, 10) <= period.lostTimeEndStr

// The area list shows reports as approved, while the author's own list shows them with his
// changes.
serve(getLostOrderList, salesForce, ({ type, lostOrderType, ...query }, call) => {
  const found = (
    type === reportLists.area ? seenLostOrders(call).all() : ownLostOrders(call).all().map(withChange)
  )
    .filter(one => isInPeriod(one.lostTime, query) && (!lostOrderType || one.lostOrderType === lostOrderType))
    .sort(latestBy('lostTime'))
  return pageOf(found, query, lostOrderRecordOf)
})

serve(getLostOrderDetail, factory, ({ id }, call) => {
  const report = seenLostOrders.readableBy(call).need(id)
  // The author reads his change, as does an approver while it waits; others get the approved
  // version.
  return lostOrderRecordOf(versionFor(report, report.creatorId, report.auditFlowId.at(-1), call))
})

serve(queryLostOrderAuditRecord, factory, ({ id }, call) =>
  seenLostOrders
    .readableBy(call)
    .need(id)
    .auditFlowId.map(approvalWith)
    .map(one => ({
      auditDetailDto: auditDetailOf(one),
      busiData: { changeStatus: Number(one.kind === '丢单变更') },
    })),
)

// The new status is written by end, which receives the outcome withdrawn.
serve(withdrawLostOrderAudit, salesForce, ({ id }, call) => {
  withdraw(ownLostOrders(call).need(id).auditFlowId.at(-1), call.member)
})

serve(deleteLostOrder, salesForce, ({ id }, call) => {
  const report = ownLostOrders(call).need(id)
  const { auditStatus } = withChange(report)
  refuseUnless(lostOrderStates[auditStatus]?.allows.includes('delete'), '只能删除已驳回的丢单报备')
  // With a change present, only the change is dropped, and the passed report stays with its
  // approvals.
  if (report.change) return void lostOrders.update(report.id, { change: undefined })
  lostOrders.remove(report.id)
  // All requests about a report share this address, as it depends on the id alone.
  unlinkRequests(linksTo(report.id).appUrl)
  const isOfIt = (answer: ReviewAnswers) => answer.lostOrderId === report.id
  // Review answers that refer to the report lose just that reference and keep their other fields.
  for (const { id, answers } of reviews.all(one => Object.values(one.answers).some(isOfIt)))
    reviews.update(id, {
      answers: mapValues(answers, one => (isOfIt(one) ? omit(one, ['lostOrderId']) : one)),
    })
})

serve(getIntention, salesForce, ({ customerId }, { member }) => {
  const customer = customerWith(salesMarket, customerId)
  // Gives false for a customer that the member may not modify, so he gets the same empty answer as
  // when no intention is open.
  const open = canModify(customer, member) && customer.intentions.find(one => one.demandFlag === 1)
  return open ? { ...open, bizId: customerId } : undefined
})

serve(closeIntention, salesForce, ({ id, bizId, demandCloseReason }, { member }) => {
  const customer = customerToChange(salesMarket, bizId, member)
  refuseUnless(
    customer.intentions.some(one => isSame(one.id, id)),
    '购车意向不存在',
  )
  // The flag 0 keeps getIntention from finding this one again. The list is stored as a whole, so
  // the other intentions are carried over.
  const closed = { demandFlag: 0, demandCloseReason, updateTime: nowText() } as const
  const intentions = customer.intentions.map(one => (isSame(one.id, id) ? { ...one, ...closed } : one))
  salesMarket.customers.update(customer.id, { intentions })
})
