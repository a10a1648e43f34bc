import { withCode } from '@/api/audience'
import { isWithCrew, orderCodes, REPAIR_STATUS } from '@/api/serviceStation/serviceOrder'
import type { Stored } from '@server/core/database'
import { isOneOf } from '@server/core/standing'
import { sentBackBy, todosAbout } from '@server/office/todos'
import { serviceOrders } from '.'
import { abnormalFinishOf } from './abnormalFinish'
import type { Order } from './kinds'

// An order is a to-do of its station's dispatchers, and then of its crew until it is completed.

/** The page with the order's next step. Dispatching, departing and arriving are done in the list. */
const pageOf = (order: Stored<Order>) =>
  (order.repairStatusCode ?? 0) < REPAIR_STATUS.HAVE_ARRIVE
    ? `index?orderNo=${order.orderNo}`
    : `franchiseDetail?id=${order.id}`

const about = (order: Stored<Order>) => ({
  bizNo: order.orderNo,
  title: order.techDesc || order.orderNo,
  appUrl: `/serviceStation/serviceOrder/${pageOf(order)}`,
})

/** The reason for which another station has handed the order on. */
const reasonOf = ({ changeReason }: Order) => (changeReason ? `（转派原因：${changeReason}）` : '')

todosAbout(serviceOrders, (orders, member) => {
  const waiting = orders.filter(order => order.orgId === member.orgId && order.status === 'NO_DISPATCHED')
  if (!waiting.length || !isOneOf(withCode(orderCodes.dispatch), member)) return []
  return waiting.map(order => ({
    ...about(order),
    title: about(order).title + reasonOf(order),
    bizTypeDesc: '工单派工',
    submitted: order.handedOn ?? order.submitTime,
  }))
})

todosAbout(serviceOrders, (orders, { orgId, userId }) =>
  orders
    .filter(order => order.orgId === orgId && order.workerIdList.includes(userId))
    .filter(order => isWithCrew(order) || order.marks.finish)
    .map(order => {
      const { dispatcherId, time } = order.dispatches.at(-1)!
      return {
        ...about(order),
        creatorId: dispatcherId,
        bizTypeDesc: '服务工单',
        submitted: time,
        finished: order.marks.finish?.time,
        sentBack: sentBackBy(abnormalFinishOf(order)),
      }
    }),
)
