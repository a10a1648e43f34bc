/*
 * Keeps the members' trip plans, turns them into matters of a trip day, and plays the lists of
 * customers and suppliers to choose from. A plan starts as waiting and can be edited until it is
 * executed. Both ways to execute it, by itself when its day comes or at the member's request, go
 * through convert. Saving checks the form first, then the day, then the consent for the calendar,
 * and stores the plan last.
 */
import { pick } from 'es-toolkit'
import { maker } from '@/api/audience'
import * as api from '@/api/office/trip'
import { requestedDay } from '@server/clockIn/clocks'
import { inDays, today } from '@server/core/clock'
import { collection, outsideTransaction, type Stored } from '@server/core/database'
import { dictionarySet } from '@server/core/dictionaries'
import { finds, pageOf } from '@server/core/lists'
import type { Member } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { internationalMarket } from '@server/gcustomer/customers'
import { companies } from '@server/marketing/companies'
import { canModify } from '@server/marketing/customerBook/customers'
import { textsOf } from '@server/marketing/customerBook/views'
import { salesMarket } from '@server/marketing/salesCustomers'
import { tenantMarket } from '@server/tenantMarketing/customers'
import {
  contactAt,
  ensureDay,
  namesOf,
  newMatter,
  tripMatters,
  tripPlans,
  typeWith,
  type Plan,
} from './records'

const dictionaries = dictionarySet('trip')
dictionaries.add({ REMINDER_TYPE: { 0: '不提醒', 15: '提前15分钟', 30: '提前30分钟', 60: '提前1小时' } })
serve(api.getTripDictionary, maker, ({ dicType }) => dictionaries.get(dicType) ?? [])

const { waiting, executed } = api.tripPlanStatus
const mine = visible(tripPlans, '行程计划', (plan, { member }) => plan.memberId === member.id)
/**
 * An edit leaves the plan waiting, and no move leads back from executed, so a plan becomes a
 * matter at most once.
 */
const step = steps(tripPlans, 'status', {
  edit: [[waiting], waiting, '该计划已执行，不能修改'],
  execute: [[waiting], executed, '该计划已转为行程'],
})

export const shownPlan = ({ memberId: _owner, ...plan }: Stored<Plan>): api.TripPlan => ({
  ...plan,
  ...namesOf(plan),
  statusDesc: plan.status === waiting ? '未执行' : '已执行',
  reminderTypeDesc: dictionaries.textOf('REMINDER_TYPE', plan.reminderType) ?? '',
})

/** Makes a plan into a matter of this day, with the plan's times of the day. */
function convert(plan: Stored<Plan>, date: string) {
  // Comes first, so that an executed plan is refused before a second matter is inserted.
  step.execute(plan)
  // The day is that of the plan's owner, not of a caller, since convertDuePlans converts
  // everybody's plans. slice(10) drops the ten characters of the date and keeps the time, as in "
  // 09:00:00".
  tripMatters.insert(
    newMatter(ensureDay(plan.memberId, date), {
      ...pick(plan, [
        'matterTypeId',
        'matterSubTypeId',
        'contactName',
        'contactPhone',
        'extCode1',
        'extCode2',
        'extCode3',
        'extCode5',
      ]),
      planStartTime: date + plan.planStartTime.slice(10),
      planEndTime: date + plan.planEndTime.slice(10),
      workBrief: plan.remarks,
    }),
  )
}

/** The `autoConvertToMatter` of a plan that becomes a matter by itself when its day comes. */
const byItself = 0

/** Makes plans whose day has come into matters. No timer does so: call this before reading trip days. */
export function convertDuePlans() {
  const due = tripPlans.all(
    one => one.status === waiting && one.autoConvertToMatter === byItself && one.planTime <= today(),
  )
  // Each goes to its own day, not to today: a plan for the 3rd that is first met on the 5th
  // becomes a matter of the 3rd. Executed plans are no longer due, so calling this again adds
  // nothing for them.
  for (const plan of due) convert(plan, plan.planTime)
}

serve(api.getTripPlanDetail, maker, ({ id }, call) => shownPlan(mine(call).need(id)))
// Here the matter lands on the day that the member asks for, which may differ from the plan's.
serve(api.convertTripPlanToWorkMatters, maker, ({ id, submitDate }, call) =>
  convert(mine(call).need(id), requestedDay(submitDate)),
)

