/*
 * Lists the requests for rights on customers and for their transfer, as the approval record page
 * shows them, and adds two demo requests. The approvals themselves live in the shared approval
 * store. Here they are filtered by type, month and reader, and translated into the codes and the
 * JSON text that the page expects.
 */
import { maker } from '@/api/audience'
import { qryAuditRecordNew, type RequestContent } from '@/api/tenantMarketing/crm'
import type { Approval } from '@server/core/approvalFlow'
import { approvals, hasAsked } from '@server/core/approvals'
import type { Stored } from '@server/core/database'
import { timeAgo } from '@server/core/clock'
import { addDemoApprovals, pastRequest } from '@server/core/demoApprovals'
import { pageOf } from '@server/core/lists'
import { members, type Member } from '@server/core/people'
import { serve } from '@server/core/serve'
import { assignmentOf, kindsOf, type Assignment } from '@server/marketing/customerBook/rights'
import { tenantCast } from './cast'
import { tenantMarket } from './customers'

type Request = Approval<Assignment>

const kinds = kindsOf(tenantMarket)
const statuses = { waiting: 2, rejected: 3, withdrawn: 4, passed: 5 }

/** The code of a request for rights on a customer. Other requests have none. */
function billTypeOf({ kind, data }: Request) {
  if (kind === kinds.transfer) return 2
  if (kind === kinds.rights) return { charge: 3, assist: 4 }[data.applyType]
}

/**
 * Four sides may read a request: who applied, who is to get the customer, who had it before, and
 * whoever was asked to approve. A director who was not asked doesn't see it.
 */
const mayRead = ({ id, applicantId, data }: Stored<Request>, member: Stored<Member>) =>
  [applicantId, data.accountId, ...data.formerIds].includes(member.id) || hasAsked(id, member)

function contentOf({ kind, data, createTime: applyDate }: Request): RequestContent {
  // Only the first customer is shown. The old owner's name comes from the request's own data, so
  // it stays right after an approval has changed the owner. Transfers nest the two names, requests
  // for rights keep them flat.
  const [{ name: customerName, accountName: oldName }] = data.toAssignCustomers
  const { accountName: newName, reason } = data
  if (kind !== kinds.transfer) return { customerName, applyDate, oldName, newName, applyReason: reason }
  const fromAccount = { accountName: oldName }
  const accounts = { accountName: newName }
  return { customerName, applyDate, fromAccount, accounts, transferReason: reason }
}

serve(qryAuditRecordNew, maker, ({ month, busiBillTypes, ...page }, { member }) => {
  // An assignment has no code, so it matches no requested type. This is also why the code can be
  // taken for granted in the answer below.
  const found = approvals.all(
    one =>
      busiBillTypes.some(type => type === billTypeOf(one)) &&
      one.createTime.startsWith(month) &&
      mayRead(one, member),
  )
  return pageOf(found.toReversed(), page, one => ({
    instanceIdStr: String(one.id),
    instanceTitle: one.title,
    createDate: one.createTime,
    status: statuses[one.state],
    busiBillType: billTypeOf(one)!,
    json: JSON.stringify(contentOf(one)),
  }))
})

/**
 * The name must be that of a demo customer, since the request is built from the customer's record.
 */
function demoRequest(name: string, applyType: 'charge' | 'assist', reason: string) {
  const { customers, staff, rules } = tenantMarket
  const { memberId } = tenantCast.officer
  return {
    appUrl: rules.requestsPage?.(),
    title: `申请成为${rules.roles[applyType]}：${name}`,
    applicant: members.get(memberId)!,
    steps: { 经理审批: staff.managersOf(memberId) },
    data: { ...assignmentOf(staff, [customers.only({ name })], memberId, applyType), reason },
  }
}

// Both customers belong to the colleague, so the officer has a reason to ask. The second request
// has no outcome and still waits for the manager, which the test of pending to-dos counts on.
addDemoApprovals(() => {
  const refused = demoRequest('温州安途港务有限公司', 'charge', '客户主动联系我看房')
  const waiting = demoRequest('南京海川物流有限公司', 'assist', '熟悉仓储项目，可协助跟进')
  return [
    pastRequest(kinds.rights, timeAgo(2, 'day'), refused, 'rejected', '陆晓雯正在与客户洽谈'),
    pastRequest(kinds.rights, timeAgo(1, 'day'), waiting),
  ]
})
