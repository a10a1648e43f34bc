/*
 * Serves the staff's side of work orders: their lists, the customer behind an order, calls,
 * messages, closing and labels. Reading goes through seenWorkOrders, while changes ask for more,
 * through ownOrder or orderInWork. Labels are the exception, as a department that is asked for
 * feedback may set them too. The lists share one handler and differ in the test of whom an order
 * belongs to.
 */
import { lookCustomerType, queryUserTruckList } from '@/api/svcdesk/exclusive'
import * as api from '@/api/svcdesk/workOrders'
import { centreStaff, issueStates, orderFilters, replyTypes, terminals } from '@/api/svcdesk/workOrders'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { steps } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { truckWithVin } from '@server/trucks/trucks'
import { ownerWithPhone } from './customers'
import { dropDelay } from './delays'
import { newestFirst, recordOf, rowOf } from './views'
import type { WorkOrder } from './kinds'
import {
  addReply,
  assistantsOf,
  asksDepartmentOf,
  isOfferedTo,
  orderInWork,
  ownOrder,
  seenWorkOrders,
  tellReporter,
  workOrders,
} from './workOrders'

const { open, solved, closed, inAppeal, appealDecided, delayed, delayAsked } = issueStates

const hasStatus = (status: number) => (order: WorkOrder) => order.status === status
/**
 * Keyed by the filter's code as it comes in the request. The Record type makes the compiler ask
 * for a test when a filter is added.
 */
const filters: Record<api.OrderFilter, (order: WorkOrder) => boolean> = {
  [orderFilters.all]: () => true,
  [orderFilters.open]: hasStatus(open),
  [orderFilters.closed]: hasStatus(closed),
  [orderFilters.inAppeal]: hasStatus(inAppeal),
  [orderFilters.appealDecided]: hasStatus(appealDecided),
  [orderFilters.delayed]: hasStatus(delayed),
  [orderFilters.delayAsked]: hasStatus(delayAsked),
}

/**
 * Builds a list's handler from the test `belongs`. Both tests run before the paging, so pages are
 * cut from matching orders.
 */
const listHandler =
  (belongs: (order: Stored<WorkOrder>, memberId: number) => boolean) =>
  ({ status, ...page }: Parameters<typeof api.myOrderList>[0], { member }: Call) => {
    const found = workOrders.all(order => filters[status](order) && belongs(order, member.id))
    return pageOf(newestFirst(found), page, rowOf)
  }

serve(
  api.myOrderList,
  centreStaff,
  listHandler((order, me) => order.handlerId === me || isOfferedTo(order, me)),
)
// Someone who handles an order and also assists with it finds it in his own list, not here.
serve(
  api.assistList,
  centreStaff,
  listHandler((order, me) => order.handlerId !== me && assistantsOf(order).includes(me)),
)
// Goes by the creator, so an order stays in this list after it has passed to another handler.
serve(
  api.orderExclusiveList,
  centreStaff,
  listHandler((order, me) => order.terminalId === terminals.exclusive && order.creatorId === me),
)

serve(api.getIssueDetails, centreStaff, ({ id }, call) => recordOf(seenWorkOrders(call).need(id), call))
serve(api.getOrderAllPhone, centreStaff, ({ id }, call) => ({
  data: seenWorkOrders(call).need(id).customerPhone,
}))

serve(lookCustomerType, centreStaff, ({ phone }) => {
  const owner = ownerWithPhone(phone)
  refuseUnless(owner, '用户信息不存在')
  return { customerType: owner.customerType }
})

serve(queryUserTruckList, centreStaff, ({ phone }, call) => {
  // Called for its check alone: the caller must see some order with this phone before its trucks
  // are looked up.
  seenWorkOrders(call).need(order => order.customerPhone === phone)
  // An unknown phone gives an empty list here, whereas lookCustomerType refuses it.
  const vins = ownerWithPhone(phone)?.vins ?? []
  return {
    list: vins.map(vinCode => ({
      vinCode,
      plateNumber: truckWithVin(vinCode)?.plate,
      status: 'BINDED',
      userRole: 'OWNER',
    })),
  }
})

serve(api.toCallPhone, centreStaff, ({ id }, call) => {
  const order = ownOrder(id, call)
  // The first call fixes the time of response and later ones only join the list. Calls at 10:00
  // and 11:00 leave `responded` at 10:00.
  workOrders.update(id, {
    responded: order.responded ?? now(),
    calls: [...order.calls, { memberId: call.member.id, at: now() }],
  })
})

serve(api.postSolution, centreStaff, (message, call) => {
  const order = ownOrder(message.id, call)
  refuseUnless(message.content.trim(), '请输入描述内容')
  addReply(order, replyTypes.message, message, call)
})

const step = steps(workOrders, 'status', { close: [[open, solved, delayed], closed, '该工单当前不能关闭'] })

serve(api.applyClose, centreStaff, ({ id, unanimousStatus }, call) => {
  const order = orderInWork(id, call)
  // Tested before the delay is dropped, so an order that can't be closed from its present state
  // keeps its delay.
  if (step.close.isPossible(order)) dropDelay(order, call, '关闭工单')
  tellReporter(step.close(order, { unanimousStatus, closed: now() }))
})

const labelGroups = Object.entries({
  紧急程度: ['车辆停运', '影响安全', '一般问题'],
  客户情绪: ['要求加急', '有投诉倾向', '态度平和'],
  责任归属: ['产品质量', '服务站', '客户使用'],
}).map(([labelName, names], index) => {
  // The second group gets id 20 and its labels 21 to 23. Orders store these ids, so moving a name
  // in the lists changes what stored labels mean.
  const labelId = (index + 1) * 10
  return {
    labelId,
    labelName,
    childLabels: names.map((name, place) => ({ labelId: labelId + place + 1, labelName: name })),
  }
})
const labelWith = (id: number) =>
  labelGroups.flatMap(group => group.childLabels).find(one => one.labelId === id)

serve(api.getIssuelabelArr, centreStaff, () => labelGroups)
// The `!` relies on the ids having been checked against labelWith when they were stored, as
// getIssueAddDellabel does.
serve(api.getIssuelabel, centreStaff, ({ id }, call) =>
  seenWorkOrders(call)
    .need(id)
    .labelIds.map(one => labelWith(one)!),
)
serve(api.getIssueAddDellabel, centreStaff, ({ id, labels }, call) => {
  // ownOrder is called for its check, and only when the caller's department isn't asked about the
  // order.
  if (!asksDepartmentOf(seenWorkOrders(call).need(id), call)) ownOrder(id, call)
  // The list sent replaces the stored one, so an empty list removes the labels. A label sent twice
  // is kept once.
  const labelIds = [...new Set(labels.map(one => one.labelId))]
  refuseUnless(labelIds.every(labelWith), '标签已失效')
  workOrders.update(id, { labelIds })
})
