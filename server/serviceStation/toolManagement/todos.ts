import dayjs from 'dayjs'
import { isOpenForCounting } from '@/api/toolManagement/inventory'
import { openTasks } from '@server/core/approvalFlow'
import { waitingApprovals } from '@server/core/approvals'
import { members } from '@server/core/people'
import { todoSources } from '@server/office/todos'
import { reviewerId, reviews } from './kinds'
import { compensations, mainTasks, subTasks, toolNamed } from './records'

const pages = '/serviceStation/toolManagement'

const since = (time: string, due = dayjs(time).add(3, 'day')) => ({
  isRead: true,
  submitted: +dayjs(time),
  due: +due,
})

const countsOf = (memberId: number) =>
  subTasks
    .all(one => one.keeperId === memberId && isOpenForCounting(one))
    .map(({ id, orderNo, mainTaskId, status, createTime }) => {
      const { creatorId, planEndDate } = mainTasks.get(mainTaskId)!
      return {
        id,
        memberId,
        creatorId,
        bizNo: orderNo,
        bizTypeDesc: '工具盘点',
        title:
          status === 'REJECTED'
            ? `盘点表 ${orderNo} 被驳回，请重新盘点`
            : `请在 ${planEndDate} 前完成工具盘点`,
        appUrl: `${pages}/myTool/inventory/detail?data=${encodeURIComponent(JSON.stringify({ id }))}`,
        ...since(createTime, dayjs(planEndDate).endOf('day')),
      }
    })

function compensationsOf(memberId: number) {
  const reviewer = reviewerId()
  return compensations
    .all(({ status, keeperId }) =>
      status === 'PENDING_APPROVAL'
        ? memberId === reviewer
        : status === 'PENDING_CONFIRM' && memberId === keeperId,
    )
    .map(({ id, orderNo, toolId, keeperId, createTime, approveTime }) => ({
      id,
      memberId,
      creatorId: approveTime ? reviewer : keeperId,
      bizNo: orderNo,
      bizTypeDesc: '工具赔偿',
      title: `${toolNamed(toolId).toolName}的赔偿单待${approveTime ? '确认' : '审批'}`,
      appUrl: `${pages}/common/compensation/detail?no=${orderNo}`,
      ...since(approveTime ?? createTime),
    }))
}

/** They are decided in the approval system, so they have no link. */
function approvalsOf(memberId: number) {
  const { domainAccount } = members.get(memberId)!
  return waitingApprovals()
    .filter(
      one =>
        Object.values(reviews).includes(one.kind) &&
        openTasks(one).some(task => task.account === domainAccount),
    )
    .map(({ id, kind, title, applicantId, createTime }) => ({
      id,
      memberId,
      creatorId: applicantId,
      bizNo: `SP${id}`,
      bizTypeDesc: kind,
      title: `${title} 待审批`,
      ...since(createTime),
    }))
}

todoSources.push(countsOf, compensationsOf, approvalsOf)
