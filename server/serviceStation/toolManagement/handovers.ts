/*
 * Takes an order that hands tools from one keeper to another from draft to completion. A draft may
 * be incomplete; submitting it runs the full checks, marks its tools PENDING_HANDOVER and starts
 * an approval. The outcome comes back through the review handlers: passing moves the tools to the
 * receiver, while rejection or withdrawal puts them back in use and lets the order be submitted
 * again. A count can change a tool during the review, so the handlers look at its status before
 * they change it.
 */
import { uniq } from 'es-toolkit'
import { factoryService, serviceReaders } from '@/api/audience'
import * as api from '@/api/toolManagement/orders'
import { toolKeepers, toolUsers, type ListQuery } from '@/api/toolManagement/service'
import { sumOf } from '@/utils/money'
import { approvalKind } from '@server/core/approvals'
import { isDay, nowText, today } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { members, nameOf, users } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { requestFor, reviews, type Handover } from './kinds'
import {
  freeTool,
  handovers,
  keeperWith,
  listed,
  changeTool,
  visibleRecords,
  stationOf,
  toolNamed,
  tools,
} from './records'

/** The orders that the caller may submit or abandon: a keeper his own, headquarters all. */
const ours = visibleRecords(handovers, '交接单')
/** Hand-over orders as the caller may see them. The receiver sees an order once it is submitted. */
const seen = visible(
  handovers,
  '交接单',
  ({ keeperId, receiverId, approvalId, status }, call) => {
    // COMPLETED counts by itself because a finished order may have no approval: the demo data
    // keeps none for orders older than a year.
    const isToCaller = receiverId === call.member.id && (Boolean(approvalId) || status === 'COMPLETED')
    return isIn(factoryService, call) || keeperId === call.member.id || isToCaller
  },
  order => order.approvalId,
)

const step = steps(handovers, 'status', {
  submit: [['CREATED', 'REJECTED'], 'IN_REVIEW', '当前状态的交接单不能提交'],
  // An abandoned order can be abandoned again, as by a form that has got no answer and is sent once more.
  abandon: [['CREATED', 'REJECTED', 'ABANDONED'], 'ABANDONED', '当前状态的交接单不能废弃'],
})

function answerOf(order: Stored<Handover>): api.HandoverOrder {
  const { keeperId, receiverId, toolIds, approvalId, ...fields } = order
  const giver = members.get(keeperId)!
  // A draft may have no receiver yet, so the receiver's fields below fall back to empty text.
  const receiver = members.get(receiverId)
  const result = order.status === 'COMPLETED' && { checkStatus: '已核对', lineResult: '已接收' }
  const items = toolIds.map(id => ({ id, ...toolNamed(id), ...result }))
  return {
    ...fields,
    ...stationOf(order),
    fromKeeper: giver.name,
    fromEmployeeNo: giver.workNo,
    toKeeper: receiver?.name ?? '',
    toEmployeeNo: receiver?.workNo ?? '',
    toPhone: users.get(receiver?.userId)?.phone ?? '',
    totalAmount: sumOf(items, item => item.unitPrice),
    wfxOrderNo: approvalId ? String(approvalId) : undefined,
    items,
  }
}

/** Whether a tool still waits to be handed over. A count may have found it lost. */
const isWaiting = (toolId: number) => tools.get(toolId)!.status === 'PENDING_HANDOVER'

/** Ends the review of an order. Its tools stay with their keeper. */
function keepTools(id: number, status: Handover['status'], action: string) {
  // Tools that no longer wait are passed over, so that one found lost in the meantime keeps its
  // new status.
  const { toolIds, orderNo } = handovers.update(id, { status })
  for (const toolId of toolIds.filter(isWaiting))
    changeTool(toolId, undefined, action, orderNo, { status: 'IN_USE' })
}

