/*
 * Lets customers get a new owner or assistant by way of approvals: applications for rights,
 * allocations by managers and transfers by owners. Each handler refuses what can't be asked for
 * and then starts a request that carries an `Assignment`. When it passes, the callback from
 * `requestsOf` leads to `assignCustomers`, which changes the customers and sends the messages. A
 * transfer goes there directly if the market's rules say so. Applicants can also list their own
 * applications and allocations by month.
 */
import { groupBy, mapValues, union } from 'es-toolkit'
import { notTransferable, requestTypes, type CustomerAuditRecord, type Id } from '@/api/customerBook'
import { flowStates } from '@/api/workflow/auditFlow'
import { link } from '@/runtime/pages'
import { isSame } from '@/utils/form'
import { approvalKind, approvals } from '@server/core/approvals'
import type { Stored } from '@server/core/database'
import { nameOf, type Member } from '@server/core/people'
import { push } from '@server/core/push'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { endLead, isOpenLead, ownOpenLead, regionalLeads } from '@server/marketing/leads/leads'
import { hideTodoLinkIf } from '@server/office/todos'
import {
  admitVisitor,
  canRead,
  customerToChange,
  customerWith,
  isOwnedBy,
  ownerIdOf,
  pageOfCustomer,
} from './customers'
import type { Customer, Market } from './market'
import { assignmentOf, hasOpenRequest, kindsOf, makeResponsible, type Assignment } from './rights'
import { staffMember, type Staff } from './staff'

/**
 * The word for each kind of request in the message to the new owner. After an application for rights he gets none,
 * since an applicant is told the outcome anyway.
 */
const messageWords = { allocation: '分配', transfer: '转让', rights: undefined }

const namesOf = (customers: Customer[]) => customers.map(({ name }) => name).join('、')

/** Tells former owners who has their customers now, unless they have given these away themselves. */
function tellFormerOwners(
  market: Market,
  customers: Stored<Customer>[],
  accountId: number,
  applicantId: number,
) {
  // Leaves out customers without an owner, those the new owner had already and those of the
  // applicant. With new owner 5 and applicant 7, customers of 3, 5, 7 and nobody leave only that
  // of 3. The records passed in must therefore still show the owners from before the change.
  const taken = customers.filter(one => ![undefined, accountId, applicantId].includes(ownerIdOf(one)))
  // Grouping gives each former owner a single message that names all the customers he has lost.
  for (const theirs of Object.values(groupBy(taken, one => one.accountId))) {
    const told = `${namesOf(theirs)}的责任人已变更为${nameOf(accountId)}`
    push(theirs[0].accountId, '客户转出', told, link(`${market.root}/client/index`))
  }
}

/** Gives the customers of a request to its new owner or assistant, and tells everybody concerned. */
export function assignCustomers(
  market: Market,
  { id, data, applicantId }: { id?: number; data: Assignment; applicantId: number },
  messageWord?: string,
) {
  const { customerIds, accountId, applyType, leadId, reason } = data
  const lead = regionalLeads.get(leadId)
  // The lead may have ended or gone to somebody else while the request waited, so it is checked
  // again here. It ends with the first customer, even if there are several.
  if (lead?.memberId === accountId && isOpenLead(lead)) endLead(lead, customerIds[0])
  // The request keeps only ids, so the customers are read as they are now, and before the loop
  // replaces their owners.
  const customers = customerIds.map(one => customerWith(market, one))
  // `id` is the request that has just passed; `makeResponsible` needs it to spare that one when it
  // ends the others. For an assistant, `union` avoids a second entry: adding 8 to [5, 8] leaves
  // [5, 8].
  for (const customer of customers)
    if (applyType !== 'assist') makeResponsible(market, customer, accountId, id)
    else market.customers.update(customer.id, { assistantIds: union(customer.assistantIds, [accountId]) })
  if (applyType !== 'assist') tellFormerOwners(market, customers, accountId, applicantId)
  // Applications have no message word, and a manager who allocates customers to himself needs no
  // message either.
  if (!messageWord || accountId === applicantId) return
  const told = `${nameOf(applicantId)}将${namesOf(customers)}${messageWord}给您${reason ? `：${reason}` : ''}`
  push(accountId, `客户${messageWord}`, told, link(pageOfCustomer(market, customers[0])))
}

/**
 * The key of each kind also picks its message word, so `messageWords` needs the same keys as
 * `kindsOf`.
 */
