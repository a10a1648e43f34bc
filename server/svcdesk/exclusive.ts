import dayjs from 'dayjs'
import { uniq } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import * as api from '@/api/svcdesk/exclusive'
import { contactStates, isOpenContact, overTimeFlags } from '@/api/svcdesk/exclusive'
import { centreStaff } from '@/api/svcdesk/workOrders'
import { isDay, now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import {
  callersOf,
  ownerOf,
  returnVisits,
  serviceRecords,
  shownService,
  shownVisit,
  trucksOf,
  type Contact,
} from './contacts'
import { truckProblems, typeNames } from './problemTypes'
import { userOf } from './views'
import { newWorkOrder } from './kinds'
import { seenWorkOrders, workOrders } from './workOrders'

const { waiting, called, done } = contactStates
const { inTime, soonOverdue } = overTimeFlags

/** Whether a contact is the caller's, also as a stand-in. */
const isMine = (contact: Contact, { member }: Call) => callersOf(contact).includes(member.id)
const myVisits = visible(returnVisits, '回访单', isMine)
const myServices = visible(serviceRecords, '专属服务单', isMine)
/**
 * uniq compares by identity, so a customer with several contacts appears once as long as ownerOf
 * returns the same object for him.
 */
const myCustomers = (call: Call) => uniq([...myVisits(call).all(), ...myServices(call).all()].map(ownerOf))

serve(api.statisticsInfo, signedIn, (_, call) => {
  const visits = myVisits(call).all()
  const services = myServices(call).all()
  // A member without any contacts gets an empty object rather than a row of zeros.
  if (!visits.length && !services.length) return {}
  const due = visits.filter(one => one.state === waiting)
  // Visits count as made by their call time, not by their state, while noVisitNum also includes
  // those planned for later days.
  return {
    todayToVisitNum: due.filter(one => !dayjs(one.at).isAfter(now(), 'day')).length, // with the overdue ones
    noVisitNum: due.length,
    alreadyVisitNum: visits.filter(one => one.called).length,
    totalVisitNum: visits.length,
    serviceTruckNum: myCustomers(call).flatMap(one => one.vins).length,
    pendingNum: services.filter(isOpenContact).length,
  }
})

/** The contacts in a state. Waiting ones are sorted by when they are due, the others with the latest first. */
const inState = (contacts: Stored<Contact>[], state?: number) =>
  contacts
    .filter(one => !state || one.state === state)
    .sort((a, b) => (state === waiting ? a.at - b.at : b.at - a.at))

// Without a state, contacts in all states are listed, latest first. Sorting comes before paging,
// so that the pages follow on from each other.
serve(api.returnVisitList, centreStaff, ({ state, ...page }, call) =>
  pageOf(inState(myVisits(call).all(), state), page, shownVisit),
)
serve(api.exclusiveServiceList, centreStaff, ({ state, ...page }, call) =>
  pageOf(inState(myServices(call).all(), state), page, shownService),
)
/** The detail page only shows whether a visit is late. The warning on the last day is for the list. */
serve(api.visitDetail, centreStaff, ({ id }, call) => {
  const visit = shownVisit(myVisits(call).need(id))
  return visit.overTimeFlag === soonOverdue ? { ...visit, overTimeFlag: inTime } : visit
})

// The values are the positions counted from 1, so a name inserted in the middle would change the
// values after it. Any other type gets an empty list.
serve(api.getDict, centreStaff, ({ type }) =>
  (type === 'visit_status' ? ['待回访', '已回访', '回访完成', '直接关闭'] : []).map((typeName, index) => ({
    typeName,
    typeValue: String(index + 1),
  })),
)

/**
 * The numbers in the keys are the days after delivery that return visits have as their node: 7, 30
 * or 60.
 */
const questions: Record<string, string[]> = {
  visit_speech_7: ['车辆上牌和交付资料是否都已办妥？', '司机对充电和日常点检的操作是否熟悉？'],
  visit_speech_30: ['这一个月的运营里程和电耗是否符合预期？', '首保即将到期，需要为您预约服务站吗？'],
  visit_speech_60: ['车辆近期是否进站维修过，问题是否已解决？', '请您为这两个月的专属服务打分（1至5分）。'],
}
// hasOwn keeps a code such as "constructor" from finding something inherited. A known code gives
// four lines, numbered 1 to 4: greeting, two questions, thanks.
serve(api.synergyBackInfo, centreStaff, ({ paramCode }) => ({
  list: Object.hasOwn(questions, paramCode)
    ? [
        '您好，我是您的Korvel专属服务经理，占用您两分钟做个回访。',
        ...questions[paramCode],
        '感谢您的支持，用车有任何问题请随时联系我。',
      ].map((paramDesc, index) => ({ sortId: index + 1, paramDesc }))
    : [],
}))

/**
 * Contacts are looked up with `mine`, which checks that they are the caller's, and written with
 * `records`, which is the plain collection.
 */
const contactKinds = {
  VN_VISIT: { records: returnVisits, mine: myVisits },
  VN_SERVICE: { records: serviceRecords, mine: myServices },
}

// For a derived work order the number to call is its handler's, otherwise the customer's. The
// virtual number ends in the last four digits of the id: 12 gives 0012 and 123456 gives 3456.
serve(api.bindingNum, centreStaff, ({ businessId, businessType }, call) => ({
  targetPhone1:
    businessType === 'VN_DERIVE_ISSUE'
      ? userOf(seenWorkOrders(call).need(businessId).handlerId).phone
      : ownerOf(contactKinds[businessType].mine(call).need(businessId)).phone,
  virtualNum: `1700571${String(businessId % 10_000).padStart(4, '0')}`,
  currentPhone: call.user.phone,
}))

serve(api.soonCall, centreStaff, ({ businessId, businessType }, call) => {
  // Calling about a work order changes nothing. The lookup only makes sure that the caller may see
  // it.
  if (businessType === 'VN_DERIVE_ISSUE') return void seenWorkOrders(call).need(businessId)
  const { records, mine } = contactKinds[businessType]
  const contact = mine(call).need(businessId)
  // Without this, a call would set a closed contact back to called.
  refuseUnless(isOpenContact(contact), '该单据已关闭')
  // A repeated call keeps the time and caller of the first one, since timeliness is measured by
  // the first talk.
  records.update(contact.id, {
    state: called,
    ...(!contact.called && { called: now(), callerId: call.member.id }),
  })
})

/** Plans the next visit, or moves it if the result is recorded again. */
function planNextVisit({ memberId, ownerId, node, next }: Contact, agreed: { at: number; reason: string }) {
  // A visit planned earlier is moved only while it still waits, and keeps its number. Once it has
  // been called or closed, a new one is inserted, so its own result isn't overwritten.
  const planned = returnVisits.get(next?.id)
  if (planned?.state === waiting) return returnVisits.update(planned.id, agreed).id
  const no = orderNumber('HF', agreed.at)
  // The reason that comes with `agreed` makes the new visit due at the agreed hour instead of at
  // the end of its day.
  return returnVisits.insert({ no, memberId, ownerId, node, state: waiting, ...agreed }).id
}

serve(api.closeOrderApi, centreStaff, (result, call) => {
  const { isBack, state, commentFlag, commentContent, nextVisitFlag, nextVisitReason: reason } = result
  const { records, mine } = contactKinds[isBack ? 'VN_VISIT' : 'VN_SERVICE']
  const contact = mine(call).need(result.id)
  // The proposed time may have passed while the form was open.
  const at = Math.max(now(), +dayjs(result.nextVisitTime))
  // An unreadable time can make `at` NaN, so the last check tests the time as it was sent, before
  // anything is stored. The checks also have to precede the update, because building its fields
  // may already insert the next visit.
  refuseWrong([
    [!isOpenContact(contact), '该单据已关闭'],
    [isBack && contact.state === waiting, '请先呼叫客户'],
    [isBack && state === called && !result.serviceProblem.trim(), '请描述问题情况!'],
    [nextVisitFlag && !reason.trim(), '请填写原因说明!'],
    [Math.max(commentContent.length, reason.length) > api.longestText, `内容不能超过${api.longestText}个字`],
    [nextVisitFlag && !isDay(result.nextVisitTime), '请选择下次回访时间'],
  ])
  // A visit takes the state that was sent, while a service request stays at called until it is
  // closed by its own route. A request's next talk has no id: it moves the request's due time, and
  // recording again without one clears it.
  records.update(contact.id, {
    commentFlag,
    commentContent,
    state: (isBack && state) || called,
    called: contact.called ?? now(),
    recorded: now(),
    next: nextVisitFlag
      ? { at, reason, id: isBack ? planNextVisit(contact, { at, reason }) : undefined }
      : isBack
        ? contact.next // a visit that is planned already stays
        : undefined,
  })
})

const step = steps(serviceRecords, 'state', { close: [[waiting, called], done, '该单据已关闭'] })
serve(
  api.postExclusiveServiceUpdateState,
  centreStaff,
  ({ id }, call) => void step.close(myServices(call).need(id), { recorded: now() }),
)

serve(api.getExclusiveIssueTypeList, centreStaff, () => truckProblems)

serve(api.exclusiveIssueInfo, centreStaff, (_, call) =>
  myCustomers(call).map(owner => ({
    truckCollectorName: owner.name,
    truckCollectorPhone: owner.phone,
    list: trucksOf(owner),
  })),
)

// Only trucks of the caller's own customers are searched. For any other the position is undefined.
serve(api.devicePosition, centreStaff, ({ deviceCode }, call) => ({
  position: myCustomers(call).find(one => one.vins.includes(deviceCode))?.spot.position,
}))

serve(
  api.repackOrderApi,
  centreStaff,
  ({ content, issueTypeId, terminalId, customerPhone, thirdBizType, thirdBizId }, call) => {
    // Without a thirdBizType there is no source, and the customer may be any of the caller's. With
    // one, the contact has to be the caller's and the phone number has to be that of its owner, or
    // the order is refused below.
    const source =
      thirdBizType && (thirdBizType === 'EXCLUSIVE_VISIT' ? myVisits : myServices)(call).need(thirdBizId)
    const customer = (source ? [ownerOf(source)] : myCustomers(call)).find(one => one.phone === customerPhone)
    refuseUnless(customer, '请选择客户信息')
    refuseUnless(issueTypeId && typeNames(issueTypeId, truckProblems), '请选择问题类别')
    refuseUnless(content.trim(), '请输入客户问题')
    // The caller becomes both creator and handler. The type and id of the source let shownContact
    // list this order under the contact; it compares both, as visits and requests are separate
    // collections.
    workOrders.insert(
      newWorkOrder({
        terminalId,
        content,
        issueTypeId,
        customerName: customer.name,
        customerPhone,
        creatorId: call.member.id,
        handlerId: call.member.id,
        responded: now(), // the customer has just been talked to
        thirdBizType,
        thirdBizId: source?.id,
      }),
    )
  },
)
