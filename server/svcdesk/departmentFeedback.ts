import * as api from '@/api/svcdesk/workOrders'
import { centreStaff, replyTypes } from '@/api/svcdesk/workOrders'
import { pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { newestFirst, recordOf, rowOf } from './views'
import { addReply, departmentAnswer, asksDepartmentOf, workOrders } from './workOrders'

const asked = visible(workOrders, '工单', asksDepartmentOf)

serve(api.feedbackList, centreStaff, ({ feedbackStatus, ...page }, call) =>
  pageOf(
    newestFirst(
      asked(call).all(order => Boolean(departmentAnswer(order, call)) === (feedbackStatus === '1')),
    ),
    page,
    rowOf,
  ),
)

serve(api.feedbackDetails, centreStaff, ({ id }, call) => recordOf(asked(call).need(id), call))

const writes = (replyType: number) => (message: Parameters<typeof api.addAppealDetails>[0], call: Call) => {
  const order = asked(call).need(message.issueId)
  refuseUnless(message.content.trim() || message.attachments.imageUrlList.length, '请输入反馈内容')
  addReply(order, replyType, message, call, { isInternal: true })
}
serve(api.submitDepart, centreStaff, writes(replyTypes.department))
serve(api.modifyAppealDetails, centreStaff, writes(replyTypes.message))
serve(api.addAppealDetails, centreStaff, writes(replyTypes.message))
