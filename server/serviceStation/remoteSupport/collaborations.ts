/*
 * Keeps requests for an expert's help and the one call that each can have. Creating a request
 * gives it two numbers; the phone then uses the record number to mark the call as begun, to report
 * how it went and to send a rating, in that order. Requests are visible only to the member who
 * made them. The stored records have plain field names, and answerOf and recordsOf turn them into
 * the shape that the API expects, working out status and count on the way.
 */
import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import { stations } from '@/api/audience'
import * as api from '@/api/serviceStation/remoteSupport'
import { isWithCrew } from '@/api/serviceStation/serviceOrder'
import { cast } from '@server/core/cast'
import { now, nowText, timeText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { truckWithVin } from '@server/trucks/trucks'
import { serviceOrders } from '../serviceOrder'
import { experts, expertWith } from './experts'

/** A request for an expert's help, with at most one call. */
export interface Collaboration extends Omit<
  api.CollaborationOrder,
  'assistTypeDesc' | 'assistSecondTypeDesc'
> {
  memberId: number
  assistNumber: string
  /**
   * The key by which the phone's later messages find the collaboration, through needWithCall.
   */
  assistRecordNumber: string
  openTime: string
  /**
   * Set once a call report counts as completed. Its presence alone makes the status 1.
   */
  finishTime?: string
  /** Missing until the user calls. If the expert doesn't answer, `seconds` is 0. */
  call?: { seconds: number; answerTime?: string; endTime?: string; opinion?: string }
  rating?: api.ExpertRating
}

/** New numbers of a collaboration and of its call. */
const newNumbers = (day?: string) => ({
  assistNumber: orderNumber('XZ', day),
  assistRecordNumber: orderNumber('TH', day),
})

export const collaborations = collection<Collaboration>('collaborations', () =>
  [cast.serviceAdvisor, cast.engineer, cast.stationManager].flatMap(({ memberId, orgId }) => {
    // Each of these members' stations needs at least one such order, as the index below wraps
    // around their number.
    const orders = serviceOrders.demo(order => order.orgId === orgId && isWithCrew(order))
    return range(12).map(index => {
      const { orderNo, truckVin, techDesc } = orders[index % orders.length]
      const { userId, expertise } = experts[index % experts.length]
      const [assistSecondType] = expertise.split(',')
      // The gaps grow with the square of the index: the first was opened 30 minutes ago, the
      // fourth 30 + 9 * 200 = 1830.
      const opened = dayjs(now()).subtract(30 + index * index * 200, 'minute')
      const after = (seconds: number) => timeText(opened.add(seconds, 'second'))
      // Indexes 2, 6 and 10 are unanswered calls. The others last from 95 to 694 seconds; index 5
      // gives 95 + 685 % 600 = 180.
      const seconds = index % 4 === 2 ? 0 : 95 + ((index * 137) % 600)
      // The ten seconds stand for the ringing, in line with answerTime below.
      const endTime = after(10 + seconds)
      return {
        ...newNumbers(after(0)),
        memberId,
        userId,
        assistMode: 1,
        assistType: assistSecondType.startsWith('A') ? 'A' : index % 3 === 1 ? 'C' : 'B',
        assistSecondType,
        fault: techDesc,
        models: truckWithVin(truckVin)!.modelName,
        deviceNumber: truckVin,
        serviceOrderNumber: orderNo,
        openTime: after(0),
        finishTime: seconds ? endTime : undefined,
        call: seconds
          ? { seconds, answerTime: after(10), endTime, opinion: '按维修手册排查接插件，更换故障件后路试' }
          : { seconds },
      }
    })
  }),
)

export const myCollaborations = visible(
  collaborations,
  '协作单',
  (one, { member }) => one.memberId === member.id,
)
/** The caller's collaboration whose call has this number. */
const needWithCall = (number: string, call: Call) =>
  myCollaborations(call).need(one => one.assistRecordNumber === number)

const answerOf = (one: Stored<Collaboration>): api.Collaboration => ({
  id: one.id,
  zzrtsId: one.assistNumber,
  srvordId: one.serviceOrderNumber,
  zzrtsRexperts: expertWith(one.userId).userName,
  zzrtsSuptype: one.assistType,
  zzrtsSuptypeS: one.assistSecondType,
  zzrtsFaultphe: one.fault,
  zzrtsCount: one.call ? 1 : 0,
  zzrtsTimeSum: one.call?.seconds ?? 0,
  zzrtsOpentime: one.openTime,
  zzrtsFinitime: one.finishTime,
  zzrtsStatus: one.finishTime ? 1 : 0,
  zzProductType: one.models,
  deviceCode: one.deviceNumber,
})

/**
 * Gives no record before the call and one after it. The fields about the expert's opinion are
 * added only if there is one, so an unanswered call lacks them.
 */
function recordsOf({ call, ...one }: Collaboration): api.CallRecord[] {
  if (!call) return []
  const { userId, userName, phoneNo } = expertWith(one.userId)
  return [
    {
      zzrtsRid: one.assistRecordNumber,
      zzrtsRcalltype2: 'A',
      zzrtsRcalltime: one.openTime,
      zzrtsRcalltype: one.assistMode,
      zzrtsRtalktime: call.seconds,
      zzrtsRexperts: userName,
      zzrtsRexpertsus: userId,
      zzrtsRexpertsM: phoneNo,
      zzrtsRanswtime: call.answerTime,
      zzrtsRfinitime: call.endTime,
      ...(call.opinion && {
        zzrtsRexpeopin: call.opinion,
        zzrtsRifclaim: one.assistType === 'C',
        zzrtsRfaulttype: 'B',
        zzrtsRrepltype: 'B',
      }),
    },
  ]
}

// Filtering comes after the mapping because the keyword also looks at the expert's name, which
// isn't stored but looked up. An empty status lets both states through, and paging comes last so
// that it counts the matches only.
serve(api.collaborateList, stations, ({ status, keyword, ...page }, call) => {
  const found = myCollaborations(call)
    .all()
    .sort(latestBy('openTime'))
    .map(answerOf)
    .filter(
      one =>
        (status === '' || one.zzrtsStatus === status) &&
        finds(keyword, one.srvordId, one.zzrtsId, one.zzrtsRexperts),
    )
  return pageOf(found, page)
})

serve(api.collaborateDtail, stations, ({ id }, call) => {
  const one = myCollaborations(call).need(id)
  return { assistOrderDto: answerOf(one), assistRecordDtoList: recordsOf(one) }
})

serve(api.createCollaboration, stations, (order, { member, org }) => {
  const { serviceOrderNumber } = order
  expertWith(order.userId) // refuses an unknown expert
  refuseWrong(api.criteriaChecks(order))
  // The number -- stands for a request without a service order. Any other must belong to an order
  // of the caller's own station.
  refuseUnless(
    serviceOrderNumber === '--' ||
      serviceOrders.where('orderNo', serviceOrderNumber).find(one => one.orgId === org.id),
    '服务订单不存在',
  )
  const numbered = newNumbers()
  // The numbers, the member and the opening time come after the spread, so the request can't set
  // them itself.
  collaborations.insert({ ...order, ...numbered, memberId: member.id, openTime: nowText() })
  return { serviceOrderNumber, ...numbered }
})

// The phone says that it calls the expert, and after the call how it went.
serve(api.modifyBusyStatus, stations, ({ assistRecordNumber }, call) => {
  const one = needWithCall(assistRecordNumber, call)
  // Zero seconds mark a call that has begun. One already there is left alone, so a repeated
  // message can't wipe out a reported talk.
  if (!one.call) collaborations.update(one.id, { call: { seconds: 0 } })
})

serve(
  api.createCallRecoad,
  stations,
  ({ assistRecordNumber, continuedDuration: seconds = 0, ...report }, call) => {
    const one = needWithCall(assistRecordNumber, call)
    // A report is taken while no talk time is stored and the request is unfinished. After an
    // unanswered call of 0 seconds another can thus be reported, but a call of 95 seconds is
    // final.
    refuseUnless(!one.call?.seconds && !one.finishTime, '该通话已有记录')
    refuseUnless(seconds >= 0, '通话时长有误')
    // The whole call is replaced. If the report doesn't count as completed, finishTime stays
    // undefined and the request remains open.
    collaborations.update(one.id, {
      call: { seconds, answerTime: report.answerTime, endTime: report.callerEndTime },
      finishTime: api.isCompleted(report) ? nowText() : undefined,
    })
  },
)

serve(api.evaluationEngineer, stations, (rating, call) => {
  const one = needWithCall(rating.assistRecordNumber, call)
  // A score may be left empty or be a whole number from 1 to 5, as range leaves out its end; 0 and
  // 3.5 are refused.
  const isScore = (score: number | '') => score === '' || range(1, 6).includes(score)
  // An unanswered call is enough for a rating, as only the call's presence is checked and not its
  // length. A second rating is refused below.
  refuseUnless(one.call, '该协作单还没有通话记录')
  refuseUnless(!one.rating, '该通话已评价')
  refuseUnless(isScore(rating.supportValidScore) && isScore(rating.serviceAttitudeScore), '请为专家打分')
  refuseUnless(rating.opinionDesc.length <= api.longestOpinion, `意见不能超过${api.longestOpinion}个字`)
  collaborations.update(one.id, { rating })
})
