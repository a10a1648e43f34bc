/*
 * Keeps a diary of what branch heads do each day, as entries for customer visits and internal
 * affairs. Only the entries are stored; the days of a month, with their counts, status and lock,
 * are worked out from them on every request. Reading goes through `mine`, which limits callers to
 * their own entries, and then through `answerOf`, which adds the labels. Saving checks the day,
 * the times, the files and the customer before it inserts an entry or replaces one that isn't
 * locked yet.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { mapValues, range } from 'es-toolkit'
import { branchHeads } from '@/api/audience'
import * as api from '@/api/marketing/managerVisit'
import { weekday } from '@/utils/dates'
import { cast } from '@server/core/cast'
import { isDay, isWorkDay, now, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { requireFile } from '@server/core/files'
import { visible } from '@server/core/records'
import { refuseFuture, refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { customerToRead, customerWith, followMerges } from './customerBook/customers'
import { salesDictionaries, textOf } from './dictionaries'
import { leaves } from './reports/attendance'
import { salesMarket } from './salesCustomers'

// goalOf gives 1, 2 or nothing, so `goalCustomer` needs a text for both codes.
salesDictionaries.add({
  vehicleCirculateRequire: { 1: '暂无需求', 2: '三个月内', 3: '半年内', 4: '一年内' },
  managerVisitContentType: { 1: '重点工作', 2: '内部会议', 3: '团队辅导', 4: '其他事务' },
  keyTaskClassifiy: { 1: '订单推进', 2: '回款跟进', 3: '渠道建设', 4: '交付保障' },
  goalCustomer: { 1: '本月必访客户', 2: '重点攻坚客户' },
})

/**
 * What is stored for one activity. The customer's name isn't part of it but looked up when an
 * entry is read, so a renamed customer appears under his present name.
 */
interface Entry extends api.EntryContent {
  memberId: number
  visitStartTime: string
  visitEndTime: string
  modifyTime: string
}

const dateOf = (day: Dayjs) => day.format('YYYY-MM-DD')
/**
 * Gives undefined if the member has no leave on that day; callers use this both as a test and as
 * the label.
 */
const leaveReasonOn = (day: Dayjs, memberId: number) => {
  const date = dateOf(day)
  return leaves.where('memberId', memberId).find(one => one.day === date)?.reason
}

/** A customer's code in the dictionary `goalCustomer`. Every third has none. */
const goalOf = (customerId: number) => customerId % 3 || undefined

function demoEntries(): Entry[] {
  const { memberId } = cast.branchHead
  const customers = salesMarket.customers.demo(one => one.accountId === memberId)
  // Covers 1 to 44 days back, so today has no demo entry.
  const days = range(1, 45).map(back => dayjs(now()).subtract(back, 'day'))
  return days
    .filter((day, index) => isWorkDay(dateOf(day)) && index % 9 !== 5 && !leaveReasonOn(day, memberId))
    .flatMap((day, index) => {
      // Digits and colons aren't format tokens, so the time passes through `format` unchanged.
      const at = (time: string) => day.format(`YYYY-MM-DD ${time}:00`)
      const slot = (start: string, end: string) => ({
        memberId,
        visitStartTime: at(start),
        visitEndTime: at(end),
        modifyTime: at('18:10'),
      })
      // This index counts only the days that were kept, so the customers take turns without gaps.
      // The branch head must have at least one demo customer, or reading `customer.id` below would
      // throw.
      const customer = customers[index % customers.length]
      return [
        {
          ...slot('09:00', '10:30'),
          type: api.entryTypes.internal,
          contentType: 2,
          visitedRemark: index % 4 === 1 ? '' : '省区晨会，梳理本周订单与回款',
        },
        {
          ...slot('14:00', '16:00'),
          type: api.entryTypes.customer,
          customerId: customer.id,
          customerType: customer.type,
          goalCustomer: goalOf(customer.id),
          codeProv: String(customer.province),
          nameProv: customer.provinceName,
          codeCity: String(customer.city),
          nameCity: customer.cityName,
          visitedRemark: '沟通明年的车辆更新计划和换电站选址',
        },
      ]
    })
}

export const entries = collection<Entry>('managerVisitEntries', demoEntries)
const mine = visible(entries, '拜访记录', (entry, { member }) => entry.memberId === member.id)

followMerges(salesMarket, entries)

// Days aren't stored: a day's id is its date, as 20260315.
const idOf = (day: Dayjs) => Number(day.format('YYYYMMDD'))
/**
 * Both sides are compared as numbers, so a day's id may also arrive as text.
 */
const isOn = (dayId: number | string) => (entry: Entry) => idOf(dayjs(entry.visitStartTime)) === Number(dayId)

/** A day locks at noon of the next. */
const isLocked = (day: Dayjs) => !day.startOf('day').add(36, 'hour').isAfter(now())

/**
 * Labels are derived here rather than stored. An entry whose remark is missing or only spaces
 * counts as incomplete, which feeds `waitFillCount` in the month's list.
 */
