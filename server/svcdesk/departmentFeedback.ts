/*
 * Serves the pages on which a department that was asked about a work order lists, reads and
 * answers it. Every route fetches orders through askedOrders, so the same rule decides what a
 * caller can list, open or reply to.
 */
import * as api from '@/api/svcdesk/workOrders'
import { centreStaff, replyTypes } from '@/api/svcdesk/workOrders'
import { pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { newestFirst, recordOf, rowOf } from './views'
import type { Reply } from './kinds'
import { addReply, departmentAnswer, asksDepartmentOf, workOrders } from './workOrders'

const askedOrders = visible(workOrders, '工单', asksDepartmentOf)

// Status "1" lists the orders with an answer from the caller's department, any other value those
// without one.
serve(api.feedbackList, centreStaff, ({ feedbackStatus, ...page }, call) =>
  pageOf(
    newestFirst(
      askedOrders(call).all(order => Boolean(departmentAnswer(order, call)) === (feedbackStatus === '1')),
    ),
    page,
    rowOf,
  ),
)

serve(api.feedbackDetails, centreStaff, ({ id }, call) => recordOf(askedOrders(call).need(id), call))

/**
 * The three routes below differ only in the type of reply they add.
 */
const replyHandler =
  (replyType: Reply['replyType']) => (message: Parameters<typeof api.addAppealDetails>[0], call: Call) => {
    const order = askedOrders(call).need(message.issueId)
    // Pictures alone are enough, but text of nothing but spaces counts as empty.
    refuseUnless(message.content.trim() || message.attachments.imageUrlList.length, '请输入反馈内容')
    addReply(order, replyType, message, call, { isInternal: true })
  }
serve(api.submitDepart, centreStaff, replyHandler(replyTypes.department))
serve(api.modifyAppealDetails, centreStaff, replyHandler(replyTypes.message))
serve(api.addAppealDetails, centreStaff, replyHandler(replyTypes.message))
