import { decided, newApproval, openTasks } from '@server/core/approvalFlow'
import type { Actor } from '@server/core/cast'
import { addDemoApprovals } from '@server/core/demoApprovals'
import { members } from '@server/core/people'
import { assignmentOf, kindsOf } from '@server/marketing/customerBook/rights'
import { internationalCast } from './cast'
import { internationalMarket as market } from './customers'

const { representative, colleague, manager } = internationalCast

function request(kind: 'rights' | 'allocation', name: string, applicant: Actor, receiver = applicant) {
  const { customers, staff } = market
  return newApproval(kindsOf(market)[kind], {
    title: `${kind === 'rights' ? '申请成为责任人' : `分配给${receiver.name}`}：${name}`,
    applicant: members.get(applicant.memberId)!,
    steps: { 经理审批: staff.managersOf(applicant.memberId) },
    data: assignmentOf(staff, [customers.only({ name })], receiver.memberId, 'charge'),
  })
}

addDemoApprovals(() => {
  const refused = request('rights', '升龙商用车贸易', representative)
  return [
    decided(refused, openTasks(refused)[0].account, 'reject', { comment: '苏晴正在跟进该客户的投标' }),
    request('rights', '东岸冷链物流', representative),
    request('allocation', '高原铂矿运输', manager, colleague),
  ]
})
