/*
 * Moves leads between owners and the pool, and keeps their visits and customers in step. A lead
 * that gets another owner goes through handOnLead, which takes the visits along; one that is
 * closed or sent to another region goes through leaveLead, which cancels them. Leads and customers
 * can pull each other along: assigning a lead may hand its customer on too, and a customer's
 * handover brings his leads through onHandOn.
 */
import { uniq } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  alreadyCustomer,
  batchChecks,
  closeReasonOptions,
  closingChecks,
  clueNewCloseClue,
  clueNewTransfer,
  clueStatuses,
  clueTransferCandidates,
  contactFirst,
  poolManagers,
  regionalLeadPoolAssign,
  regionChecks,
} from '@/api/marketing/regionalLeadPool'
import type { Stored } from '@server/core/database'
import { finds } from '@server/core/lists'
import { nameOf, type Member } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { ownerIdOf } from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { assignCustomers } from '@server/marketing/customerBook/requests'
import { assignmentOf } from '@server/marketing/customerBook/rights'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesPeople, salesUnits, unitOf, unitsInChargeOf } from '@server/marketing/salesOrganisation'
import { salesVisits } from '@server/marketing/salesVisits'
import { cancelVisit, handOnVisits } from '@server/marketing/visits/steps'
import { isOpen, type Visit } from '@server/marketing/visits/visits'
import {
  noteOnLead,
  ownOpenLead,
  regionalLeads,
  regionNameOf,
  unitServing,
  wasContacted,
  type SalesLead,
} from './leads'
import { branchOf, isInPoolOf } from './pool'

// Changes of a lead's owner: a manager assigns it, and its owner closes it or hands it on.

/** Returns a test for the owner's visits to a lead. */
const isOwnersVisitTo = (lead: SalesLead) => (visit: Visit) =>
  visit.clueNum === lead.number && visit.memberId === lead.memberId

/** Gives a lead to another member, with the former owner's visits to it. */
function handOnLead(
  lead: Stored<SalesLead>,
  memberId: number,
  content: string,
  by?: Stored<Member>,
  changes?: Partial<SalesLead>,
) {
  // memberId and unitId come after the spread, so the lead always lands in the new owner's unit.
  // If changes holds another region, only its regionCode gets through.
  noteOnLead(lead, content, by?.id, { ...changes, memberId, unitId: unitOf(memberId)?.id })
  // The test matches visits on lead.memberId, so lead must still name the former owner here. With
  // the new owner's id it would miss the visits that have to move.
  handOnVisits(salesVisits, isOwnersVisitTo(lead), memberId)
}

/** Ends the owner's work on a lead, and cancels his open visits to it. */
function leaveLead(
  lead: Stored<SalesLead>,
  content: string,
  by: Stored<Member>,
  changes: Partial<SalesLead>,
) {
  noteOnLead(lead, content, by.id, changes)
  // Visits that are no longer open stay as they are. Here too the test needs the lead with the
  // owner who is leaving it.
  for (const visit of salesVisits.visits.all(isOwnersVisitTo(lead)))
    if (isOpen(salesVisits, visit)) cancelVisit(salesVisits, visit)
}

/** Gives a lead to a member, who has to call the buyer himself. */
const assign = (
  lead: Stored<SalesLead>,
  { id, name }: Stored<Member>,
  by: Stored<Member>,
  reason?: string,
  changes?: Partial<SalesLead>,
) => handOnLead(lead, id, `分配给${name}${reason ? `：${reason}` : ''}`, by, { ...changes, isHandedOn: true })

// When a customer gets a new owner, the lead from which he came goes with him.
salesMarket.onHandOn.push((customerId, formerId, memberId) => {
  // A lead that belongs to somebody other than the former owner stays where it is. Unlike assign,
  // this doesn't set isHandedOn, so an earlier contact goes on counting for the new owner.
  for (const lead of regionalLeads.where('customerId', customerId))
    if (lead.memberId === formerId) handOnLead(lead, memberId, `随客户转给${nameOf(memberId)}`)
})

/** The customer who has come from a lead, unless a colleague looks after him. He goes with the lead. */
function customerGoingWith({ customerId, memberId }: SalesLead) {
  // An owner of undefined is in the list because a customer whom nobody looks after can go along
  // as well.
  const customer = salesMarket.customers.get(customerId)
  return customer && [undefined, memberId].includes(ownerIdOf(customer)) ? customer : undefined
}