const review = approvalKind<{ id: number }>(reviews.handover, {
  passed({ data }) {
    const { toolIds, keeperId, receiverId, orderNo } = handovers.update(data.id, {
      status: 'COMPLETED',
      actualCompleteDate: today(),
    })
    // A single tool that no longer waits blocks the whole order, since a hand-over moves all of
    // its tools or none.
    refuseUnless(toolIds.every(isWaiting), '交接单中有工具已进入赔偿流程，请驳回该交接单')
    // The receiver's station is read when the order passes, not when it was submitted. Keeper and
    // station change together, so the tool belongs to the station of its new keeper.
    const receiver = members.get(receiverId)!
    const changes = { status: 'IN_USE', keeperId: receiver.id, stationId: receiver.orgId } as const
    for (const toolId of toolIds) changeTool(toolId, keeperId, `完成交接给${receiver.name}`, orderNo, changes)
  },
  rejected: ({ data }) => keepTools(data.id, 'REJECTED', '交接被驳回'),
  withdrawn: ({ data }) => keepTools(data.id, 'CREATED', '交接已撤回'),
})

function create(
  { toEmployeeNo, handoverType, planHandoverDate, reason, remark, items }: api.HandoverForm,
  call: Call,
) {
  const receiver = keeperWith(toEmployeeNo)
  // A draft may leave the receiver empty, but a number that is given must belong to a keeper other
  // than the caller.
  refuseUnless(!toEmployeeNo || (receiver && receiver.id !== call.member.id), '请选择被交接人')
  refuseUnless(!handoverType || api.handoverTypes.includes(handoverType), '请选择交接类型')
  refuseUnless(isDay(planHandoverDate), '请选择交接日期')
  // Each instance number is looked up with freeTool for the caller, and uniq keeps a tool that was
  // named twice only once.
  return handovers.insert({
    orderNo: orderNumber('JJ'),
    keeperId: call.member.id,
    stationId: call.org.id,
    createTime: nowText(),
    status: 'CREATED',
    receiverId: receiver?.id,
    toolIds: uniq(items.map(({ instanceNo }) => freeTool(instanceNo, call).id)),
    handoverType,
    planHandoverDate,
    reason,
    remark,
  })
}

function submit(order: Stored<Handover>, call: Call) {
  // Comes first, so that an order already in review or finished is refused before its tools are
  // changed.
  step.submit(order)
  const form = answerOf(order)
  refuseWrong(api.handoverChecks(form))
  // The tools go through freeTool again, because their state may have changed since the draft was
  // saved.
  for (const { instanceNo } of form.items)
    changeTool(
      freeTool(instanceNo, call).id,
      order.keeperId,
      `申请交接给${nameOf(order.receiverId)}`,
      order.orderNo,
      { status: 'PENDING_HANDOVER' },
    )
  // The approval starts after the checks and tool changes have gone through. Storing its id also
  // makes the order visible to the receiver.
  return handovers.update(order.id, { approvalId: review.start(requestFor(reviews.handover, order)).id })
}

const list = (query: ListQuery, call: Call) =>
  listed(seen(call).all(), query, answerOf, row => [row.orderNo, ...row.items.map(item => item.toolName)])

serve(api.getHandoverOrdersMe, toolKeepers, list)
serve(api.getHandoverOrdersFactory, factoryService, list)
serve(api.getHandoverOrderDetail, serviceReaders, ({ id }, call) => answerOf(seen.readableBy(call).need(id)))
serve(api.saveHandoverOrderDraft, toolKeepers, (form, call) => create(form, call).id)
serve(api.createAndSubmitHandoverOrder, toolKeepers, (form, call) => submit(create(form, call), call).id)
// Looks the order up in ours and not in seen, because a receiver may read an order but not submit
// it.
serve(api.submitHandoverOrder, toolKeepers, ({ id }, call) => void submit(ours(call).need(id), call))
serve(api.abandonHandoverOrder, toolUsers, ({ id }, call) => void step.abandon(ours(call).need(id)))
