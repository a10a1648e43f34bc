import { union } from 'es-toolkit'
import {
  customerStatuses,
  type AssignedCustomers,
  type CustomerAuditRecord,
  type Id,
  type RightsKind,
} from '@/api/customerBook'
import { approvalKind, approvals, waitingApprovals, withdraw } from '@server/core/approvals'
import type { Stored } from '@server/core/database'
import { members, nameOf, organisations, type Member } from '@server/core/people'
import { Refusal } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { endLead, isOpenLead, openLead, regionalLeads } from '@server/marketing/leads'
import {
  admitVisitor,
  customerWith,
  isOwnedBy,
  isSame,
  modifiable,
  type Customer,
  type Market,
} from './customers'
import { staffMember, type Staff } from './staff'

/** A request for customers, with the person who gets them. */
export interface Assignment extends AssignedCustomers {
  customerIds: number[]
  accountId: number
  applyType: RightsKind
  /** The lead that ends when the request passes. */
  leadId?: number
  /** Who was responsible for the customers when it was made. */
  formerIds: number[]
  reason?: string
}

export const kindsOf = ({ title }: Market) => ({
  allocation: `${title}客户分配`,
  rights: `${title}客户权限申请`,
  transfer: `${title}客户转让`,
})

/** The waiting requests that change whose customer it is, or what kind. They name it in their `customerIds`. */
const openRequests = ({ title }: Market, customerId: number) =>
  waitingApprovals().filter(
    ({ kind, data }) => kind.startsWith(`${title}客户`) && data.customerIds?.includes(customerId),
  )

export const hasOpenRequest = (market: Market, customerId: number) =>
  openRequests(market, customerId).length > 0

export const isInTransfer = (market: Market, customerId: number) =>
  openRequests(market, customerId).some(one => one.kind === kindsOf(market).transfer)

function staffOf({ placeInCompany, unitOf }: Staff, memberId: number) {
  const member = members.get(memberId)
  const { subCompanyName, provinceAreaName } = placeInCompany(unitOf(memberId)?.id)
  return {
    accountName: member?.name ?? '',
    domainAccount: member?.domainAccount ?? '',
    companyName: subCompanyName || organisations.get(member?.orgId)?.name || '',
    deptName: provinceAreaName,
  }
}

export const assignmentOf = (
  staff: Staff,
  customers: Stored<Customer>[],
  accountId: number,
  applyType: RightsKind,
): Assignment => ({
  ...staffOf(staff, accountId),
  customerIds: customers.map(({ id }) => id),
  formerIds: customers.map(one => one.accountId),
  accountId,
  applyType,
  toAssignCustomers: customers.map(({ id, name, accountId }) => ({
    customerId: id,
    name,
    ...staffOf(staff, accountId),
  })),
})

/**
 * The new person is responsible, and no assistant any more. What waited for the former one passes on, and the
 * requests that this has overtaken end: all but the one that brings it about.
 */
export function makeResponsible(
  market: Market,
  { id, name, accountId: formerId, customerStatus, assistantIds }: Stored<Customer>,
  accountId: number,
  requestId?: number,
) {
  market.customers.update(id, {
    accountId,
    unitId: market.staff.unitOf(accountId)?.id,
    customerStatus: customerStatuses.owned,
    assistantIds: assistantIds.filter(one => one !== accountId),
  })
  if (formerId === accountId && customerStatus !== customerStatuses.unowned) return
  for (const follow of market.onHandOn) follow(id, formerId, accountId)
  for (const { id: openId, applicantId, data } of openRequests(market, id))
    if (openId !== requestId && (data.applyType === 'charge' || data.accountId === accountId))
      withdraw(openId, members.get(applicantId)!, `${name}的责任人已变更为${nameOf(accountId)}，申请自动结束`)
}

