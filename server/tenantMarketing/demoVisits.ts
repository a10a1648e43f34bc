import { demoVisitIds } from '@/api/tenantMarketing/crm'
import { visitStatuses } from '@/api/visits'
import { demoEarlierVisits } from '@server/marketing/demoEarlierVisits'
import type { Visit, VisitTodo } from '@server/marketing/visits/visits'
import { demoVisit, timeOf, type Plan } from '@server/marketing/demoVisits'
import { tenantCast } from './cast'
import { tenantMarket } from './customers'
import { demoDemand } from './demoCustomers'

const { memberId } = tenantCast.officer

/** The demo's own come first, whoever has added others since. */
const customerAt = (position = -1) => tenantMarket.customers.all()[position]

const goals: Record<number, string[]> = {
  1: ['了解选址需求', '推介园区项目'],
  2: [],
  3: ['合同签订'],
  4: ['内部会议'],
  5: ['初次建立联系'],
}

/** By the position of the customer. */
const plans: [position: number | undefined, ...Plan][] = [
  [15, 1, 0],
  [14, 1, 0, 2],
  [5, 2, 0],
  [1, 3, -2],
  [undefined, 4, -1],
  [undefined, 5, -1],
  [0, 1, 3, 3],
  [1, 1, 5, 3],
  [3, 2, 6, 3],
  [6, 3, 9, 3],
  [4, 1, 35, 3],
  [4, 1, 1, 2],
  [3, 3, 2, 2],
  [1, 1, 2, 2],
  [7, 1, 4],
  [6, 1, 7, 4],
]

const currentVisits = () =>
  plans.map(([position, ...plan]): Visit => {
    const visit = demoVisit(memberId, customerAt(position), plan)
    const isDone = visit.status === 3
    return {
      ...visit,
      planResult: visit.planResult && '了解客户的选址进展',
      goalList: goals[visit.visitType].map(goal => ({ goal, flag: isDone ? 1 : undefined })),
      ...(isDone && {
        visitContent: '',
        visitedRemark: '客户现有厂房明年到期，对层高、用电量和免租期比较关心。',
        nextStepsContent: '发送房源资料和报价，邀约到园看房',
        customerDemandZsyDTO: demoDemand(position ?? 0),
      }),
    }
  })

/** The one that has started has a tile. */
const earlierVisits = (id: number, version?: number) =>
  demoEarlierVisits(memberId, [1, 0, 2].map(customerAt), version).map(visit =>
    visit.status === visitStatuses.started ? { ...visit, id } : visit,
  )

export const demoVisits = () => [
  ...currentVisits(),
  ...earlierVisits(demoVisitIds.versionOne, 1),
  ...earlierVisits(demoVisitIds.flat),
]

const todos: [
  position: number,
  subType: number,
  daysLeft: number,
  content: string,
  more?: () => Partial<VisitTodo>,
][] = [
  [7, 102, 3, '新建档客户尚未完成首次拜访'],
  [1, 201, 6, '客户对园区停车位不足有意见'],
  [4, 301, -2, '客户近期在其他园区看房'],
  [3, 202, -6, '客户投诉看房时无人接待', () => ({ formerMemberId: tenantCast.colleague.memberId })],
  [6, 101, -5, '客户已超过60天未拜访', () => ({ state: 'done', finishTime: timeOf(9, 85) })],
]

export const demoTodos = () =>
  todos.map(([position, subType, daysLeft, content, more]): VisitTodo => ({
    memberId,
    customerId: customerAt(position).id,
    subType,
    content,
    state: 'open',
    createTime: timeOf(10 - daysLeft),
    overdueTime: timeOf(-daysLeft),
    ...more?.(),
  }))
