/*
 * Builds the demo visits and to-dos of the leasing officer. Short plans name a customer by
 * position and are expanded by the shared demoVisit, and then the leasing goals and, for completed
 * visits, a report and a demand are laid over the result. Visits of two earlier versions are
 * appended from their own generator. Customers are looked up only when the exported functions run,
 * so the customer book must be able to answer by then.
 */
import { demoVisitIds } from '@/api/tenantMarketing/crm'
import { visitStatuses, visitTypes } from '@/api/visits'
import { demoEarlierVisits } from '@server/marketing/demoEarlierVisits'
import type { Visit, VisitTodo } from '@server/marketing/visits/visits'
import { demoVisit, timeOf, type Plan } from '@server/marketing/demoVisits'
import { tenantCast } from './cast'
import { tenantMarket } from './customers'
import { demoDemand } from './demoCustomers'

const { memberId } = tenantCast.officer

/** The demo customer at a position in the book. Customers added later stand behind. */
const customerAt = (position: number) => tenantMarket.customers.all()[position]

const { offline, phone, customerWork, innerWork, cold } = visitTypes
const { started, completed, cancelled } = visitStatuses

/**
 * Each visit type that a plan uses needs an entry, even an empty one as for phone, because
 * currentVisits maps over the list it finds here.
 */
const goals: Record<number, string[]> = {
  [offline]: ['了解选址需求', '推介园区项目'],
  [phone]: [],
  [customerWork]: ['合同签订'],
  [innerWork]: ['内部会议'],
  [cold]: ['初次建立联系'],
}

/** The visits, each with its customer's position. */
const plans: [position: number | undefined, ...Plan][] = [
  [15, offline, 0],
  [14, offline, 0, started],
  [5, phone, 0],
  [1, customerWork, -2],
  [undefined, innerWork, -1],
  [undefined, cold, -1],
  [0, offline, 3, completed],
  [1, offline, 5, completed],
  [3, phone, 6, completed],
  [6, customerWork, 9, completed],
  [4, offline, 30, completed],
  [1, offline, 2, started],
  [3, customerWork, 2, started],
  [4, offline, 1, started],
  [7, offline, 4],
  [6, offline, 7, cancelled],
]

const currentVisits = () =>
  plans.map(([position, ...plan]): Visit => {
    // The position is compared with undefined and not tested for truth, since 0 is the first
    // customer.
    const visit = demoVisit(memberId, position === undefined ? undefined : customerAt(position), plan)
    const isDone = visit.status === completed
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

/** Visits of an earlier version. The one under way gets the id to which a tile leads. */
const earlierVisits = (id: number, positions: number[], version?: number) =>
  demoEarlierVisits(memberId, positions.map(customerAt), version).map(visit =>
    visit.status === visitStatuses.started ? { ...visit, id } : visit,
  )

export const demoVisits = () => [
  ...currentVisits(),
  ...earlierVisits(demoVisitIds.versionOne, [1, 0, 2], 1),
  ...earlierVisits(demoVisitIds.flat, [6, 8, 4]),
]

/**
 * The optional last part is a function, so that its times are worked out when demoTodos runs and
 * not once at loading.
 */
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

/**
 * A to-do spans ten days: with 3 days left it was created 7 days ago, and with -5 it was created
 * 15 days ago and fell due 5 days ago. The row's own part is spread last, so that 'done' can
 * replace 'open'.
 */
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
