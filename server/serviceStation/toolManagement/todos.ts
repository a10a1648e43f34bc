import dayjs from 'dayjs'
import { isOpenForCounting } from '@/api/toolManagement/inventory'
import { toolKeepers } from '@/api/toolManagement/service'
import { approvals } from '@server/core/approvals'
import { members } from '@server/core/people'
import { himself, refusalsIn, sentBackBy, todosAbout } from '@server/office/todos'
import { reviewer } from '@server/stations/headquarters'
import { inAddress, pages, type Numbered } from './kinds'
import {
  answersFor,
  compensations,
  handovers,
  isFormerKeeper,
  isKeptBy,
  mainTasks,
  scraps,
  subTasks,
  toolNamed,
  tools,
} from './records'

todosAbout(subTasks, (tasks, member) =>
  tasks
    .filter(one => isOpenForCounting(one) && answersFor(one.keeperId, member))
    .map(({ id, keeperId, orderNo, mainTaskId, createTime, approvalId }) => {
      const { creatorId, planEndDate } = mainTasks.get(mainTaskId)!
      return {
        creatorId,
        ownerId: keeperId,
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

const requestOf = ({ status, approvalId }: Numbered & { status: string }) =>
  status === 'REJECTED' && approvalId
/** Once somebody else has them, there is nothing left to ask for. */
const keepsSome = ({ keeperId }: Numbered, toolIds: number[]) =>
  toolIds.some(id => isKeptBy(members.get(keeperId)!, tools.get(id)!))
// The tools of a former keeper are his colleagues' already.
refusalsIn(handovers, one => keepsSome(one, one.toolIds) && requestOf(one), himself(toolKeepers))
refusalsIn(
  scraps,
  one => keepsSome(one, [one.toolId]) && requestOf(one),
  answersFor,
  ({ orderNo }) => `${pages}/common/scrap/detail?type=me&data=${inAddress({ orderNo })}`,
)

todosAbout(compensations, (some, { id: memberId }) => {
  const reviewerId = reviewer()?.id
  return some
    .filter(({ status, keeperId }) =>
      status === 'PENDING_APPROVAL'
        ? memberId === reviewerId
        : status === 'PENDING_CONFIRM' && memberId === (isFormerKeeper(keeperId) ? reviewerId : keeperId),
    )
    .map(({ orderNo, toolId, keeperId, createTime, approveTime }) => ({
      creatorId: approveTime ? reviewerId : keeperId,
      ownerId: keeperId,
      bizNo: orderNo,
      bizTypeDesc: '工具赔偿',
      title: `${toolNamed(toolId).toolName}的赔偿单待${approveTime ? '确认' : '审批'}`,
      appUrl: `${pages}/common/compensation/detail?no=${orderNo}`,
      submitted: approveTime ?? createTime,
    }))
})
