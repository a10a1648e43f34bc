/*
 * Builds the example work orders, app feedback and appeals. Times are counted from the moment of
 * building, so the examples stay recent. Each order gets its id before it is stored, because a
 * delay approval has to refer to it. The appeals are derived from the replies of finished orders,
 * so the orders have to be built first.
 */
import { appealStates, issueStates, replyTypes, terminals } from '@/api/svcdesk/workOrders'
import { approvals } from '@server/core/approvals'
import { cast, listedActors } from '@server/core/cast'
import { now, timeText } from '@server/core/clock'
import { newId, type Stored } from '@server/core/database'
import { pastRequest } from '@server/core/demoApprovals'
import { departmentOf } from '@server/core/departments'
import { demoPhoto } from '@server/core/files'
import { isWorking, members, users } from '@server/core/people'
import { demoOwner } from './customers'
import {
  delayKind,
  delayRequest,
  minute,
  newWorkOrder,
  type Appeal,
  type Reply,
  type WorkOrder,
} from './kinds'

/**
 * The names are paired with the roles by position, so both lists have to change together.
 */
const [lin, wu, zhao, han, cao, liu] = [
  cast.serviceAdvisor,
  cast.stationManager,
  cast.supervisor,
  cast.stationClerk,
  cast.feedbackClerk,
  cast.headquarters,
].map(one => one.memberId)
const { solved, closed, inAppeal, appealDecided, delayAsked } = issueStates

/** An example of a work order. `age` is in minutes before now, and its other times in minutes after its beginning. */
interface Example extends Partial<WorkOrder> {
  content: string
  issueTypeId: number
  /**
   * It has to exceed the example's other offsets, or those times would lie in the future. With
   * replies that means more than 45 minutes, plus 10 for each reply after the first.
   */
  age: number
  /**
   * Left out, the order has no response time. With 0 it counts as answered at its beginning, but
   * no call is recorded.
   */
  answeredAfter?: number
  closedAfter?: number
  /**
   * Each entry becomes a reply, in this order. An "appeal" entry also makes demoAppeals create an
   * appeal.
   */
  says?: [replyType: keyof typeof replyTypes, memberId: number, content: string][]
}

/**
 * Gives the same mark in all three respects and no text. The feedback examples put their own text
 * over the empty one.
 */
const stars = (count: number) => ({
  content: '',
  attachment: { imageUrlList: [], videoUrlList: [] },
  value: { attitude: count, technique: count, timeliness: count },
})
/**
 * The member has to exist, as nothing here handles a missing one.
 */
const deptOf = (memberId: number) => departmentOf(members.get(memberId)!).id
/** What an order has that a member of the exclusive service has made from a talk with his customer. */
const fromExclusiveService = (creatorId: number) => ({
  terminalId: terminals.exclusive,
  creatorId,
  handlerId: creatorId,
  answeredAfter: 0,
})

