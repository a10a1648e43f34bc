/*
 * Handles the orders by which keepers pay for tools. An order starts in `askForCompensation`, is
 * approved by the factory and then confirmed by the keeper, and `step` holds it to that sequence.
 * These stages are also recorded on the tool through `changeTool`, but only the first and the last
 * change its status.
 */
import { factoryService } from '@/api/audience'
import * as api from '@/api/toolManagement/orders'
import { toolKeepers, toolUsers, type ListQuery } from '@/api/toolManagement/service'
import { isRetired } from '@/api/toolManagement/tools'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { nameOf } from '@server/core/people'
import { steps } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import type { Compensation, Line, Owned } from './kinds'
import { compensations, listed, changeTool, visibleRecords, stationOf, toolNamed, tools } from './records'
import { endScrap } from './scraps'

const seen = visibleRecords(compensations, '赔偿单')

/**
 * Each step names the statuses it may start from, the one it leads to, and the message for a
 * refusal.
 */
const step = steps(compensations, 'status', {
  approve: [['PENDING_APPROVAL'], 'PENDING_CONFIRM', '该赔偿单已审批或已终止'],
  confirm: [['PENDING_CONFIRM'], 'COMPLETED', '该赔偿单不是待确认状态'],
})

export const compensationFor = (toolId: number) => compensations.where('toolId', toolId).at(0)

/** Asks a keeper to pay for a tool, unless he was asked before or the tool is written off. */
export function askForCompensation(
  { keeperId, stationId }: Owned,
  { toolId, diffNo = '', abnormalDesc = '' }: Line,
) {
  // An order in any status counts, even a completed one, so a tool gets no second order here.
  if (compensationFor(toolId) || isRetired(tools.get(toolId)!)) return
  const orderNo = orderNumber('PC')
  compensations.insert({
    orderNo,
    keeperId,
    stationId,
    toolId,
    diffNo,
    abnormalDesc,
    createTime: nowText(),
    status: 'PENDING_APPROVAL',
  })
  changeTool(toolId, undefined, '发起赔偿', orderNo, { status: 'COMPENSATING' })
}

/**
 * The amount is the tool's present unit price, as the order itself stores none.
 */
function answerOf(order: Stored<Compensation>) {
  const { keeperId, toolId, ...fields } = order
  const { toolName, instanceNo, unitPrice } = toolNamed(toolId)
  return {
    ...fields,
    ...stationOf(order),
    toolName,
    instanceNo,
    triggerScene: '盘点差异',
    responsiblePerson: nameOf(keeperId),
    compensationAmount: unitPrice,
  }
}

const list = (query: ListQuery, call: Call) =>
  listed(seen(call).all(), query, answerOf, row => [row.orderNo, row.responsiblePerson, row.toolName])

serve(api.getCompensationOrdersMe, toolKeepers, list)
serve(api.getCompensationOrdersFactory, factoryService, list)

serve(api.approveCompensationOrder, factoryService, ({ id }, call) => {
  const { toolId, orderNo } = step.approve(seen(call).need(id), {
    approver: call.member.name,
    approveTime: nowText(),
  })
  // No status is passed, so the tool stays 'COMPENSATING' until the keeper confirms. A scrap of
  // the same tool is ended, since it is now being paid for.
  changeTool(toolId, call.member.id, '审批赔偿', orderNo)
  endScrap(toolId, `工具已由负责人赔偿（${orderNo}），报废终止`)
})

// The endpoint is open to more users than may confirm, hence the check for the keeper.
// `retireTime` is set with the status because the dashboard uses it to tell whether a retired tool
// still existed when the month began.
serve(api.confirmCompensationOrder, toolUsers, ({ id }, call) => {
  const order = seen(call).need(id)
  refuseUnless(order.keeperId === call.member.id, '该赔偿单待负责人确认')
  const { toolId, orderNo } = step.confirm(order, { confirmTime: nowText() })
  changeTool(toolId, call.member.id, '确认赔偿', orderNo, { status: 'COMPENSATED', retireTime: nowText() })
})