/** The users who have let the app write into their calendars. The chat platform is played: any code is a consent. */
const calendarGrants = collection<{ userId: number }>('calendarGrants')
const hasGranted = (userId: number) => Boolean(calendarGrants.find(one => one.userId === userId))
serve(api.checkFeishuCalendarAuth, maker, (_, { user }) => hasGranted(user.id))

serve(api.saveTripPlan, maker, ({ id, matterrSubTypeIdList, feishuAuthCode, submitDate, ...form }, call) => {
  const work = { ...api.noParty, ...form, matterSubTypeId: matterrSubTypeIdList[0] ?? '' }
  refuseWrong(api.tripPlanChecks(work, typeWith(work.matterTypeId)))
  // An empty choice has to stay empty: Number('') is 0, the value of byItself, and the plan would
  // convert without having been told to.
  const plan = {
    ...work,
    planTime: requestedDay(work.planStartTime),
    autoConvertToMatter: work.autoConvertToMatter === '' ? '' : Number(work.autoConvertToMatter),
  }
  // If today is the 10th, a plan for the 8th is refused in any case, but one for the 9th only if
  // the submitted day is later than the 9th.
  const isOver = plan.planTime < requestedDay(submitDate) || plan.planTime < inDays(-1) // yesterday may still be today elsewhere
  refuseUnless(!isOver, '不能计划已过去的日期')
  // The code is needed once: the grant is kept by user, and later saves find it.
  if (plan.syncToFeishu && !hasGranted(call.user.id)) {
    refuseUnless(feishuAuthCode, '请先授权飞书日历')
    // The consent stays, even if the save is refused.
    outsideTransaction(() => calendarGrants.insert({ userId: call.user.id }))
  }
  return (
    id
      ? step.edit(mine(call).need(id), plan)
      : tripPlans.insert({ ...plan, memberId: call.member.id, status: waiting })
  ).id
})

// The registers of customers and suppliers are played here.

const register: api.PartyRow[] = companies.slice(0, 24).map(({ name }, index) => ({
  attribute1: name,
  attribute2: index % 3 ? '普通客户' : '大客户',
  ...(index % 7 === 6
    ? { attribute3: '', attribute4: '', attribute5: '' }
    : {
        attribute3: contactAt(index).phone,
        attribute4: contactAt(index).name,
        attribute5: contactAt(index).position,
      }),
}))

/** The member's own customers, at home, abroad and of premises. */
const customersOf = (member: Stored<Member>): api.PartyRow[] =>
  [salesMarket, internationalMarket, tenantMarket].flatMap(market =>
    market.customers
      .all(one => canModify(one, member))
      .map(customer => {
        // The first contact stands for the customer. If there is none, the customer's own phone is
        // used, while the contact's name and position stay empty.
        const [contact] = customer.contactInfos ?? []
        return {
          attribute1: customer.name,
          attribute2: textsOf(market, customer).customerCateName,
          attribute3: contact?.phone ?? customer.phone ?? '',
          attribute4: contact?.name ?? '',
          attribute5: contact?.position ?? '',
        }
      }),
  )

const suppliers: api.Supplier[] = ['岚川车桥', '北岭动力电池', '澄湾制动系统', '泰田线束', '恒远轮胎'].map(
  (name, index) => ({
    vendorName: `${name}有限公司`,
    vendorCode: `GYS${1001 + index}`,
    telephone: contactAt(40 + index).phone,
    corporate: contactAt(40 + index).name,
    address: `浙江省宁波市北仑区汽配园路${12 + index * 8}号`,
  }),
)

serve(api.getCustomerList, maker, (query, { member }) => {
  const own = customersOf(member)
  // The member's own customers come first and hide the register's rows of the same name, so their
  // details win over the played ones.
  const names = new Set(own.map(one => one.attribute1))
  const all = [...own, ...register.filter(one => !names.has(one.attribute1))]
  const found = all.filter(one => finds(query.param, one.attribute1, one.attribute3, one.attribute4))
  // Only the rows are returned here, whereas the suppliers go out as pageOf gives them.
  return pageOf(found, query).list
})
serve(api.getSupplierList, maker, query =>
  pageOf(
    suppliers.filter(one => finds(query.name, one.vendorName, one.vendorCode)),
    query,
  ),
)