serve(regionalLeadPoolAssign, poolManagers, ({ clueIds, assignAccountId, assignReason }, call) => {
  refuseWrong(batchChecks(clueIds))
  const managed = unitsInChargeOf(call.member.id)
  const assignee = salesPeople(managed).find(one => one.id === assignAccountId)
  refuseUnless(assignee, '只能分配给您所管区域的人员')
  const isInPool = isInPoolOf(call)
  const reason = assignReason?.trim()
  const customers = new Set<Stored<Customer>>()
  for (const number of uniq(clueIds)) {
    const lead = regionalLeads.where('number', number).at(0)
    refuseUnless(lead && isInPool(lead), `线索${number}不存在`)
    refuseUnless(lead.status !== clueStatuses.closed, `线索${number}已关闭，不能分配`)
    const customer = customerGoingWith(lead)
    refuseUnless(!customer || managed.has(customer.unitId!), `线索${number}的客户不在您的区域，不能分配`)
    // A lead that the assignee already has is skipped. Otherwise assign would set isHandedOn, and
    // he would have to call the buyer again before he could close it.
    if (lead.memberId !== assignee.id) assign(lead, assignee, call.member, reason)
    // Customers are only collected here and handed on together after the loop. The set keeps a
    // customer with several leads in the batch from being listed twice. By then these leads have
    // the new owner, so the onHandOn handler, which looks for the former one, passes over them.
    if (customer && ownerIdOf(customer) !== assignee.id) customers.add(customer)
  }
  if (!customers.size) return
  const data = { ...assignmentOf(salesMarket.staff, [...customers], assignee.id, 'charge'), reason }
  assignCustomers(salesMarket, { data, applicantId: call.member.id }, '分配')
})

/**
 * The codes come from the order of the entries: 多次无法接通 is the second detail of the third reason,
 * so 3 * 100 + 1 + 1 = 302. Closed leads store these codes, so add new entries at the end.
 */
const closeReasons = Object.entries({
  无购车意向: ['暂无购车计划', '仅咨询价格', '资金不足'],
  已购其他品牌: ['价格原因', '产品原因', '服务原因'],
  无效线索: ['空号或错号', '多次无法接通'],
}).map(([name, details], index) => ({
  code: index + 1,
  name,
  children: details.map((detail, place) => ({ code: (index + 1) * 100 + place + 1, name: detail })),
}))

serve(closeReasonOptions, salesForce, () => closeReasons)

serve(clueNewCloseClue, salesForce, ({ clueId, ...closing }, { member }) => {
  const lead = ownOpenLead(clueId, member)
  refuseUnless(lead, '线索不存在')
  // The detail is looked up only under its own reason. Codes 2 and 101 together find nothing,
  // because 101 belongs to reason 1.
  const reason = closeReasons
    .find(one => one.code === closing.closeReason)
    ?.children.find(one => one.code === closing.closeReasonSecond)
  // A buyer who is a customer already needs no call, detail or remark before his lead is closed.
  if (closing.closeReason !== alreadyCustomer) {
    refuseUnless(wasContacted(lead), contactFirst)
    refuseWrong(closingChecks(reason, closing.closeRemark))
  }
  const why = reason ? `${reason.name}，${closing.closeRemark}` : '客户已存在'
  // The closed lead keeps its memberId. If the buyer comes back in the same region, reopenLead can
  // leave it with this owner.
  leaveLead(lead, `关闭线索：${why}`, member, { status: clueStatuses.closed, closing })
})

/** The member's lead, and the colleagues in its branch to whom he can give it. */
function transferOptions(clueId: string, member: Stored<Member>) {
  const lead = ownOpenLead(clueId, member)
  refuseUnless(lead, '线索不存在')
  // This takes the branch itself and the units directly below it. The 0 matters for a lead without
  // a unit: includes would find undefined in every unit that has no parentId, and offer its
  // people.
  const units = salesUnits.all(one => [one.id, one.parentId].includes(branchOf(lead) ?? 0))
  return {
    lead,
    colleagues: salesPeople(new Set(units.map(one => one.id))).filter(one => one.id !== member.id),
  }
}

serve(clueTransferCandidates, salesForce, ({ clueId, nameOrPhone }, { member }) =>
  transferOptions(clueId, member)
    .colleagues.filter(one => finds(nameOrPhone, one.name, one.domainAccount))
    .slice(0, 30)
    .map(({ id, name, domainAccount }) => ({ id, name, domainAccount })),
)

serve(clueNewTransfer, salesForce, ({ clueId, accountId, regionCode = '', transferReason }, { member }) => {
  const { lead, colleagues } = transferOptions(clueId, member)
  // The code is checked even if a colleague is chosen, as unitServing refuses an unknown area. A
  // province that no region serves gives a unitId of undefined, which puts the lead in the pool of
  // the branch heads.
  const region = regionCode ? { regionCode, unitId: unitServing(regionCode) } : undefined
  if (accountId) {
    const assignee = colleagues.find(one => one.id === accountId)
    refuseUnless(assignee, '请选择被分配人')
    return assign(lead, assignee, member, '', region)
  }
  refuseWrong(regionChecks(regionCode, transferReason))
  leaveLead(lead, `转至${regionNameOf(regionCode)}：${transferReason}`, member, {
    ...region,
    memberId: undefined,
    status: clueStatuses.waiting, // nobody is in contact with the buyer any more
  })
})