// prettier-ignore
const examples = (): Example[] => [
  { content: '车辆无法上高压，仪表提示绝缘故障', issueTypeId: 111, age: 25, images: [demoPhoto('仪表报警')], labelIds: [11] },
  { content: '咨询首保里程和费用', issueTypeId: 131, age: 4 },
  { content: '制动时方向跑偏，要求尽快安排检修', issueTypeId: 112, age: 95, answeredAfter: 6, assistantId: han, labelIds: [12, 21],
    says: [['message', lin, '已联系客户，车辆明早回场'], ['message', han, '工位已预留，制动片有库存']] },
  { content: '驾驶室空调不制热', issueTypeId: 113, age: 200, answeredAfter: 32, status: solved,
    says: [['solution', lin, '远程指导客户复位加热器，已恢复制热']] },
  { content: '转向助力泵缺货，车辆已停运两天', issueTypeId: 122, age: 230, answeredAfter: 9, status: delayAsked, deptIds: [deptOf(zhao), deptOf(liu)] },
  { content: '对救援收费有异议', issueTypeId: 123, age: 1500, answeredAfter: 12, status: inAppeal,
    says: [['appeal', lin, '救援里程和收费均符合标准，客户已签字确认，申请免责']] },
  { content: '换电站排队时间过长', issueTypeId: 132, age: 3100, answeredAfter: 5, closedAfter: 150, status: appealDecided,
    says: [['appeal', lin, '换电站由第三方运营，已转达运营方']] },
  { content: '维修后异响仍未消除', issueTypeId: 121, age: 420, answeredAfter: 40, closedAfter: 330, status: closed, unanimousStatus: 1, evaluation: stars(2),
    says: [['solution', lin, '返修更换传动轴吊架，客户试车确认']] },
  { content: '充电枪无法拔出', issueTypeId: 111, age: 50, handlerId: wu, assistantId: lin, deptIds: [deptOf(lin)] },
  { content: '保养后机油标签未更新', issueTypeId: 123, age: 310, answeredAfter: 28, handlerId: zhao, assistantId: lin, deptIds: [deptOf(lin)],
    says: [['message', zhao, '请服务部核实当天的保养记录'], ['department', wu, '已核实，为技师漏贴，已安排上门补贴']] },
  { content: '续航里程明显下降，要求检测电池', issueTypeId: 111, age: 12, handlerId: wu,
    transfer: { receiverId: lin, remark: '客户车辆在贵站保养，由服务系统转入', at: now(), byServiceSystem: true } },
  { content: '大客户车队要求驻场服务', issueTypeId: 121, age: 70, handlerId: liu },
  { content: '【客户问题】: 车门密封条脱落，雨天渗水', issueTypeId: 113, age: 130, ...fromExclusiveService(lin),
    says: [['message', lin, '密封条已下单，到货后上门更换']] },
  { content: '【客户问题】: 希望了解延保政策', issueTypeId: 131, age: 2900, closedAfter: 60, status: closed, ...fromExclusiveService(lin),
    says: [['solution', lin, '已向客户发送延保方案']] },
  { content: '【客户问题】: 车队充电桩功率不足', issueTypeId: 132, age: 160, ...fromExclusiveService(liu) },
]

/** An order with its id, which its approval needs. */
const withId = (fields: Parameters<typeof newWorkOrder>[0]) => ({ ...newWorkOrder(fields), id: newId() })

/** A delay that was asked for when the customer was first called. */
function delayApproval(order: Stored<WorkOrder>, outcome?: 'passed') {
  // The request is made in the name of the order's handler and dated by its first response, so an
  // order without `responded` can't be passed in. Without an outcome it belongs to an order that
  // still waits in delayAsked.
  const asked = delayRequest(order, members.get(order.handlerId)!)
  return approvals.insert(pastRequest(delayKind, timeText(order.responded!), asked, outcome)).id
}

/**
 * The customer follows from the example's position. There are six demo owners, so the seventh
 * example has the same customer as the first, and inserting an example shifts the customers of
 * those after it.
 */
export const demoWorkOrders = () =>
  examples().map(({ age, answeredAfter, closedAfter, says = [], ...fields }, index) => {
    const committed = now() - age * minute
    // With an age of 95 and answeredAfter 6, the order began 95 minutes ago and was answered 89
    // minutes ago. The test is for undefined, not for falsy values, so 0 gives the beginning
    // itself.
    const after = (minutes?: number) => (minutes === undefined ? undefined : committed + minutes * minute)
    const { name: customerName, phone: customerPhone } = demoOwner(index)
    // The example's own fields are spread last, so they win over the hotline and the default
    // handler. Replies come 45, 55, 65 minutes after the beginning and so on.
    const order = withId({
      terminalId: terminals.hotline,
      handlerId: lin,
      customerName,
      customerPhone,
      committed,
      responded: after(answeredAfter),
      closed: after(closedAfter),
      replies: says.map(([type, memberId, content], place): Reply => ({
        replyType: replyTypes[type],
        memberId,
        content,
        at: after(45 + place * 10)!,
        images: [],
      })),
      ...fields,
    })
    // An answeredAfter of 0, as orders from the exclusive service have, is falsy and adds no call.
    if (answeredAfter) order.calls = [{ memberId: order.handlerId, at: order.responded! }]
    // This has to wait until the order is built, since the approval needs its id and response
    // time.
    if (order.status === delayAsked) {
      const approvalId = delayApproval(order)
      order.delays = [
        { until: now() + 2880 * minute, reason: '配件从中心库调拨，预计后天到站', images: [], approvalId },
      ]
      // If the delay is refused or withdrawn, the order goes back to this status, so it must be
      // set along with the delay.
      order.statusBeforeDelay = issueStates.open
    }
    return order
  })

