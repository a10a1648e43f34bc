import dayjs from 'dayjs'
import { memoize, pick, uniq } from 'es-toolkit'
import { stationManagers } from '@/api/audience'
import * as api from '@/api/svcdesk/authorization'
import { centreStaff } from '@/api/svcdesk/workOrders'
import { shortTime } from '@/utils/dates'
import { localLeaders } from '@server/core/approvers'
import { cast } from '@server/core/cast'
import { isDay, now, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { hasRole, isWorking, members, nameOf, type Member } from '@server/core/people'
import { push } from '@server/core/push'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { isOneOf } from '@server/core/standing'
import { reviewer } from '@server/stations/headquarters'

/** A member's absence, during which a colleague assists with his open orders. */
interface Absence extends Pick<
  api.Authorization,
  'startTime' | 'endTime' | 'content' | 'remark' | 'createTime'
> {
  memberId: number
  standInId: number
  /** The time at which the absence was ended early. */
  stopped?: number
}

const day = (days: number, time: string) => dayjs(now()).add(days, 'day').format(`YYYY-MM-DD ${time}`)

const absences = collection<Absence>('authorizations', () =>
  [
    { from: -20, content: '休假', remark: '年假三天' },
    { from: 12, content: '出差', remark: '参加总部服务培训' },
  ].map(({ from, ...reason }) => ({
    ...reason,
    memberId: cast.serviceAdvisor.memberId,
    standInId: cast.stationClerk.memberId,
    createTime: day(Math.min(from, 0) - 1, '16:20:00'),
    startTime: day(from, '09:00:00'),
    endTime: day(from + 2, '18:00:00'),
  })),
)

/** Remembered, since thousands of orders ask for the same few times. */
const inMilliseconds = memoize((time: string) => +dayjs(time))

const { ahead, running, ended } = api.absenceStates
function statusOf({ stopped = Infinity, startTime, endTime }: Absence, time = now()) {
  if (stopped <= time || inMilliseconds(endTime) < time) return ended
  return inMilliseconds(startTime) > time ? ahead : running
}

/**
 * Who stands in for a member at this time, by default now. If a stand-in is away too, his own stand-ins count as well.
 */
export function standInsOf(memberId: number, time?: number) {
  const found = new Set([memberId])
  for (const id of found)
    // the set grows during the loop
    for (const one of absences.where('memberId', id))
      if (statusOf(one, time) === running) found.add(one.standInId)
  return [...found].slice(1)
}

/** The members who do this member's work: he himself, and his stand-ins while he is away. */
export const actingFor = (memberId: number) => [memberId, ...standInsOf(memberId)]

const leadingPositions = [...localLeaders, '区域经理', '分公司总经理']

/** The members who can decide a member's appeals, but nobody whom he leads himself. */
export function judgesOf(member: Stored<Member>) {
  const others = members.where('orgId', member.orgId).filter(one => one.id !== member.id)
  const leaders = uniq(leadingPositions.flatMap(position => others.filter(one => hasRole(one, position))))
  return leaders.length && !isOneOf(stationManagers, member) ? leaders : [reviewer()]
}

/** The colleague with this id, who must work in the caller's organisation. */
export function colleagueWith(id: number, { member }: Call) {
  const colleague = members.get(id)
  refuseUnless(colleague?.orgId === member.orgId && isWorking(colleague), '找不到该人员')
  refuseUnless(colleague.id !== member.id, '不能选择自己')
  return colleague
}

const tellStandIn = ({ standInId, startTime, endTime }: Absence, told: (period: string) => string) =>
  push(
    standInId,
    '工单授权',
    told(`${shortTime(startTime)} 至 ${shortTime(endTime)}`),
    '/svcdesk/myOrder/assist',
  )

const mine = visible(absences, '授权', (one, { member }) => one.memberId === member.id)

serve(api.getAuthorize, centreStaff, (page, call) =>
  pageOf(mine(call).all().toReversed(), page, one => ({
    ...pick(one, ['id', 'startTime', 'endTime', 'content', 'remark', 'createTime']),
    authorizeAccountName: nameOf(one.standInId),
    status: statusOf(one),
  })),
)

serve(api.addAuthorize, centreStaff, (form, call) => {
  const { startTime, endTime, authorizeAccountId, content, remark } = form
  refuseWrong([
    [!isDay(startTime), '请选择开始时间'],
    [!isDay(endTime), '请选择结束时间'],
    ...api.absenceChecks(form, authorizeAccountId, now()),
  ])
  const standInId = colleagueWith(authorizeAccountId, call).id
  const absence = absences.insert({
    memberId: call.member.id,
    standInId,
    startTime,
    endTime,
    content,
    remark,
    createTime: nowText(),
  })
  tellStandIn(absence, period => `${call.member.name}请您在 ${period} 协助处理工单`)
})

serve(api.closeAuthorize, centreStaff, ({ id }, call) => {
  const absence = mine(call).need(id)
  refuseUnless(statusOf(absence) !== ended, '该授权已结束')
  absences.update(id, { stopped: now() })
  // The message names the period, since the colleague may also stand in during another one.
  tellStandIn(absence, period => `${call.member.name}已终止 ${period} 的授权`)
})
