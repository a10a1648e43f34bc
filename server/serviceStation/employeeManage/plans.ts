/*
 * Keeps the monthly visit plans of each member and turns a plan into a customer visit among the
 * work matters. A plan starts as waiting, and the execute step marks it as executed. The matter
 * made from it lands on the member's record for today, which ensureDay creates if it is missing.
 */
import dayjs from 'dayjs'
import { homeStations } from '@/api/audience'
import * as api from '@/api/serviceStation/employeeManage'
import { inMonths, now, nowText, thisMonth, timeText, today } from '@server/core/clock'
import { collection } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { demoStaff, policies, rightsCustomers } from '../myCustomer'
import { ensureDay, matters, newMatter, subTypeNames } from './records'

// A person's own visit plans, each of which becomes a matter once.

type Plan = Omit<api.StaffVisitPlan, 'id' | 'subTypeNameDesc'> & { memberId: number }
const { waiting, executed } = api.staffPlanStatus

/**
 * Indexes 0 and 1 fall in last month, 2 to 4 in this one. Plans 0 and 2 are executed and 1, 3 and
 * 4 wait, so each member has an expired waiting plan (1) and two that can still become matters.
 */
const plans = collection<Plan>('staffVisitPlans', () =>
  demoStaff.flatMap(({ memberId }) =>
    rightsCustomers.slice(0, 5).map(({ customerId, customerName }, index) => ({
      memberId,
      customerName,
      customerId: String(customerId),
      visitPlanNo: orderNumber('JH'),
      visitPlanTime: inMonths(index < 2 ? -1 : 0),
      status: index % 2 || index === 4 ? waiting : executed,
      visitType: index % 2 ? 'FOLLOW_UP' : 'CARE',
      customerType: 'FLEET',
      visitMethods: 'ON_SITE',
      visitRole: '车队长',
      contacts: policies[index].captainName,
      contactsPhone: policies[index].captainPhone,
    })),
  ),
)
const myPlans = visible(plans, '拜访计划', (plan, { member }) => plan.memberId === member.id)
const { execute } = steps(plans, 'status', { execute: [[waiting], executed, '该计划已转为日程'] })
/**
 * Months are compared as text, which works because the year comes first and the month has two
 * digits: 2031-09 sorts before 2031-10.
 */
const isPast = (month: string) => month < thisMonth()

serve(api.getVisitPlanList, homeStations, ({ visitPlanTime }, call) => ({
  list: myPlans(call)
    .all(one => one.visitPlanTime === visitPlanTime)
    .map(plan => ({ ...plan, subTypeNameDesc: subTypeNames(plan.visitType) })),
}))

serve(api.addVisitPlan, homeStations, (plan, { member }) => {
  refuseWrong(api.planChecks(plan))
  // The pattern is tested first, since isPast tells nothing about text of another shape. The
  // current month is still allowed.
  refuseUnless(/^\d{4}-\d\d$/.test(plan.visitPlanTime) && !isPast(plan.visitPlanTime), '不能计划已过去的月份')
  // The plan is spread first, so that the owner, number and status set here win over values from
  // the request.
  plans.insert({ ...plan, memberId: member.id, visitPlanNo: orderNumber('JH'), status: waiting })
})

serve(api.visitPlanToWorkMatter, homeStations, ({ customerVisitPlanId }, call) => {
  const plan = execute(myPlans(call).need(customerVisitPlanId))
  refuseUnless(!isPast(plan.visitPlanTime), '该计划已过期')
  // The matter starts now and is planned for two hours, whatever month the plan names.
  matters.insert(
    newMatter(ensureDay(plan.memberId, today()), {
      typeName: 'CUSTOMER_VISIT',
      subTypeName: plan.visitType,
      extCode1: plan.customerName,
      customerId: plan.customerId,
      extCode2: plan.contacts,
      extCode3: plan.visitRole,
      extCode4: plan.contactsPhone,
      visitMethods: plan.visitMethods,
      planStartTime: nowText(),
      planEndTime: timeText(dayjs(now()).add(2, 'hour')),
    }),
  )
})
