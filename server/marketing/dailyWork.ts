/*
 * Serves three daily records of the sales force: clock-ins with photos, a work log and the visits
 * planned for tomorrow. Each record carries the `memberId` of the caller, and reading is limited
 * to one's own records through `isOwn`. Every write first runs the checks shared with the forms,
 * then those that need the server's data, such as uploaded files, dictionaries and customers, and
 * stores last.
 */
import { salesForce } from '@/api/audience'
import {
  addWorkLog,
  clockInChecks,
  clockItem,
  clockItemDetail,
  clockStatuses,
  getClockArr,
  mostWorkPhotos,
  tomorrowChecks,
  tomorrowPlan,
  workingDay,
  workLogChecks,
  workLogItem,
  workLogList,
  type ClockInRequest,
  type TomorrowPlanRow,
  type WorkLogRecord,
} from '@/api/marketing/dailyWork'
import { pictureLimitText, type VisitPhoto } from '@/api/uploads'
import { cast } from '@server/core/cast'
import { nowText, today } from '@server/core/clock'
import { collection } from '@server/core/database'
import { demoPhoto, requireFile } from '@server/core/files'
import { latestBy, pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { canModify, findCustomer } from './customerBook/customers'
import { demoClockTimes } from './demoAttendance'
import { demoDay } from './demoWork'
import { salesDictionaries, textOf } from './dictionaries'
import { salesMarket } from './salesCustomers'
import { refusePast } from './visits/saving'
import { isTime } from './visits/visits'

// `addWorkLog` refuses a work type without a text here, so a new type has to be added to this list
// before logs can use it.
salesDictionaries.add({
  work_log_type: { 1: '客户拜访', 2: '内部会议', 3: '市场调研', 4: '交车服务', 5: '其他' },
})

type Owned = { memberId: number }
type WithPhotos = { attachments: VisitPhoto[] }

const memberId = cast.salesperson.memberId
const isOwn = (record: Owned, { member }: Call) => record.memberId === member.id

/** The photos of a form, which is refused if they are too many or were never uploaded. */
function photosToStore({ attachments }: WithPhotos) {
  refuseUnless(attachments.length <= mostWorkPhotos, pictureLimitText(mostWorkPhotos))
  // Only the address and name of each photo are stored; anything else that the form sends along is
  // left behind.
  return attachments.map(({ url, fileName }) => ({ url: requireFile(url), fileName }))
}

// Clocking in

export const clockIns = collection<ClockInRequest & Owned & { clockTime: string }>('clockIns', () => {
  const attachments = [{ url: demoPhoto('办公室打卡') }]
  // Each demo clock-in gets the same place, but only those of the cast's salesperson have a photo.
  return demoClockTimes().map(clockIn => ({
    ...clockIn,
    province: '33',
    city: '3301',
    area: '330108',
    address: '江南大道588号',
    fullAddress: '浙江省杭州市滨江区江南大道588号',
    longitude: 120.2,
    latitude: 30.2,
    attachments: clockIn.memberId === memberId ? attachments : [],
  }))
})

/**
 * The clock-ins of a month or a day. The first of a day is abnormal if it is late, and the last of a past day if it is
 * early.
 */
function clockInsOf(period: string, call: Call) {
  // `period` is the beginning of a clock time, either a month or a day, so each day in `found` is
  // complete. The first and last below depend on that.
  const found = clockIns.all(one => isOwn(one, call) && one.clockTime.startsWith(period))
  return found.map(record => {
    const [day, time] = record.clockTime.split(' ')
    // First and last go by the order of the collection, not by a sort, so clock-ins have to stand
    // in the order in which they were made.
    const ofDay = found.filter(one => one.clockTime.startsWith(day))
    const isLate = record === ofDay[0] && time > workingDay.start
    // Today's last clock-in isn't judged, as a later one may follow. The only clock-in of a past
    // day is both first and last, so it can be abnormal for either reason.
    const isEarly = day < today() && record === ofDay.at(-1) && time < workingDay.end
    return {
      ...record,
      status: clockStatuses[isLate || isEarly ? 'abnormal' : 'normal'],
    }
  })
}

// Clock times have months of two digits, so month 3 of 2024 asks for "2024-03-".
serve(getClockArr, salesForce, ({ year, month }, call) =>
  clockInsOf(`${year}-${String(month).padStart(2, '0')}-`, call),
)
serve(clockItemDetail, salesForce, ({ clockTime }, call) => clockInsOf(`${clockTime} `, call))

serve(clockItem, salesForce, (request, { member }) => {
  refuseWrong(clockInChecks(request))
  const attachments = photosToStore(request)
  // A clock-in that is sent again has the same photos, but may have another position. It isn't stored twice.
  const storedUrls = clockIns
    .where('memberId', member.id)
    .flatMap(one => one.attachments.map(({ url }) => url))
  // One known photo is enough to count as sent again. The handler then ends without a refusal, so
  // the repeated request succeeds like the first.
  if (attachments.some(({ url }) => storedUrls.includes(url))) return
  // The member and the time come after the request's fields, so the server's values hold whatever
  // the form sends.
  clockIns.insert({ ...request, attachments, memberId: member.id, clockTime: nowText() })
})

// The work log

const workLogs = collection<Omit<WorkLogRecord, 'id'> & Owned>('workLogs', () =>
  [
    '到港区了解短倒线路，和车队长核对每日趟次。',
    '参加省区周会，汇报重点客户进展。',
    '走访三座换电站，记录排队时间和电价。',
    '陪同客户验车，完成六台牵引车交付。',
    '整理投标资料，核对车辆配置。',
    '回访老客户，确认明年的增购计划。',
    '参加新车型产品培训。',
  ].map((content, index) => ({
    memberId,
    dateBegin: `${demoDay(index + 1)} 09:00:00`,
    dateEnd: `${demoDay(index + 1)} 11:30:00`,
    workType: String(1 + (index % 5)),
    content,
    attachments: [{ url: demoPhoto('工作现场') }],
  })),
)

/**
 * Listing, opening and changing a log all go through this view, which keeps each of them to the
 * member's own logs.
 */
const ownLogs = visible(workLogs, '工作日志', isOwn)

serve(workLogList, salesForce, ({ dateBegin = '', dateEnd, ...page }, call) => {
  // Both limits compare as text, and a missing one lets everything pass. A log has to lie wholly
  // within the range: one that begins inside but ends after `dateEnd` is left out.
  const found = ownLogs(call)
    .all(one => one.dateBegin >= dateBegin && (!dateEnd || one.dateEnd <= dateEnd))
    .sort(latestBy('dateBegin'))
  return pageOf(found, page)
})

serve(workLogItem, salesForce, ({ id }, call) => ownLogs(call).need(id))

serve(addWorkLog, salesForce, ({ id, ...log }, call) => {
  refuseWrong(workLogChecks(log))
  refuseUnless(isTime(log.dateBegin) && isTime(log.dateEnd), '时间不正确')
  refuseUnless(textOf('work_log_type', log.workType), '请选择工作类型')
  // With an id, the log is looked up among the member's own before it is changed; without one,
  // `before` stays undefined and a new log is stored.
  const before = id ? ownLogs(call).need(id) : undefined
  workLogs.upsert(before, { ...log, attachments: photosToStore(log), memberId: call.member.id })
})

// The plan for tomorrow

const tomorrowPlans = collection<TomorrowPlanRow & Owned>('tomorrowPlans')

// The request is a list of cards, one for each planned visit, and each becomes a record of its
// own.
serve(tomorrowPlan, salesForce, (cards, { member }) => {
  refuseWrong(tomorrowChecks(cards))
  for (const [index, card] of cards.entries()) {
    const title = `拜访${index + 1}` // the number by which the user finds the visit
    const customer = findCustomer(salesMarket, card.customerId)
    // An unknown customer and one that the member may not change get the same refusal, which names
    // the visit by its place in the form.
    refuseUnless(customer && canModify(customer, member), `${title}的客户已不由您负责，请重新选择`, 403)
    refusePast(`${title}的拜访日期`, card.planVisitTime)
    refuseUnless(textOf('visit_type', card.visitType), '请选择拜访方式')
    // Stores the id of the customer that was found, not the one on the card.
    tomorrowPlans.insert({ ...card, customerId: customer.id, memberId: member.id })
  }
})
