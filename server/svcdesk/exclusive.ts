import dayjs from 'dayjs'
import { signedIn } from '@/api/audience'
import { orgCategory } from '@/api/login'
import { exclusiveServiceList, returnVisitList, statisticsInfo } from '@/api/svcdesk/svcdesk'
import { now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { listedActors } from '@server/core/cast'
import { pageOf } from '@server/core/lists'
import { members, organisations } from '@server/core/people'
import { serve } from '@server/core/serve'

/** A truck in the care of a member, who calls its owner some days after the delivery. */
interface ReturnCall {
  memberId: number
  custName: string
  custPhone: string
  modelName: string
  node: number
  /** Times are in milliseconds. */
  planned: number
  done?: number
}

const customers = [
  '恒远物流 刘建军',
  '北岭砂石 吴老板',
  '泰田物流 周经理',
  '赵建国',
  '顺达运输 孙磊',
  '金桥冷链 徐芳',
]
const models = ['KT500 牵引车', 'KT460 自卸车', 'KT380 载货车']
const nodes = [7, 30, 60]
const day = 86_400_000

const isListed = (userId: number) => listedActors().some(one => one.userId === userId)
const agents = () =>
  members.all(
    ({ userId, orgId }) =>
      isListed(userId) &&
      organisations
        .get(orgId)!
        .categorys.some(({ orgCategoryId }) => orgCategoryId === orgCategory.exclusiveService),
  )

const calls = collection<ReturnCall>('returnCalls', () =>
  agents().flatMap(({ id: memberId }) =>
    Array.from({ length: 14 }, (_, index) => {
      const planned = now() + (index - 9) * day
      return {
        memberId,
        custName: customers[index % customers.length],
        custPhone: String(13_700_137_000 + index),
        modelName: models[index % models.length],
        node: nodes[index % nodes.length],
        planned,
        ...(index < 7 && { done: planned }),
      }
    }),
  ),
)

const requests = collection<
  Pick<ReturnCall, 'memberId' | 'custName' | 'custPhone' | 'modelName'> & { at: number }
>('exclusiveRequests', () =>
  agents().flatMap(({ id: memberId }) =>
    customers.slice(0, 3).map((custName, index) => ({
      memberId,
      custName,
      custPhone: String(13_700_137_000 + index),
      modelName: models[index],
      at: now() - (index * 5 + 1) * 3_600_000,
    })),
  ),
)

const text = (time: number) => dayjs(time).format('YYYY-MM-DD HH:mm:ss')
const openCalls = (memberId: number) => calls.all(one => one.memberId === memberId && !one.done)

serve(statisticsInfo, signedIn, (_, { member }) => {
  const mine = calls.all(one => one.memberId === member.id)
  if (!mine.length) return {}
  const waiting = openCalls(member.id)
  return {
    todayToVisitNum: waiting.filter(one => dayjs(one.planned).isSame(now(), 'day')).length,
    noVisitNum: waiting.length,
    alreadyVisitNum: mine.length - waiting.length,
    totalVisitNum: mine.length,
    serviceTruckNum: mine.length,
    pendingNum: requests.all(one => one.memberId === member.id).length,
  }
})

serve(returnVisitList, signedIn, (page, { member }) =>
  pageOf(openCalls(member.id), page, ({ id, node, planned, custName, custPhone, modelName }) => ({
    visitId: id,
    visitNo: `HF${id}`,
    visitNode: node,
    planVisitTime: text(planned),
    modelName,
    custName,
    custPhone,
  })),
)

serve(exclusiveServiceList, signedIn, (page, { member }) =>
  pageOf(
    requests.all(one => one.memberId === member.id),
    page,
    ({ id, at, custName, custPhone, modelName }) => ({
      businessId: id,
      businessNo: `ZS${id}`,
      applyTime: text(at),
      modelName,
      custName,
      custPhone,
    }),
  ),
)