const requestsOf = (market: Market) =>
  mapValues(kindsOf(market), (kind, name) =>
    approvalKind<Assignment>(kind, {
      passed: request => assignCustomers(market, request, messageWords[name]),
    }),
  )
type Requests = ReturnType<typeof requestsOf>

/**
 * The approvers are the managers of the person who asks, not those of the receiver or the former
 * owner.
 */
const stepsFor = ({ managersOf }: Staff, { id }: Stored<Member>) => ({ 经理审批: managersOf(id) })
/** The title names all customers, since the page shows only one. */
const titleOf = (what: string, customers: Customer[]) => `${what}：${namesOf(customers)}`

/** The page that an approver opens: the market's own for requests, or the first customer's. */
export const pageOfRequest = (market: Market, customer: Stored<Customer>) =>
  market.rules.requestsPage?.() ?? pageOfCustomer(market, customer)

/** Serves applications for rights over other people's customers. */
function serveApplications(market: Market, { rights }: Requests) {
  const { api, audience, staff, rules } = market
  const { asksReason, roles } = rules
  serve(
    api.submitCustomerApplyChargeAudit,
    audience,
    ({ toAssignCustomers, applyType, applyReason, clueNum }, { member }) => {
      const applicant = staffMember(staff, member.id)
      // The lead is only looked up here. Its id travels with the request, and it stays open until
      // the request passes.
      const lead = ownOpenLead(clueNum, member)
      // `customerWith` is given no member, so one can apply for customers without having the right
      // to read them.
      const wanted = toAssignCustomers.map(one => customerWith(market, one.customerId))
      const isAssistant = applyType === 'assist'
      // One unsuitable customer refuses the whole application. An owner is turned away even if he
      // asks to assist, whereas an assistant may still apply to take charge. A reason of blanks
      // alone counts as missing.
      refuseWrong([
        [!wanted.length, '请选择客户'],
        [asksReason && !applyReason?.trim(), '请输入申请原因'],
        [wanted.some(one => isOwnedBy(one, member)), `您已是该客户的${roles.charge}`],
        [
          isAssistant && wanted.some(one => one.assistantIds.includes(member.id)),
          `您已是该客户的${roles.assist}`,
        ],
        [wanted.some(one => hasOpenRequest(market, one.id)), '该客户已有权限申请在审批中'],
      ])
      rights.start({
        appUrl: pageOfRequest(market, wanted[0]),
        title: titleOf(`申请成为${roles[isAssistant ? 'assist' : 'charge']}`, wanted),
        applicant,
        steps: stepsFor(staff, applicant),
        data: {
          ...assignmentOf(staff, wanted, member.id, isAssistant ? 'assist' : 'charge'),
          leadId: lead?.id,
          reason: applyReason,
        },
      })
    },
  )
}

/** Serves allocations: a manager gives customers of his regions to somebody there. */
function serveAllocations(market: Market, { allocation }: Requests) {
  const { api, audience, staff } = market
  serve(api.submitCustomerAssignAudit, audience, ({ toAssignCustomers, accountId }, { member }) => {
    refuseUnless(staff.isManager(member.id), '只有管理人员可以分配客户', 403)
    refuseUnless(accountId, '请选择客户经理')
    const units = staff.unitsReadBy(member.id)
    const chosen = toAssignCustomers.map(one => customerWith(market, one.customerId))
    refuseUnless(chosen.length, '请选择客户')
    // Checked one by one, so that the refusal can name the customer that stands in the way.
    for (const { id, name, unitId } of chosen)
      refuseWrong([
        [!units.has(unitId!), `${name}不在您的区域，不能分配`],
        [market.plans.of(id).length, `${name}已列入月度计划，不能分配`],
        [hasOpenRequest(market, id), `${name}已有申请在审批中，不能分配`],
      ])
    // Searching only the people of the manager's own units keeps customers from being allocated
    // outside them. From here on the id of the person found is used, not the one sent.
    const receiver = staff.people(units).find(one => isSame(one.id, accountId))
    refuseUnless(receiver, '只能分配给本区域的客户经理')
    allocation.start({
      appUrl: pageOfCustomer(market, chosen[0]), // the pages for requests don't show allocations
      title: titleOf(`分配给${receiver.name}`, chosen),
      applicant: member,
      steps: stepsFor(staff, member),
      data: assignmentOf(staff, chosen, receiver.id, 'charge'),
    })
  })
}

