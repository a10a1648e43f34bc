import { withCode } from '@/api/audience'
import { orderCodes, REPAIR_STATUS } from '@/api/serviceStation/serviceOrder'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { isOneOf } from '@server/core/standing'
import { todoSources } from '@server/office/todos'
import { serviceOrders, type Order } from '.'

// An order waits for its station's dispatchers, and then for its crew, until it is completed.

/** Only the list has the buttons that dispatch, depart and arrive. */
const pageOf = ({ id, status, repairStatusCode = 0 }: Stored<Order>) =>
  repairStatusCode < REPAIR_STATUS.HAVE_ARRIVE ? `index?orderType=${status}` : `franchiseDetail?id=${id}`

const about = (order: Stored<Order>) => ({
  bizNo: order.orderNo,
  title: order.techDesc || order.orderNo,
  appUrl: `/serviceStation/serviceOrder/${pageOf(order)}`,
})

function dispatchesOf(member: Stored<Member>) {
  const waiting = serviceOrders.where('orgId', member.orgId).filter(order => order.status === 'NO_DISPATCHED')
  if (!waiting.length || !isOneOf(withCode(orderCodes.dispatch), member)) return []
  return waiting.map(order => ({ ...about(order), bizTypeDesc: '工单派工', submitted: order.submitTime }))
}

const jobsOf = ({ orgId, userId }: Member) =>
  serviceOrders
    .where('orgId', orgId)
    .filter(order => order.workerIdList.includes(userId))
    .filter(({ status, marks }) => status === 'DISPATCHED' || marks.finish)
    .map(order => {
      const { dispatcherId, time } = order.dispatches.at(-1)!
      return {
        ...about(order),
        creatorId: dispatcherId,
        bizTypeDesc: '服务工单',
        submitted: time,
        finished: order.marks.finish?.time,
      }
    })

todoSources.push(dispatchesOf, jobsOf)
