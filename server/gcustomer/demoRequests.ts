import { decided, newApproval, openTasks } from '@server/core/approvalFlow'
import type { Actor } from '@server/core/cast'
import { timeAgo } from '@server/core/clock'
import { addDemoApprovals, backdated } from '@server/core/demoApprovals'
import { members } from '@server/core/people'
import { pageOfRequest } from '@server/marketing/customerBook/requests'
import { assignmentOf, kindsOf } from '@server/marketing/customerBook/rights'
import { internationalCast } from './cast'
import { internationalMarket as market } from './customers'

const { representative, colleague, manager } = internationalCast

function request(kind: 'rights' | 'allocation', name: string, applicant: Actor, receiver = applicant) {
  const { customers, staff } = market
  const customer = customers.only({ name })
  return newApproval(kindsOf(market)[kind], {
    title: `${kind === 'rights' ? '申请成为责任人' : `分配给${receiver.name}`}：${name}`,
    applicant: members.get(applicant.memberId)!,
    steps: { 经理审批: staff.managersOf(applicant.memberId) },
    appUrl: pageOfRequest(market, customer),
    data: assignmentOf(staff, [customer], receiver.memberId, 'charge'),
  })
}

addDemoApprovals(() => {
  const refused = request('rights', '升龙商用车贸易', representative)
  return [
    decided(refused, openTasks(refused)[0].account, 'reject', { comment: '苏晴正在跟进该客户的投标' }),
    request('rights', '东岸冷链物流', representative),
    request('allocation', '高原铂矿运输', manager, colleague),
  ].map((one, index) => backdated(one, timeAgo(3 - index, 'day')))
})