/** Serves transfers: the owner hands a customer on. */
function serveTransfers(market: Market, requests: Requests) {
  const { api, audience, staff } = market

  // Serves both transfer operations, so a change here affects the earlier pages as well.
  function transfer(
    { id, accountId, transferReason }: { id: Id; accountId: number; transferReason?: string },
    { member }: Call,
  ) {
    const customer = customerWith(market, id)
    refuseUnless(isOwnedBy(customer, member), '只有责任人可以转让客户', 403)
    // Looks at the customer's visit to-dos without regard to the member, while the next check
    // concerns only the member's own visits.
    refuseUnless(
      !market.visits.hasOpenTodo(customer.id),
      '此客户的拜访待办尚未完成，请先处理，或等待其审批结束',
    )
    refuseUnless(!market.visits.hasOpen(customer.id, member.id), '此客户有未开始/进行中的拜访，请先完成拜访')
    refuseUnless(!hasOpenRequest(market, customer.id), '该客户已有申请在审批中', notTransferable)
    const receiver = staffMember(staff, accountId)
    refuseUnless(receiver.id !== member.id, '不能转让给自己', notTransferable)
    // Built once for both ways, so a transfer at once and one after approval hand over the same
    // data.
    const data = { ...assignmentOf(staff, [customer], receiver.id, 'charge'), reason: transferReason }
    if (market.rules.transfersAtOnce) {
      // Has to run while the member is still the owner, since the next line replaces him. No
      // request exists in this case, so `assignCustomers` gets no `id`, and none of the customer's
      // open requests is spared for it.
      admitVisitor(market, customer, member)
      return assignCustomers(market, { data, applicantId: member.id }, messageWords.transfer)
    }
    requests.transfer.start({
      appUrl: pageOfRequest(market, customer),
      title: `转让给${receiver.name}：${customer.name}${transferReason ? `（${transferReason}）` : ''}`,
      applicant: member,
      steps: stepsFor(staff, member),
      data,
    })
  }
  // Asks for the right to change the customer, not for ownership, which only the transfer itself
  // demands.
  serve(api.customerPlanMonth, audience, ({ customerId }, { member }) =>
    market.plans.of(customerToChange(market, customerId, member).id),
  )
  serve(api.customerTransfer, audience, transfer)
  serve(api.transferCustomer, audience, transfer) // from the earlier pages
}

/**
 * Lists the member's own applications and allocations, but not his transfers. `month` is compared
 * as the beginning of the creation time, so both must be written alike. A waiting request has
 * status 1 while its log holds at most one entry and 2 from the second entry on; a decided one
 * takes its status from `flowStates`.
 */
function serveAuditRecords(market: Market) {
  const { allocation, rights } = kindsOf(market)
  serve(market.api.qryAuditRecord, market.audience, ({ month }, { member }) =>
    approvals
      .all(one => one.applicantId === member.id && one.createTime.startsWith(month))
      .filter(({ kind }) => kind === allocation || kind === rights)
      .toReversed()
      .map(({ id, kind, data, title, createTime, state, log }): CustomerAuditRecord => ({
        auditFlowIdStr: String(id),
        auditDetailDto: { idStr: String(id) },
        busiType: kind === allocation ? requestTypes.allocation : requestTypes.rights,
        busiData: data,
        modeName: title,
        flowCommitTime: createTime,
        auditStatus: state === 'waiting' ? (log.length > 1 ? 2 : 1) : flowStates[state],
      })),
  )
}

/** Serves all requests that give customers to somebody else. */
export function serveRequests(market: Market) {
  // These objects carry the callbacks for passed requests, and the handlers start their requests
  // through them. The link rule below looks only at the first customer, the one whose page such a
  // link opens, and falls back to a single `customerId` where a request has no list.
  const requests = requestsOf(market)
  // Once a request is decided, its link is only for people who may read the customer.
  hideTodoLinkIf(
    ({ state, appUrl = '', data: { customerId, customerIds = [customerId] } }, member) =>
      state !== 'waiting' &&
      appUrl.startsWith(`${market.root}/client/customDetail`) &&
      !canRead(market, customerWith(market, customerIds[0]), member),
  )
  serveApplications(market, requests)
  serveAllocations(market, requests)
  serveTransfers(market, requests)
  serveAuditRecords(market)
}