/**
 * An entry without a solution gets no replies.
 */
const feedback: [content: string, issueTypeId: number, status: WorkOrder['status'], solution?: string][] = [
  ['工作台的待办数量和列表对不上', 12, issueStates.open],
  ['希望可以按车队查看拜访记录', 21, solved, '客户详情的"拜访记录"现已支持按车队查看，请更新后试用。'],
  ['上传照片后页面没有反应', 13, closed, '已优化弱网下的上传，失败的照片可以点击重试。'],
]

/**
 * The delay runs to three days after the order began. The solved example began seven days ago, so
 * its delay ended four days ago and is only history.
 */
const grantedDelay = (order: Stored<WorkOrder>) => ({
  until: order.committed + 4320 * minute,
  reason: '需要等待新版本发布',
  images: [],
  approvalId: delayApproval(order, 'passed'),
})

/**
 * Demo feedback from everybody. One clerk handles it, so that it doesn't bury other people's work, and 林晓航 handles one
 * engineer's.
 */
export const demoFeedback = () =>
  members.all(isWorking).flatMap(({ id: reporterId, userId, name }) =>
    feedback.map(([content, issueTypeId, status, solution], index) => {
      // The three entries are 1, 7 and 13 days old.
      const committed = now() - (index * 6 + 1) * 1440 * minute
      const handlerId = reporterId === cast.engineer.memberId ? lin : cao
      // The answer comes two hours after the beginning and the closing an hour later, so the order
      // of events holds.
      const answer = {
        replyType: replyTypes.solution,
        memberId: handlerId,
        at: committed + 120 * minute,
        images: [demoPhoto('操作示意')],
      }
      const order = withId({
        terminalId: terminals.app,
        status,
        content,
        issueTypeId,
        reporterId,
        handlerId,
        customerName: name,
        customerPhone: users.get(userId)!.phone,
        committed,
        responded: committed + 5 * minute,
        replies: solution ? [{ ...answer, content: solution }] : [],
        ...(status === closed && {
          closed: committed + 180 * minute,
          evaluation: { ...stars(5), content: '处理及时' },
        }),
      })
      // Only members among the listed actors get the granted delay, which also inserts an approval
      // for each of them. The order's status stays solved.
      if (status === solved && listedActors().some(one => one.memberId === reporterId))
        order.delays = [grantedDelay(order)]
      return order
    }),
  )

/**
 * The closing time decides the appeal: a closed order's appeal was agreed to at that moment, an
 * open order's is pending with no decision time and an empty opinion. An appeal names its reply by
 * position counted from 1, so replies mustn't be reordered afterwards.
 */
export const demoAppeals = (orders: Stored<WorkOrder>[]): Appeal[] =>
  orders.flatMap(({ id: issueId, replies, closed: ended }) =>
    replies.flatMap(({ replyType, at: created }, index) =>
      replyType === replyTypes.appeal
        ? {
            issueId,
            replyId: index + 1,
            leaderId: zhao,
            created,
            decided: ended,
            status: appealStates[ended ? 'agreed' : 'pending'],
            opinion: ended ? '情况属实' : '',
          }
        : [],
    ),
  )
