/*
 * Answers requests about a member's work matters and offers the records that a matter's form can
 * refer to. Lists, details and changes start from the caller's own matters, and a change also
 * needs the matter's day to still take clock-ins. A new matter hangs on one of the caller's day
 * records, whose id it keeps as calendarId.
 */
import { homeStations } from '@/api/audience'
import { clockOf, takesClocks } from '@/api/clockIn'
import * as api from '@/api/serviceStation/employeeManage'
import { now, nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { finds } from '@server/core/lists'
import { steps } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { plateOf } from '@server/trucks/trucks'
import { rightsCustomers } from '../myCustomer'
import { codesOf, seenOrders } from '../serviceOrder'
import { storehouses } from '../stock'
import { clockSteps, days, matters, myDays, myMatters, newMatter, subTypeNames, type Matter } from './records'

const { new: fresh, underWay, stopped } = api.matterStatus
/**
 * A restart leads to underWay even if the matter was stopped while still new, as its former status
 * isn't kept.
 */
const step = steps(matters, 'status', {
  stop: [[fresh, underWay], stopped, '该工作事项已停止'],
  restart: [[stopped], underWay, '该工作事项未停止'],
})

/**
 * memberId is taken out only to keep it from the answer.
 */
const answerOf = ({ clocks, memberId: _owner, ...matter }: Stored<Matter>): api.WorkMatterRecord => ({
  ...matter,
  subTypeNameDesc: subTypeNames(matter.subTypeName),
  scSignUpResponseList: clocks,
})

serve(api.getWorkMatterList, homeStations, ({ calendarId }, call) =>
  myMatters(call)
    .all(one => one.calendarId === Number(calendarId))
    .map(answerOf),
)
serve(api.getWorkMatterDetail, homeStations, ({ id }, call) => answerOf(myMatters(call).need(id)))

/** A matter of the caller's, which he can still change. */
function needOpenMatter(id: number | string, call: Call) {
  const matter = myMatters(call).need(id)
  // The date of the day record decides, not the matter's planned times. The day is there because
  // newMatter takes calendarId from one.
  refuseUnless(takesClocks(days.get(matter.calendarId)!.date, now()), '该日期的工作事项已不能修改')
  return matter
}

/** A matter needs its summary after its last clock-in. Without clock-ins, it needs one with any change. */
function checksOf(matter: Matter, before?: Matter) {
  if (before && !api.needsClockIns(before)) return api.unclockedChecks(matter)
  return api.matterChecks(matter, Boolean(clockOf(matter.clocks, clockSteps.MATTER.at(-1)!.id)))
}

serve(api.addWorkMatter, homeStations, ({ id, calendarId, ...form }, call) => {
  const before = id ? needOpenMatter(id, call) : undefined
  // The form wins over the stored fields, but typeName is put back and calendarId was split off
  // above, so a change moves a matter neither to another type nor to another day.
  const matter = before
    ? { ...before, ...form, typeName: before.typeName }
    : newMatter(myDays(call).need(calendarId), form)
  // The merged matter is checked, so fields that the form leaves out count with their stored
  // values.
  refuseWrong(checksOf(matter, before))
  refuseUnless(Object.hasOwn(api.workTypes, matter.typeName), '工作项类型有误')
  matters.upsert(before, matter)
  return true
})

serve(api.pauseOrRestartWorkMatter, homeStations, ({ id, status }, call) => {
  const matter = needOpenMatter(id, call)
  // The asked status is the target: stopped picks the stop step, any other value the restart step,
  // which takes stopped matters only.
  const [take, operateContent] = status === stopped ? [step.stop, '停止'] : [step.restart, '重新启动']
  take(matter, {
    operateLogDtoList: [...matter.operateLogDtoList, { operateContent, operateTime: nowText() }],
  })
})

/** By the type of a matter: the records that its form offers to refer to. */
const references = new Map<string, (param: string, call: Call) => api.WorkMatterRefRow[]>([
  [
    'CUSTOMER_VISIT',
    keyword =>
      rightsCustomers
        .filter(one => finds(keyword, one.customerName))
        .map(one => ({ attribute1: one.customerName, customerId: String(one.customerId) })),
  ],
  [
    'WAREHOUSE_MANAGEMENT',
    (keyword, { org }) =>
      storehouses
        .where('orgId', org.id)
        .filter(one => finds(keyword, one.name))
        .map(one => ({ attribute1: one.name, customerId: String(one.id) })),
  ],
  [
    'ORDER_SERVICE',
    (types, call) =>
      seenOrders(call)
        .all(one => !types || types.split(',').includes(one.type))
        .map(one => ({
          attribute1: one.orderNo,
          attribute2: codesOf(one).statusName,
          attribute3: plateOf(one.truckVin),
          attribute4: one.contactMan,
          customerId: '',
        })),
  ],
])
// param is a search word for customers and storehouses, but a comma-separated list of types for
// orders. An unknown type gets an empty list.
serve(
  api.getOrderList,
  homeStations,
  ({ type, param = '' }, call) => references.get(type)?.(param, call) ?? [],
)
