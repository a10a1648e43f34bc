import dayjs from 'dayjs'
import { openTasks } from '@server/core/approvalFlow'
import { waitingApprovals } from '@server/core/approvals'
import { members } from '@server/core/people'
import { todoSources } from '@server/office/todos'
import type { Market } from './customers'
import { kindsOf } from './rights'

/** Requests about a market's customers and visits stand in the to-dos of those who are asked, the demo's too. */
export function listRequestsAsTodos(market: Market) {
  const { title, requestsPage } = market
  const { rights, transfer } = kindsOf(market)
  const isOurs = (kind: string) => kind.startsWith(`${title}客户`) || kind.startsWith(`${title}拜访`)

  todoSources.push(memberId => {
    const account = members.get(memberId)?.domainAccount
    return (
      waitingApprovals()
        // One with an `appUrl` stands there by itself.
        .filter(one => isOurs(one.kind) && one.appUrl === undefined)
        .filter(one => openTasks(one).some(task => task.account === account))
        .map(({ id, kind, title, applicantId, createTime }) => ({
          id,
          memberId,
          creatorId: applicantId,
          bizNo: `SP${id}`,
          bizTypeDesc: kind,
          title,
          appUrl: kind === rights || kind === transfer ? requestsPage : undefined,
          isRead: true,
          submitted: +dayjs(createTime),
          due: +dayjs(createTime).add(3, 'day'),
        }))
    )
  })
}
