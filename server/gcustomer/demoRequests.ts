import type { Actor } from '@server/core/cast'
import { timeAgo } from '@server/core/clock'
import { addDemoApprovals, pastRequest } from '@server/core/demoApprovals'
import { members } from '@server/core/people'
import { pageOfRequest } from '@server/marketing/customerBook/requests'
import { assignmentOf, kindsOf } from '@server/marketing/customerBook/rights'
import { internationalCast } from './cast'
import { internationalMarket as market } from './customers'

const { representative, colleague, manager } = internationalCast

function request(what: string, name: string, applicant: Actor, receiver = applicant) {
  const { customers, staff } = market
  const customer = customers.only({ name })
  return {
    title: `${what}：${name}`,
    applicant: members.get(applicant.memberId)!,
    steps: { 经理审批: staff.managersOf(applicant.memberId) },
    appUrl: pageOfRequest(market, customer),
    data: assignmentOf(staff, [customer], receiver.memberId, 'charge'),
  }
}

addDemoApprovals(() => {
  const { rights, allocation } = kindsOf(market)
  const refused = request('申请成为责任人', '升龙商用车贸易', representative)
  const waiting = request('申请成为责任人', '东岸冷链物流', representative)
  const given = request(`分配给${colleague.name}`, '高原铂矿运输', manager, colleague)
  return [
    pastRequest(rights, timeAgo(3, 'day'), refused, 'rejected', '苏晴正在跟进该客户的投标'),
    pastRequest(rights, timeAgo(2, 'day'), waiting),
    pastRequest(allocation, timeAgo(1, 'day'), given),
  ]
})