const answerOf = (entry: Stored<Entry>): api.ManagerVisitEntry => ({
  ...entry,
  typeName: entry.type === api.entryTypes.customer ? '客户拜访' : '内部事务',
  customerName: salesMarket.customers.get(entry.customerId)?.name,
  completeFlag: entry.visitedRemark?.trim() ? '1' : '0',
  customerTypeName: textOf('customerType', entry.customerType),
  goalCustomerName: textOf('goalCustomer', entry.goalCustomer),
})

serve(api.getManagerList, branchHeads, ({ visitTime }, call) => {
  const first = dayjs(`${visitTime}-01`)
  refuseUnless(first.isValid(), '请选择月份')
  const days = range(first.daysInMonth()).map(nth => first.add(nth, 'day'))
  // Each day stands for its midnight, so today is included from its first moment and later days
  // are left out. The newest comes first.
  return days
    .filter(day => !day.isAfter(now()))
    .toReversed()
    .map(day => {
      const written = mine(call)
        .all(isOn(idOf(day)))
        .map(answerOf)
      const { empty, filled, locked } = api.dayStatuses
      // A day without entries stays empty even after it has locked. The status also serves as the
      // index into the three names below, so the values and the order of the names must agree.
      const status = written.length ? (isLocked(day) ? locked : filled) : empty
      const leaveName = leaveReasonOn(day, call.member.id)
      // `fillTime` is the latest change of the day: the times are texts in one format, so sorting
      // them as text puts the newest last. `weekend` is 1 for every day that isn't a workday,
      // public holidays included.
      return {
        id: idOf(day),
        visitTime: dateOf(day),
        weekendLabel: `周${weekday(day)}`,
        fillTime: written
          .map(one => one.modifyTime)
          .sort()
          .at(-1),
        customerVisitCount: written.filter(one => one.type === api.entryTypes.customer).length,
        internalAffairCount: written.filter(one => one.type === api.entryTypes.internal).length,
        waitFillCount: written.filter(one => one.completeFlag === '0').length,
        status,
        statusName: ['未填写', '已填写', '已锁定'][status],
        weekend: Number(!isWorkDay(dateOf(day))),
        leaveName,
        isLeave: Number(Boolean(leaveName)),
        canEditCustomerVisit: !isLocked(day),
      }
    })
})

serve(api.getDetailList, branchHeads, ({ id }, call) =>
  mine(call)
    .all(isOn(id))
    .sort((a, b) => a.visitStartTime.localeCompare(b.visitStartTime))
    .map(answerOf),
)

serve(api.visitManagerQuery, branchHeads, ({ id }, call) => ({ data: answerOf(mine(call).need(id)) }))

serve(api.goalLabel, branchHeads, ({ customerId }, { member }) => {
  // The customer is looked up with the caller's reading right first, so no goal is given for one
  // he may not read.
  const goalType = goalOf(customerToRead(salesMarket, customerId, member).id)
  return { data: goalType ? { goalType, goalTypeName: textOf('goalCustomer', goalType)! } : undefined }
})

// Adds an entry, or replaces one if the request names its id. All checks come before the write, so
// a refused request leaves the diary as it was.
serve(api.createVisit, branchHeads, ({ visitTimeStr, csVisitManagerDetailReq }, call) => {
  const { id, startTime, endTime, ...content } = csVisitManagerDetailReq
  const day = dayjs(visitTimeStr)
  refuseUnless(isDay(visitTimeStr), '请选择日期')
  refuseFuture('日期', visitTimeStr)
  refuseUnless(day.isSame(startTime, 'day'), '请选择开始时间')
  refuseUnless(day.isSame(endTime, 'day'), '请选择结束时间')
  // Both times lie on the same day by now, so comparing them as text is enough. Equal times pass.
  refuseUnless(startTime <= endTime, '开始时间要小于结束时间')
  refuseUnless(content.type === api.entryTypes.internal || content.customerId, '请选择客户')
  content.pictureList?.forEach(requireFile)
  // Looked up among the caller's own entries, so nobody can overwrite another's by its id.
  const before = id ? mine(call).need(id) : undefined
  // The lock is tested on the day the entry is stored under, not on the one sent; otherwise a
  // locked entry could be changed by giving it a newer date.
  refuseUnless(!before || !isLocked(dayjs(before.visitStartTime)), '该日记录已锁定，不能修改')
  const customer =
    content.type === api.entryTypes.customer ? customerWith(salesMarket, content.customerId) : undefined
  // An entry may keep a customer who has left the branch since.
  if (customer && customer.id !== before?.customerId) customerToRead(salesMarket, customer.id, call.member)

  // The fields after the spread replace what the page sent: the owner comes from the call, and the
  // goal is worked out anew. An internal entry loses any customer sent along with it.
  const entry = {
    ...content,
    customerId: customer?.id,
    goalCustomer: customer && goalOf(customer.id),
    memberId: call.member.id,
    visitStartTime: startTime,
    visitEndTime: endTime,
    modifyTime: nowText(),
  }
  // The page sends the whole entry, so all former fields are cleared.
  if (before) entries.update(before.id, { ...mapValues(before, () => undefined), ...entry })
  else entries.insert(entry)
})