export function serveRights(market: Market) {
  const { api, audience, customers, staff, requestsPage = '' } = market
  const { isManager, managersOf, placeInCompany, people, unitOf, unitsReadBy } = staff
  const names = kindsOf(market)

  function handOver({ id, data }: { id?: number; data: Assignment }) {
    const { customerIds, accountId, applyType, leadId } = data
    const lead = regionalLeads.get(leadId)
    // While the request waited, the lead may have been closed, converted or handed on.
    if (lead?.memberId === accountId && isOpenLead(lead)) endLead(lead, customerIds[0])
    for (const customerId of customerIds) {
      const customer = customerWith(market, customerId)
      if (applyType !== 'assist') makeResponsible(market, customer, accountId, id)
      else customers.update(customerId, { assistantIds: union(customer.assistantIds, [accountId]) })
    }
  }
  const allocations = approvalKind<Assignment>(names.allocation, { passed: handOver })
  const rightsRequests = approvalKind<Assignment>(names.rights, { passed: handOver })
  const transfers = approvalKind<Assignment>(names.transfer, { passed: handOver })

  const steps = (applicant: Member & { id: number }) => ({ 经理审批: managersOf(applicant.id) })
  const titled = (what: string, { name }: Customer, count: number) =>
    `${what}：${name}${count > 1 ? `等 ${count} 个客户` : ''}`

  serve(
    api.submitCustomerApplyChargeAudit,
    audience,
    ({ toAssignCustomers, applyType, applyReason, clueNum }, { member }) => {
      const applicant = staffMember(staff, member.id)
      const lead = openLead(clueNum, member)
      const wanted = toAssignCustomers.map(one => customerWith(market, one.customerId))
      const isAssistant = applyType === 'assist'
      if (!wanted.length) throw new Refusal('请选择客户')
      if (market.asksReason && !applyReason?.trim()) throw new Refusal('请输入申请原因')
      if (wanted.some(one => isOwnedBy(one, member))) throw new Refusal('您已是该客户的责任人')
      if (isAssistant && wanted.some(one => one.assistantIds.includes(member.id)))
        throw new Refusal('您已是该客户的协作人')
      if (wanted.some(one => hasOpenRequest(market, one.id))) throw new Refusal('该客户已有权限申请在审批中')
      rightsRequests.start({
        appUrl: requestsPage,
        title: titled(isAssistant ? '申请成为协作人' : '申请成为责任人', wanted[0], wanted.length),
        applicant,
        steps: steps(applicant),
        data: {
          ...assignmentOf(staff, wanted, member.id, isAssistant ? 'assist' : 'charge'),
          leadId: lead?.id,
          reason: applyReason,
        },
      })
    },
  )

  serve(api.submitCustomerAssignAudit, audience, ({ toAssignCustomers, accountId }, { member }) => {
    if (!isManager(member.id)) throw new Refusal('只有管理人员可以分配客户', 403, 403)
    if (!accountId) throw new Refusal('请选择客户经理')
    const units = unitsReadBy(member.id)
    const chosen = toAssignCustomers.map(one => customerWith(market, one.customerId))
    const isFree = (one: Stored<Customer>) =>
      units.has(one.unitId!) && !market.plans.of(one.id).length && !hasOpenRequest(market, one.id)
    if (!chosen.length || !chosen.every(isFree)) throw new Refusal('所选客户不能分配')
    const receiver = people(units).find(one => isSame(one.id, accountId))
    if (!receiver) throw new Refusal('只能分配给本区域的客户经理')
    allocations.start({
      title: titled(`分配给${receiver.name}`, chosen[0], chosen.length),
      applicant: member,
      steps: steps(member),
      data: assignmentOf(staff, chosen, receiver.id, 'charge'),
    })
  })

  const stateCodes = { passed: -2, rejected: -1, withdrawn: -3 } as const

  serve(api.qryAuditRecord, audience, ({ month }, { member }) =>
    approvals
      .all(one => one.applicantId === member.id && one.createTime.startsWith(month))
      .filter(({ kind }) => kind === names.allocation || kind === names.rights)
      .toReversed()
      .map(({ id, kind, data, title, createTime, state, log }): CustomerAuditRecord => ({
        auditFlowIdStr: String(id),
        auditDetailDto: { idStr: String(id) },
        busiType: kind === names.allocation ? 101 : 102,
        busiData: data,
        modeName: title,
        flowCommitTime: createTime,
        auditStatus: state === 'waiting' ? (log.length > 1 ? 2 : 1) : stateCodes[state],
      })),
  )

  serve(api.querySalesEmployeeList, audience, (_, { member }) =>
    people(unitsReadBy(member.id)).map(({ id, name, domainAccount }) => ({
      id,
      accountId: id,
      name,
      domainAccount,
      provinceAreaName: placeInCompany(unitOf(id)?.id).provinceAreaName,
    })),
  )
  serve(api.customerSalesman, audience, ({ name }, { member }) =>
    people()
      .filter(one => one.id !== member.id && one.name.includes(name))
      .map(({ id, name, domainAccount }) => ({ accountId: id, name, domainAccount })),
  )

  serve(api.inviteAssistant, audience, ({ id, accountId }, { member }) => {
    const customer = customerWith(market, id)
    const assistant = staffMember(staff, accountId)
    if (assistant.id !== member.id && !isOwnedBy(customer, member))
      throw new Refusal('只有责任人可以邀请协作人员', 403, 403)
    if (
      market.joinsInPoolOnly &&
      !isOwnedBy(customer, member) &&
      !unitsReadBy(member.id).has(customer.unitId!)
    )
      throw new Refusal('该客户不在您的区域客户池中', 403, 403)
    if (isOwnedBy(customer, assistant)) throw new Refusal('责任人不能成为协作人员')
    if (!customer.assistantIds.includes(assistant.id))
      customers.update(customer.id, { assistantIds: [...customer.assistantIds, assistant.id] })
  })
  serve(api.removeAssistant, audience, ({ id, accountId }, { member }) => {
    const customer = customerWith(market, id)
    if (!isSame(accountId, member.id) && !isOwnedBy(customer, member))
      throw new Refusal('只有责任人可以移除协作人员', 403, 403)
    customers.update(customer.id, {
      assistantIds: customer.assistantIds.filter(one => !isSame(one, accountId)),
    })
  })

  serve(api.customerPlanMonth, audience, ({ customerId }, { member }) =>
    market.plans.of(modifiable(market, customerId, member).id),
  )

  function transfer(
    { id, accountId, transferReason }: { id: Id; accountId: number; transferReason?: string },
    { member }: Call,
  ) {
    const customer = customerWith(market, id)
    if (!isOwnedBy(customer, member)) throw new Refusal('只有责任人可以转让客户', 403, 403)
    const { has400Order, nextVisitTime } = market.visits.of(customer.id)
    if (has400Order || market.visits.hasOpenTodo(customer.id))
      throw new Refusal('此客户有未处理的拜访待办，请先处理')
    if (nextVisitTime) throw new Refusal('此客户有未开始/进行中的拜访，请先完成拜访')
    if (hasOpenRequest(market, customer.id)) throw new Refusal('该客户已有申请在审批中', 200105)
    const receiver = staffMember(staff, accountId)
    if (receiver.id === member.id) throw new Refusal('不能转让给自己', 200105)
    const data = assignmentOf(staff, [customer], receiver.id, 'charge')
    if (market.transfersAtOnce) {
      admitVisitor(market, customer, member)
      return handOver({ data })
    }
    transfers.start({
      appUrl: requestsPage,
      title: `转让给${receiver.name}：${customer.name}${transferReason ? `（${transferReason}）` : ''}`,
      applicant: member,
      steps: steps(member),
      data: { ...data, reason: transferReason },
    })
  }
  serve(api.customerTransfer, audience, transfer)
  serve(api.transferCustomer, audience, transfer)
}
