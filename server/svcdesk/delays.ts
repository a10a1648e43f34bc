/*
 * Lets service centre staff ask to postpone the closing of a work order, and take that request
 * back. A request is checked, sent for approval and appended to the order's delays, while the
 * order's status is kept in statusBeforeDelay. The outcome handler later sets the order to delayed
 * or puts the kept status back.
 */
import * as api from '@/api/svcdesk/workOrders'
import { issueStates } from '@/api/svcdesk/workOrders'
import { pictureLimitText } from '@/api/uploads'
import { approvalKind, takeBack } from '@server/core/approvals'
import { now } from '@server/core/clock'
import { pushOutcome } from '@server/core/push'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { hideTodoLinkIf, refusalOf } from '@server/office/todos'
import { actingFor } from './authorizations'
import { delayKind, delayRequest, type WorkOrder } from './kinds'
import { imagesOf, maySeeOrder, orderInWork, pageFor, pendingDelay, workOrders } from './workOrders'

/**
 * The request carries only the order's code, so the order is looked up afresh when the outcome
 * arrives.
 */
const delayRequests = approvalKind<{ code: string }>(delayKind, (request, outcome) => {
  const { data, title, applicantId } = request
  const order = workOrders.only({ code: data.code })
  const isGranted = outcome === 'passed'
  workOrders.update(order.id, { status: isGranted ? issueStates.delayed : order.statusBeforeDelay })
  // A withdrawal has already put the status back above, but pushes no message about an outcome.
  if (outcome === 'withdrawn') return
  // The approval tells its applicant. The others who handle the order are told here.
  for (const id of actingFor(order.handlerId))
    if (id !== applicantId)
      pushOutcome(id, delayKind, title, isGranted, pageFor(id, order), refusalOf(request))
})
hideTodoLinkIf(
  ({ kind, data }, member) =>
    kind === delayKind && !maySeeOrder(workOrders.where('code', data.code)[0], { member }),
)

/** Takes a requested delay back. A colleague who has asked for it is told. */
export function dropDelay(order: WorkOrder, { member }: Call, what: string) {
  // Without a pending delay this does nothing. It doesn't write the order itself: the status is
  // put back where the outcome "withdrawn" is handled.
  const delay = pendingDelay(order)
  if (delay) takeBack(delay.approvalId, member, what)
}

serve(
  api.delayClose,
  api.centreStaff,
  ({ id, delayCloseTime: until, delayContent: reason, attachments }, call) => {
    const order = orderInWork(id, call)
    const tolerance = 3_600_000 // the form was opened earlier, by a phone whose clock may be fast
    // The tolerance widens both ends: at 10:00 a closing time of 09:00 still passes and 08:59 is
    // refused. All checks come before the approval is started, so a refused form leaves no
    // approval behind.
    refuseWrong([
      [order.status === issueStates.inAppeal, '该工单正在申诉中'],
      [pendingDelay(order), '已有延期申请在审批中'],
      ...api.delayChecks(reason),
      [
        until < now() - tolerance || until > now() + api.longestDelay + tolerance,
        `请选择${api.longestDelay / 86_400_000}天内的延迟关闭时间`,
      ],
      [attachments.imageUrlList.length > api.mostDelayPictures, pictureLimitText(api.mostDelayPictures)],
    ])
    // The approval starts first because the stored delay needs its id, by which dropDelay finds it
    // again.
    const delay = {
      until,
      reason,
      images: imagesOf(attachments),
      approvalId: delayRequests.start(delayRequest(order, call.member)).id,
    }
    workOrders.update(id, {
      delays: [...order.delays, delay],
      statusBeforeDelay: order.status,
      // The pages of the exclusive service don't have this state.
      status: order.terminalId === api.terminals.exclusive ? order.status : issueStates.delayAsked,
    })
  },
)

serve(api.applyWithdraw, api.centreStaff, ({ id }, call) => {
  const order = orderInWork(id, call)
  // dropDelay would silently do nothing here, so the caller is told instead.
  refuseUnless(pendingDelay(order), '没有可撤销的申请')
  dropDelay(order, call, '撤销申请')
})
