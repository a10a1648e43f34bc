/*
 * Derives the to-dos of tool management from the records, so nothing has to be created or ticked
 * off: a to-do is gone once its record no longer matches. Counts go to their keeper, refused
 * hand-overs and scrap orders back to the one who filed them, and compensations first to the
 * reviewer and then to the keeper.
 */
import dayjs from 'dayjs'
import { isOpenForCounting } from '@/api/toolManagement/inventory'
import { approvals } from '@server/core/approvals'
import { refusalsIn, sentBackBy, todosAbout } from '@server/office/todos'
import { reviewerId } from '@server/stations/headquarters'
import { inAddress, pages, type Numbered } from './kinds'
import { compensations, handovers, mainTasks, scraps, subTasks, toolNamed, tools } from './records'

todosAbout(subTasks, (tasks, member) =>
  tasks
    .filter(one => isOpenForCounting(one) && one.keeperId === member.id)
    .map(({ id, orderNo, mainTaskId, createTime, approvalId }) => {
      const { creatorId, planEndDate } = mainTasks.get(mainTaskId)!
      return {
        creatorId,
        bizNo: orderNo,
        bizTypeDesc: '工具盘点',
        title: `请在 ${planEndDate} 前完成工具盘点`,
        appUrl: `${pages}/myTool/inventory/detail?data=${inAddress({ id })}`,
        submitted: createTime,
        due: dayjs(planEndDate).endOf('day'),
        sentBack: sentBackBy(approvals.get(approvalId)),
      }
    }),
)

/**
 * Gives the id of the refused request, or a falsy value if there is nothing to correct.
 */
const refusedRequestOf = ({ status, approvalId }: Numbered & { status: string }) =>
  status === 'REJECTED' && approvalId
/** Whether the keeper still has some of the tools. Otherwise a refused request needn't be sent again. */
const keepsSome = ({ keeperId }: Numbered, toolIds: number[]) =>
  toolIds.some(id => tools.get(id)!.keeperId === keeperId)
// One tool still kept is enough for a hand-over of several. The ownership test stands first
// because the result of the whole expression must be the id.
refusalsIn(handovers, one => keepsSome(one, one.toolIds) && refusedRequestOf(one))
refusalsIn(
  scraps,
  one => keepsSome(one, [one.toolId]) && refusedRequestOf(one),
  ({ orderNo }) => `${pages}/common/scrap/detail?type=me&data=${inAddress({ orderNo })}`,
)

// The status decides whose turn it is. The fields turn on approveTime instead: before it is set
// the keeper counts as creator and the order's own time applies, afterwards the reviewer and the
// time of approval.
todosAbout(compensations, (some, { id: memberId }) =>
  some
    .filter(({ status, keeperId }) =>
      status === 'PENDING_APPROVAL'
        ? memberId === reviewerId()
        : status === 'PENDING_CONFIRM' && memberId === keeperId,
    )
    .map(({ orderNo, toolId, keeperId, createTime, approveTime }) => ({
      creatorId: approveTime ? reviewerId() : keeperId,
      ownerId: keeperId,
      bizNo: orderNo,
      bizTypeDesc: '工具赔偿',
      title: `${toolNamed(toolId).toolName}的赔偿单待${approveTime ? '确认' : '审批'}`,
      appUrl: `${pages}/common/compensation/detail?no=${orderNo}`,
      submitted: approveTime ?? createTime,
    })),
)
