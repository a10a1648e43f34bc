import { sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import * as exclusive from '@/api/svcdesk/exclusive'
import { contactStates } from '@/api/svcdesk/exclusive'
import * as reservations from '@/api/svcdesk/reservation'
import { feedbackAdd, feedbackConfirm, feedbackEvaluate, feedbackReply } from '@/api/svcdesk/feedback'
import * as travel from '@/api/svcdesk/travel'
import { absenceReasons, addAuthorize, closeAuthorize, getAuthorize } from '@/api/svcdesk/authorization'
import { getReportToApp, getStatisticsToApp } from '@/api/svcdesk/problem'
import * as api from '@/api/svcdesk/workOrders'
import { approvals, waitingApprovals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { inDays, now, timeAgo } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { expectEqual, decideRandomly, idIn, type Dice, type RandomWork } from '@server/randomWork'
import { serviceOrders } from '@server/serviceStation/serviceOrder'
import { person } from '@server/testing'
import { trucks } from '@server/trucks/trucks'
import { returnVisits, serviceRecords, type Contact } from './contacts'
import { appProblems, truckProblems } from './problemTypes'
import { reservations as reserved } from './reservations'
import { bookings, visitors } from './travel'
import { delayKind, type WorkOrder } from './kinds'
import { appeals, pendingDelay, pendingTransfer, workOrders } from './workOrders'

/**
 * Taken apart by place, so the order matters: `wu` has to be the station manager, whose
 * organisation gets the reservations and who later works on them. The supervisor and the engineer
 * are left in `others`, who report problems.
 */
const [lin, wu, ...others] = [cast.serviceAdvisor, cast.stationManager, cast.supervisor, cast.engineer].map(
  person,
)
const staff = [lin, wu, ...others]
const gate = person(cast.headquarters)
const page = { pageNum: 1, pageSize: 20 }
const attachments = { imageUrlList: [] }
/**
 * Shared by the report and the reply to a solution, so a reply writes the same name and phone back
 * to the order.
 */
const said = {
  customerName: '马超群',
  customerPhone: '13900139000',
  content: '页面打不开',
  attachment: { imageUrlList: [], videoUrlList: [] },
}
/**
 * The `!` hides that nobody may be found. Filters therefore wrap the call in Boolean, and the
 * others pass ids that have gone through such a filter.
 */
const staffWith = (memberId: number | undefined) => staff.find(one => one.member.id === memberId)!

/** An open order, and the member of the staff who handles it. */
function someOrder({ oneOf }: Dice, matches: (order: Stored<WorkOrder>) => unknown = () => true) {
  // Draws from the last ten matches only, so that steps meet again on the same orders and carry
  // them on from state to state. A test may return anything truthy, which lets pendingTransfer and
  // pendingDelay serve as one. If nothing matches, oneOf gets an empty list.
  const order = oneOf(
    workOrders.all(one => Boolean(staffWith(one.handlerId) && !api.isClosed(one) && matches(one))).slice(-10),
  )
  return { id: order.id, order, handler: staffWith(order.handlerId) }
}

/**
 * Asks as `wu`, because the reservations sent by the step below go to his organisation. The draw
 * is from the first page of 20.
 */
const someReservation = async ({ oneOf }: Dice) =>
  oneOf((await wu(reservations.appointmentorderList, { statusCode: 1, ...page })).list)

export const randomWork: RandomWork = {
  steps: {
    'report a problem': dice =>
      dice.oneOf(others)(feedbackAdd, {
        ...said,
        terminalId: 1,
        systemCode: 'zedmo',
        issueTypeId: appProblems[0].child[0].id,
      }),
    'answer a solution'(dice) {
      // Confirming and replying are open to the reporter alone, so the order's reporter has to be
      // one of the staff.
      const { id, reporterId } = dice.oneOf(
        workOrders.all(one => one.status === api.issueStates.solved && Boolean(staffWith(one.reporterId))),
      )
      const reporter = staffWith(reporterId)
      // The two answers lead apart: a confirmation closes the order, while a reply sets it back to
      // open.
      return dice.isLucky()
        ? reporter(feedbackConfirm, { id })
        : reporter(feedbackReply, { ...said, issueId: id })
    },
    'judge how a problem was solved'(dice) {
      // Orders that have been rated already are drawn too, and feedbackEvaluate refuses to rate
      // them again.
      const isDone = (one: WorkOrder) => api.isClosed(one) && Boolean(staffWith(one.reporterId))
      const { id: issueId, reporterId } = dice.oneOf(workOrders.all(isDone).slice(-4))
      // One score is enough to tip the report on problems: an attitude of 1 gives a mean of 11 /
      // 3, about 3.7, which is below 4 and counts as dissatisfied. An attitude of 2 gives exactly
      // 4 and doesn't.
      const value = { attitude: dice.upTo(5), technique: 5, timeliness: 5 }
      const attachment = { imageUrlList: [], videoUrlList: [] }
      return staffWith(reporterId)(feedbackEvaluate, { issueId, content: '', value, attachment })
    },
    'write to a customer'(dice) {
      // Despite its name, postSolution adds a plain message and leaves the status as it is, so the
      // order isn't solved by this.
      const { id, handler } = someOrder(dice)
      return handler(api.postSolution, { id, issueId: id, content: '请提供车架号', attachments })
    },
    async 'make an order of what a customer says'(dice) {
      const { memberId, id: thirdBizId } = dice.oneOf(
        returnVisits.all(one => Boolean(staffWith(one.memberId))),
      )
      const who = staffWith(memberId)
      // The customer is read through the API as the member who looks after him, and the order then
      // carries the visit's id as thirdBizId.
      const { custName: customerName, custPhone: customerPhone } = await who(exclusive.visitDetail, {
        id: thirdBizId,
      })
      return who(exclusive.repackOrderApi, {
        content: '空调不制冷',
        issueTypeId: truckProblems[0].child[0].id,
        systemCode: 'exclusive',
        terminalId: 31,
        customerName,
        customerPhone,
        thirdBizId,
        thirdBizType: 'EXCLUSIVE_VISIT',
      })
    },
    'admit a visitor with a ticket'(dice) {
      // Only bookings for today are drawn: visitTime begins with the date, so comparing the
      // beginning is enough.
      const { id: bookingId } = dice.oneOf(bookings.all(one => one.visitTime.startsWith(inDays(0))))
      const { id, visitCode } = dice.oneOf(visitors.where('bookingId', bookingId))
      return gate(travel.checkTravelOrder, { id, visitCode })
    },
    'call a customer back'(dice) {
      // The handler himself has to call, as toCallPhone looks the order up with ownOrder. The
      // first call also sets `responded`, which the step that sends an order to a station waits
      // for.
      const { id, handler } = someOrder(dice)
      return handler(api.toCallPhone, { id })
    },
    'pass an order to a colleague'(dice) {
      const { id, handler } = someOrder(dice)
      // The receiver is drawn from the whole staff, so he can turn out to be the handler himself.
      const { id: receiverId, name: receiverName } = dice.oneOf(staff).member
      const remark = '客户要求由熟悉该车的同事处理'
      return handler(api.turnToEmployee, {
        id,
        issueId: id,
        receiverId,
        receiverName,
        receiverPhone: '',
        remark,
      })
    },
    'answer a colleague who passes an order'(dice) {
      // The filter lets through orders with a pending transfer, on which the `!` after `transfer`
      // below relies.
      const { id, order } = someOrder(dice, pendingTransfer)
      const receiver = staffWith(order.transfer!.receiverId)
      // The receiver answers, not the handler. About seven in ten transfers are accepted, through
      // one of the two calls that can do so.
      return dice.isLucky(0.7)
        ? receiver(dice.oneOf([api.acceptTransmit, api.acceptTransmitService]), { id })
        : receiver(api.rejectTransmit, { id, reason: '今日休息' })
    },
    async 'solve an order, or appeal'(dice) {
      const { id, handler } = someOrder(dice)
      const isAppeal = dice.isLucky(0.3)
      // Asked for as the handler, so the leader is one whom the API offers to him. The id is sent
      // along even when the draw is no appeal.
      const leaderId = dice.oneOf(await handler(api.getAppealLeaders)).id
      return handler(api.submitSolution, { id, content: '已更换配件', attachments, isAppeal, leaderId })
    },
    'decide an appeal'(dice) {
      // An appeal that is still undecided has a falsy status. Its leader must be among the staff,
      // since the decision is made in his name.
      const { id, leaderId } = dice.oneOf(appeals.all(one => !one.status && Boolean(staffWith(one.leaderId))))
      return staffWith(leaderId)(api.putAppealDetails, {
        id,
        status: dice.isLucky() ? 1 : 2,
        content: '已阅',
      })
    },
    'close an order'(dice) {
      // someOrder leaves out closed orders but looks at no other state. One with the status
      // delayAsked can be drawn too, though closing doesn't start from there.
      const { id, handler } = someOrder(dice)
      return handler(api.applyClose, { id, unanimousStatus: 1 })
    },
    'ask for more time'(dice) {
      const { id, handler } = someOrder(dice)
      // A day has 86,400,000 milliseconds, so a draw of 3 asks for 259,200,000 more, counted from
      // now.
      const delayCloseTime = now() + dice.upTo(5) * 86_400_000
      return handler(api.delayClose, {
        id,
        delayCloseTime,
        delayContent: '配件还在运输的途中啊',
        attachments,
      })
    },
    'ask for no more time'(dice) {
      // The handler who asked withdraws his own request, so only orders with a pending delay will
      // do.
      const { id, handler } = someOrder(dice, pendingDelay)
      return handler(api.applyWithdraw, { id })
    },
    'decide on more time': dice =>
      decideRandomly(dice.oneOf(waitingApprovals().filter(one => one.kind === delayKind)), dice),
    'let a colleague stand in'(dice) {
      const who = dice.oneOf(staff)
      // Drawn from the same staff as `who`, so both can be the same person.
      const { id: authorizeAccountId, name: authorizeAccountName } = dice.oneOf(staff).member
      // The negative number turns timeAgo round and puts the end some hours ahead, while the start
      // is now.
      return who(addAuthorize, {
        startTime: timeAgo(0, 'hour'),
        endTime: timeAgo(-dice.upTo(48), 'hour'),
        authorizeAccountId,
        authorizeAccountName,
        authorizeAccountPhone: '',
        content: dice.oneOf(absenceReasons),
        remark: '',
      })
    },
    async 'come back to work'(dice) {
      const who = dice.oneOf(staff)
      // Read as `who`, so he ends an absence from the list that he gets himself.
      const { list } = await who(getAuthorize, page)
      return who(closeAuthorize, { id: dice.oneOf(list).id })
    },
    'call a customer whom one looks after'(dice) {
      const isBack = dice.isLucky()
      // Both collections hold contacts of the same shape. isBack has to go along to the calls
      // below, since the id alone doesn't tell from which of the two it comes.
      const contacts = isBack ? returnVisits : serviceRecords
      const isOurs = (one: Contact) => staffWith(one.memberId) && exclusive.isOpenContact(one)
      // The first six open contacts are drawn, and they stay the same until one is closed, so a
      // contact that was called is soon met again.
      const { id, memberId, state } = dice.oneOf(contacts.all(one => Boolean(isOurs(one))).slice(0, 6))
      const who = staffWith(memberId)
      // Only a service record can be marked as done without a talk, in about three of ten draws.
      if (!isBack && dice.isLucky(0.3))
        return who(exclusive.postExclusiveServiceUpdateState, { id, state: contactStates.done })
      // A waiting contact is called first, and the step ends there. The result of the talk is
      // entered when a later draw finds the contact in another state.
      if (state === contactStates.waiting)
        return who(exclusive.soonCall, {
          businessId: id,
          businessType: isBack ? 'VN_VISIT' : 'VN_SERVICE',
          requesterType: 'TENANT',
        })
      // A return visit gets one of two states here, and a service record an empty one. The three
      // fields on the next visit go together: with the flag at 0, the reason and the time are
      // empty.
      return who(exclusive.closeOrderApi, {
        id,
        isBack,
        state: isBack ? dice.oneOf([contactStates.called, contactStates.done] as const) : '',
        serviceProblem: '空调不制冷',
        commentFlag: exclusive.commentFlags.satisfied,
        commentContent: '',
        ...(dice.isLucky()
          ? {
              nextVisitFlag: 1,
              nextVisitReason: '客户出差',
              nextVisitTime: `${inDays(dice.upTo(4))} 10:00:00`,
            }
          : { nextVisitFlag: 0, nextVisitReason: '', nextVisitTime: '' }),
      })
    },
    'send an order to a station'(dice) {
      // An order qualifies once its customer has been called, since that is when `responded` is
      // set.
      const { id: issueId, handler } = someOrder(dice, order => order.responded)
      return handler(reservations.issueServiceOrder, {
        issueId,
        type: dice.oneOf(Object.values(reservations.requestTypes)),
        maintain: 1,
        date: inDays(dice.upTo(3)),
        serviceStationId: wu.member.orgId,
        truckVin: dice.oneOf(trucks.all().slice(0, 20)).vin,
        remark: '制动异响',
      })
    },
    async 'move a reservation'(dice) {
      const { reservation: type } = reservations.requestTypes
      // The order, station and truck are sent back as they were, so that the date is what moves.
      const { id: issueId, serviceStationId, truckVin } = await someReservation(dice)
      const date = inDays(dice.upTo(3))
      const request = { issueId, type, maintain: 1, date, serviceStationId, truckVin, remark: '' }
      return wu(reservations.changeAppointment, request)
    },
    async 'take a reservation, or cancel it'(dice) {
      const { id } = await someReservation(dice)
      // Type 3 goes with a reason for the cancellation, which type 1 leaves out. About seven in
      // ten draws take the reservation.
      return wu(
        reservations.updateAppointment,
        dice.isLucky(0.7) ? { id, type: 1 } : { id, type: 3, cancelReason: '客户行程有变' },
      )
    },
  },

  reads: {
    async 'read how the exclusive service stands'(dice) {
      const who = dice.oneOf(staff)
      // The zeros stand in when the service gives no figures, so the lists are then expected to be
      // empty as well.
      const {
        noVisitNum = 0,
        totalVisitNum = 0,
        pendingNum = 0,
      } = (await who(exclusive.statisticsInfo)) ?? {}
      // Uses the total of the list, not the rows, so the page size of 20 doesn't limit the
      // comparison.
      const visits = async (state?: number) =>
        (await who(exclusive.returnVisitList, { state, ...page })).total
      const services = async (state: number) =>
        (await who(exclusive.exclusiveServiceList, { state, ...page })).total
      // The two kinds are counted differently: for services, those that were called are still
      // pending, while noVisitNum covers just the waiting visits.
      expect([noVisitNum, totalVisitNum, pendingNum]).toEqual([
        await visits(contactStates.waiting),
        await visits(),
        (await services(contactStates.waiting)) + (await services(contactStates.called)),
      ])
    },
    async 'read which problems were badly solved'(dice) {
      const who = dice.oneOf(staff)
      const days = { startTime: inDays(-60), endTime: inDays(0) }
      // Goes down from departments to people to single orders with the same days throughout. A
      // department with 5 orders must have people whose counts add up to 5, and a person with 2
      // must find 2 in his list.
      for (const department of await who(getStatisticsToApp, { ...days, deptId: '' })) {
        const deptId = Number(department.deptId)
        const people = await who(getStatisticsToApp, { ...days, deptId })
        expect(sumBy(people, one => Number(one.totalCount))).toBe(department.totalCount)
        for (const { principalAccountId, totalCount } of people) {
          const his = { ...days, deptId, principalAccountId: Number(principalAccountId) }
          expect((await who(getReportToApp, { ...his, ...page })).total).toBe(totalCount)
        }
      }
    },
  },

  todos: {
    客服工单: ({ appUrl }, who) => who(api.toCallPhone, { id: idIn(appUrl) }),
    工单申诉({ bizNo: code }, who) {
      const [{ id }] = appeals.where('issueId', workOrders.only({ code }).id).filter(one => !one.status)
      return who(api.putAppealDetails, { id, status: 1, content: '已阅' })
    },
    专属回访: ({ appUrl }, who) =>
      who(exclusive.soonCall, {
        businessId: idIn(appUrl),
        businessType: 'VN_VISIT',
        requesterType: 'TENANT',
      }),
    专属服务: ({ appUrl }, who) =>
      who(exclusive.soonCall, {
        businessId: idIn(appUrl),
        businessType: 'VN_SERVICE',
        requesterType: 'TENANT',
      }),
    工单转办: ({ appUrl }, who) => who(api.acceptTransmit, { id: idIn(appUrl) }),
    反馈确认: ({ appUrl }, who) => who(feedbackConfirm, { id: idIn(appUrl) }),
    部门反馈({ appUrl }, who) {
      const id = idIn(appUrl)
      return who(api.submitDepart, { id, issueId: id, replyType: 5, content: '已核实', attachments })
    },
    async 预约单({ bizNo: orderNo }, who) {
      const { list } = await who(reservations.appointmentorderList, { orderNo, ...page })
      return who(reservations.updateAppointment, { id: list[0].id, type: 1 })
    },
  },

  rules: {
    'a reservation becomes one service order, unless it was cancelled': () => () => {
      // Reservations without a service order drop out here. If two shared one, as in [5, 5], the
      // set would have one entry against two in the list.
      const orders = reserved.all().flatMap(one => one.workOrderId ?? [])
      expect(new Set(orders).size).toBe(orders.length)
      // Ids that lead to no service order would be left over and shown in the failure.
      expect(orders.filter(id => !serviceOrders.get(id))).toEqual([])
      expect(reserved.all(one => Boolean(one.end && one.workOrderId))).toEqual([])
    },
    'a booking is used up once all its visitors are in': () => () => {
      const isOutside = (one: { status: number }) => one.status === travel.VisitorStatus.DUse
      // Compares both ways: with two of three visitors in, the booking must still have the status
      // DUse, and once the third is in it must not. visitNo goes along to name the booking.
      for (const { id, status, visitNo } of bookings.all())
        expectEqual(
          visitors.where('bookingId', id).some(isOutside),
          status === travel.TickStatus.DUse,
          visitNo,
        )
    },
    'a return visit that is still to come was agreed on in one talk': () => () => {
      // A visit agreed on in two talks would appear twice and make the set smaller than the list.
      // The line after looks for ids without a visit.
      const next = returnVisits.all().flatMap(one => one.next?.id ?? [])
      expect(new Set(next).size).toBe(next.length)
      expect(next.filter(id => !returnVisits.get(id))).toEqual([])
    },
    'only an open order waits for more time, and all of them know it': () => () => {
      // Starts from the waiting requests and checks that their orders are open and point back to
      // that very request. The code is in both lists only so that a failure names the order.
      for (const request of waitingApprovals().filter(one => one.kind === delayKind)) {
        const order = workOrders.only({ code: request.data.code })
        expect([order.code, api.isClosed(order), pendingDelay(order)?.approvalId]).toEqual([
          order.code,
          false,
          request.id,
        ])
      }
      // The other direction: an order with the status delayAsked must have a delay whose approval
      // still waits. Without this, an order could be stuck in that state after its request was
      // decided.
      for (const { code, delays, status } of workOrders.all())
        if (status === api.issueStates.delayAsked)
          expect([code, delays.some(one => approvals.get(one.approvalId)?.state === 'waiting')]).toEqual([
            code,
            true,
          ])
    },
    'an order is in appeal while an appeal of it waits': () => () => {
      const waits = ({ id }: Stored<WorkOrder>) => appeals.where('issueId', id).some(one => !one.status)
      const isInAppeal = ({ status }: WorkOrder) => status === api.issueStates.inAppeal
      // The comparison lists an order if just one of the two holds, so it finds a waiting appeal
      // on an order that isn't in appeal as well as an order left in appeal after the decision.
      expect(workOrders.all(order => waits(order) !== isInAppeal(order))).toEqual([])
    },
  },
}
