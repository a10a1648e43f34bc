/*
 * Lets a service station plan its customer visits for a month, have the plan approved and turn it
 * into visit tasks. A plan is saved, submitted and then passed, rejected or withdrawn; step guards
 * each change of status, and the approval calls back through requests to make the last three.
 * Whether a plan may still be changed depends on the calendar as well, through openMonth and
 * canChange. After approval, one request creates the tasks, and hasTasks keeps that from happening
 * twice.
 */
import dayjs from 'dayjs'
import { pick } from 'es-toolkit'
import { homeStations, serviceReaders } from '@/api/audience'
import * as api from '@/api/serviceStation/visitPlan'
import { isMobileNumber } from '@/utils/phoneNumbers'
import { approvalKind, approvals, approvalWith, canWithdraw, withdraw } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { now, nowText, thisMonth } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { latestBy, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { members, users } from '@server/core/people'
import { planningMonth } from '@server/core/planningMonth'
import { steps, visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { refusalsIn, todosAbout } from '@server/office/todos'
import { engineersOf, stations } from '@server/stations/stations'
import { myCustomers } from './myCustomer'
import { demoVisits, newTask, visitTasks } from './myVisit'

interface Plan extends Pick<
  api.StationVisitPlan,
  'planNo' | 'planDate' | 'planDetailList' | 'status' | 'createTime'
> {
  orgId: number
  /** The member who has saved the plan last, and makes its visits. */
  memberId: number
  /**
   * Missing until the first submission, then replaced by each new one. It stays after a refusal
   * and through later saves, since canChange reads the refusal from it.
   */
  approvalId?: number
  /** Whether the plan's visits have become visit tasks. */
  hasTasks?: boolean
}

const { saved, inApproval, approved, rejected, withdrawn } = api.planStatus

/**
 * Seeds one plan for this month and each of the three before. In June that is June and May
 * approved, April rejected and March withdrawn, each created on the 27th of the month before.
 * These plans have no approval, so the approved ones must have hasTasks set: the to-do below reads
 * the approval's log.
 */
export const plans = collection<Plan>('stationVisitPlans', () =>
  [approved, approved, rejected, withdrawn].map((status, ago) => {
    const month = dayjs(now()).subtract(ago, 'month')
    const created = month.subtract(1, 'month').date(27)
    const { orgId, memberId } = cast.serviceAdvisor
    return {
      orgId,
      memberId,
      status,
      planNo: orderNumber('BF', created),
      planDate: month.format('YYYY-MM'),
      planDetailList: demoVisits(memberId, month),
      createTime: created.format('YYYY-MM-DD 10:15:00'),
      hasTasks: status === approved,
    }
  }),
)
const isOurs = (plan: Plan, { org }: Call) => plan.orgId === org.id
const ours = visible(plans, '拜访计划', isOurs, plan => plan.approvalId)

/**
 * Each step names the statuses it may start from, the one it leads to and, for the user's own
 * steps, the refusal.
 */
const step = steps(plans, 'status', {
  save: [api.editableStatuses, saved, '该计划当前不能修改'],
  submit: [api.editableStatuses, inApproval, '该计划当前不能提交'],
  pass: [[inApproval], approved],
  reject: [[inApproval], rejected],
  withdraw: [[inApproval], withdrawn],
})

/**
 * The approval's data holds just the plan's id, so each callback reads the plan afresh and moves
 * its status.
 */
const requests = approvalKind<{ id: number }>('服务站拜访计划', {
  passed: ({ data }) => step.pass(plans.get(data.id)!),
  rejected: ({ data }) => step.reject(plans.get(data.id)!),
  withdrawn({ data }) {
    const plan = plans.get(data.id)!
    refuseUnlessOpen(plan.planDate) // a plan withdrawn later couldn't be submitted again
    step.withdraw(plan)
  },
})

/** The month that can be planned today, if any. */
const openMonth = () => planningMonth(api.planningDay)
/**
 * Tells two cases apart: no month is open at all, or another month than the given one is.
 */
function refuseUnlessOpen(month: string) {
  const open = openMonth()
  refuseUnless(open, api.planningIsClosed)
  refuseUnless(month === open, `当前只能填写${open}的拜访计划`)
}
/**
 * Looks at plans of any status, so a rejected or withdrawn plan still occupies its month.
 */
const planOf = (month: string, call: Call) =>
  plans.find(plan => plan.planDate === month && isOurs(plan, call))

/** Whether a plan can be changed. One that was refused late can be corrected until the next month can be planned. */
const canChange = ({ planDate, approvalId }: Plan) =>
  openMonth()
    ? planDate === openMonth()
    : planDate === thisMonth() && approvals.get(approvalId)?.state === 'rejected'
/**
 * Shared by the to-do, the button and the request that creates the tasks, so all three agree.
 */
const awaitsTasks = ({ status, hasTasks }: Plan) => status === approved && !hasTasks

todosAbout(plans, (some, member) =>
  some
    .filter(plan => awaitsTasks(plan) && plan.memberId === member.id)
    .map(({ planNo, planDate, approvalId }) => ({
      bizNo: planNo,
      bizTypeDesc: '拜访计划',
      title: `${planDate} 拜访计划已通过，请创建拜访任务`,
      appUrl: '/serviceStation/visitPlan/list',
      submitted: approvalWith(approvalId).log.at(-1)!.time,
    })),
)

// Yields the approval's id only while the plan can be changed; a refusal that can no longer be
// corrected drops out.
refusalsIn(
  plans,
  plan => canChange(plan) && plan.approvalId,
  () => '/serviceStation/visitPlan/list',
)

const answerOf = (plan: Stored<Plan>): api.StationVisitPlan => ({
  ...pick(plan, ['id', 'planNo', 'planDate', 'planDetailList', 'status', 'createTime']),
  statusName: api.planStatusNames.text(plan.status),
  customerNum: plan.planDetailList.length,
})

function rowOf(plan: Stored<Plan>, call: Call): api.PlanRow {
  // Editing and withdrawing need both the right time and the right state; creating tasks depends
  // on the state alone.
  const buttons: [boolean, api.PlanAction, string][] = [
    [canChange(plan) && step.save.isPossible(plan), 'EDIT', '编辑'],
    [canChange(plan) && canWithdraw(plan.approvalId, call.member), 'WITHDRAW', '撤回'],
    [awaitsTasks(plan), 'CREATE_TASK', '创建拜访任务'],
  ]
  return {
    ...answerOf(plan),
    buttonList: buttons
      .filter(([isOffered]) => isOffered && isOurs(plan, call))
      .map(([, handleKey, name]) => ({ handleKey, name })),
  }
}

const refuseMore = ({ length }: unknown[], { limit, refusal }: typeof api.planLimits.visits) =>
  refuseUnless(length <= limit, refusal)

/** Refuses a wrong visit. One that was planned before stays, also if nobody looks after its customer any more. */
function refuseWrongVisit(visit: api.StationVisitItem, month: string, { org }: Call, before?: Plan) {
  // Completeness comes first, as the later checks rely on it: planDate is read without a guard.
  refuseUnless(api.isComplete(visit), '请完善拜访客户的信息')
  // Being planned before waives only the customer check; date, visitors and phone numbers are
  // checked again. A customer that isn't found has no member and so is refused unless planned
  // before.
  const isPlanned = before?.planDetailList.some(one => one.visitCustomerId === visit.visitCustomerId)
  refuseUnless(
    isPlanned || members.get(myCustomers.get(visit.visitCustomerId)?.memberId)?.orgId === org.id,
    `${visit.visitTeamName ?? '该车队'}不在本站的客户中`,
  )
  // The month is a prefix of the date: 2024-06-12 fits 2024-06, while 2024-07-01 is refused.
  refuseUnless(visit.planDate!.startsWith(month), '拜访日期不在计划月份内')
  refuseMore(visit.visitorAccountList, api.planLimits.visitors)
  refuseUnless(
    visit.visitorAccountList.every(one => isMobileNumber(one.accountPhone)),
    '请输入正确的手机号格式！',
  )
  refuseMore(visit.assistAccountList, api.planLimits.helpers)
}

serve(api.queryVisitPlanList, homeStations, ({ status, ...page }, call) => {
  const found = ours(call).all(plan => !status || plan.status === status)
  return pageOf(found.sort(latestBy('planDate')), page, plan => rowOf(plan, call))
})
serve(api.queryVisitPlanDetail, serviceReaders, ({ id }, call) => answerOf(ours.readableBy(call).need(id)))
// Answers with a full date, the 20th, in the open month or else in the current one.
serve(api.queryPlanDate, homeStations, () => ({
  planDate: `${openMonth() ?? thisMonth()}-20`,
}))

serve(api.saveVisitPlan, homeStations, ({ id, planDate, planDetailList }, call) => {
  const before = id ? ours(call).need(id) : undefined
  // An existing plan keeps its month; the planDate sent along counts for new plans only.
  const month = before?.planDate ?? planDate
  // For an existing plan that can't be changed, this call is sure to refuse, and picks the fitting
  // message. A plan refused late passes canChange and skips it, though its month is no longer
  // open.
  if (!before || !canChange(before)) refuseUnlessOpen(month)
  refuseUnless(planDetailList.length, '至少要一条客户拜访！')
  refuseMore(planDetailList, api.planLimits.visits)
  for (const visit of planDetailList) refuseWrongVisit(visit, month, call, before)
  const content = { planDetailList, memberId: call.member.id }
  if (before) return { id: step.save(before, content).id }
  // Keeps a station to one plan a month. The check is for new plans only, as an existing one would
  // find itself.
  refuseUnless(!planOf(month, call), '当前月份计划已存在')
  const plan = {
    ...content,
    orgId: call.org.id,
    planDate,
    status: saved,
    planNo: orderNumber('BF'),
    createTime: nowText(),
  }
  return { id: plans.insert(plan).id }
})

serve(api.submitVisitPlanApprove, homeStations, ({ id }, call) => {
  const plan = step.submit(ours(call).need(id))
  // The plan still points to its previous approval here, so one refused late passes. Storing the
  // new approvalId before this check would hide that refusal.
  if (!canChange(plan)) refuseUnlessOpen(plan.planDate)
  const title = `${call.org.name} ${plan.planDate} 拜访计划`
  const approval = requests.start({
    title,
    applicant: call.member,
    steps: { 主管审批: ['主管'] },
    data: { id },
    appUrl: `/serviceStation/visitPlan/detail?id=${id}`,
  })
  plans.update(id, { approvalId: approval.id })
})

// Only asks the approval to withdraw; the plan's status changes in the withdrawn callback above,
// which refuses once the month is closed.
serve(
  api.withdrawVisitPlan,
  homeStations,
  ({ id }, call) => void withdraw(ours(call).need(id).approvalId, call.member),
)

serve(api.createVisitTask, homeStations, ({ id }, call) => {
  const plan = ours(call).need(id)
  refuseUnless(awaitsTasks(plan), '该计划当前不能创建拜访任务')
  // The tasks go to the member who saved the plan last, who need not be the caller.
  plans.update(id, { hasTasks: true })
  for (const visit of plan.planDetailList) visitTasks.insert(newTask(plan.memberId, visit))
})

serve(api.getIntentFranchiseeList, homeStations, () =>
  stations.all(one => one.type === 'FRANCHISEE').map(({ id, name }) => ({ code: id, name })),
)
// accountId is the engineer's own id, while the phone number comes from the linked user, which
// must exist.
serve(api.getEmployeeGroups, homeStations, ({ franchiseeId, ...page }) =>
  pageOf(engineersOf(franchiseeId), page, ({ id, name, userId }) => ({
    accountId: id,
    accountName: name,
    accountPhone: users.get(userId)!.phone,
  })),
)
