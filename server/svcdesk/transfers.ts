import * as api from '@/api/svcdesk/workOrders'
import { centreStaff, limits, replyTypes } from '@/api/svcdesk/workOrders'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { members } from '@server/core/people'
import { push, pushOutcome } from '@server/core/push'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { slowWork } from '@server/core/slowWork'
import { actingFor, colleagueWith } from './authorizations'
import { titleOf, type WorkOrder } from './kinds'
import { addReply, orderInWork, pageFor, pendingTransfer, workOrders } from './workOrders'

serve(api.turnToEmployee, centreStaff, ({ id, receiverId, remark }, call) => {
  const order = orderInWork(id, call)
  refuseWrong([
    ...api.transferChecks(receiverId, remark),
    [receiverId === order.handlerId, '该人员已是当前负责人'],
  ])
  const { name } = colleagueWith(receiverId, call)
  addReply(order, replyTypes.message, { content: `转办给${name}：${remark}` }, call, { isInternal: true })
  if (order.terminalId !== api.terminals.hotline) {
    workOrders.update(id, { handlerId: receiverId, handedOn: now() })
    return tellOutcome(order.handlerId, order, true)
  }
  // One value goes into both the offer and the delayed job, which compares the two later.
  const at = now()
  const transfer = { receiverId, senderId: call.member.id, remark, at }
  // Clearing the earlier refusal keeps it from showing as the reason why the order was sent back.
  workOrders.update(id, { transfer, refusedTransfer: undefined })
  lapseLater({ id, at })
})

/** An order that a colleague wants to hand to the caller. */
function offeredOrder(id: number, { member }: Call) {
  const order = workOrders.get(id)
  const isReceiver = order?.transfer && actingFor(order.transfer.receiverId).includes(member.id)
  refuseUnless(isReceiver, '没有待您接收的转办')
  refuseUnless(pendingTransfer(order), '转办已超时，工单已退回')
  return order
}

const kind = '工单转办'
function tellOutcome(memberId: number, { id }: Stored<WorkOrder>, isAccepted: boolean, reason?: string) {
  const order = workOrders.get(id)! // read without rights, since the order may no longer be the sender's
  pushOutcome(memberId, kind, titleOf(order), isAccepted, pageFor(memberId, order), reason)
}
const senderOf = ({ transfer, handlerId }: WorkOrder) => transfer?.senderId ?? handlerId

const lapseLater = slowWork<{ id: number; at: number }>(
  'orderTransfer',
  limits.transfer / 1000,
  ({ id, at }) => {
    const order = workOrders.get(id)!
    // An answered offer has no `transfer` left and a newer one has another `at`, so a job that has
    // been overtaken does nothing.
    if (order.transfer?.at !== at) return
    const member = members.get(order.transfer.receiverId)!
    addReply(
      order,
      replyTypes.message,
      { content: '超时未接收转办，已退回' },
      { member },
      { isInternal: true },
    )
    const senderId = senderOf(order)
    push(senderId, kind, `${titleOf(order)} 无人接收，已退回`, pageFor(senderId, order))
  },
)

for (const operation of [api.acceptTransmit, api.acceptTransmitService])
  serve(operation, centreStaff, ({ id }, call) => {
    const order = offeredOrder(id, call)
    workOrders.update(id, {
      handlerId: order.transfer!.receiverId,
      handedOn: now(),
      transfer: undefined,
    })
    // The sender may have been a stand-in of the handler, so both are told.
    for (const one of new Set([senderOf(order), order.handlerId])) tellOutcome(one, order, true)
  })

serve(api.rejectTransmit, centreStaff, ({ id, reason }, call) => {
  const order = offeredOrder(id, call)
  refuseUnless(reason.trim(), '请输入驳回原因')
  addReply(order, replyTypes.message, { content: `驳回转办：${reason}` }, call, { isInternal: true })
  // The reason is kept on the order because the handler's to-do shows it.
  workOrders.update(id, { transfer: undefined, refusedTransfer: { at: now(), reason } })
  tellOutcome(senderOf(order), order, false, reason)
})
