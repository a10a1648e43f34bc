import { groupBy, omit } from 'es-toolkit'
import { expect } from 'vitest'
import * as api from '@/api/serviceStation/employeeManage'
import * as visits from '@/api/serviceStation/visitPlan'
import { cast } from '@server/core/cast'
import { thisMonth, today } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { planningMonth } from '@server/core/planningMonth'
import { idIn, requestIn, waitsWhileAsked, ways, type Dice, type RandomWork } from '@server/randomWork'
import { myCustomers, policies, rightsCustomers } from '@server/serviceStation/myCustomer'
import { visitTasks } from '@server/serviceStation/myVisit'
import { plans } from '@server/serviceStation/visitPlan'
import { person } from '@server/testing'
import { makeUpClocks } from './makeUp'
import { matters } from './records'
import { voices } from './voices'

/**
 * Each entry is a function that sends a request as that person, and also carries his member
 * record.
 */
const staff = [cast.serviceAdvisor, cast.stationManager, cast.engineer].map(person)
/**
 * The result is asserted to exist, which holds for records from someOf, as it keeps only those
 * with an owner in staff.
 */
const ownerOf = ({ memberId }: { memberId: number }) => staff.find(one => one.member.id === memberId)!
/** One of the latest records of the `staff`. */
const someOf = <T extends { memberId: number }>({ oneOf }: Dice, records: { all(): T[] }, latest = 4) =>
  oneOf(records.all().filter(ownerOf).slice(-latest))
const first = { pageNum: 1, pageSize: 20 }

const { saved, departed, visiting, ended, cancelled } = visits.taskStatus
/**
 * The saved status of a plan is renamed to draft here because saved already stands for that of a
 * visit task.
 */
const { inApproval, approved, rejected, withdrawn, saved: draft } = visits.planStatus

/**
 * Makes one step of a visit per call: saved leads to departure, departed to arrival, and any other
 * status to the request that ends the visit. The random step and the to-do for a visit both use
 * it.
 */
function goOnWithVisit({ id: taskId, status }: { id: number; status: number }, who: (typeof staff)[number]) {
  const step = { taskId, longitude: 120.08, latitude: 30.32, photoList: [demoPhoto('现场')] }
  if (status === saved) return who(visits.goVisit, step)
  if (status === departed) return who(visits.reachVisit, step)
  return who(visits.endVisit, { ...step, contentType: visits.visitResults.demand, content: '增购两台' })
}

async function planVisits(dice: Dice) {
  const who = dice.oneOf(staff)
  // Outside the planning days there is no planning month, and the current one is used.
  const month = planningMonth(visits.planningDay) ?? thisMonth()
  // Only the first page of 20 plans is searched. If none is for the month, the request below goes
  // out without an id and with the status of a new plan.
  const plan = (await who(visits.queryVisitPlanList, first)).list.find(one => one.planDate === month)
  const fleet = dice.oneOf((await who(visits.queryPlanCustomerlist, first)).list)
  const visit = {
    visitCustomerId: fleet.id,
    visitTeamId: fleet.carTeamId,
    visitTeamName: fleet.carTeamName,
    visitorAccountList: [{ accountName: '张建军', accountPhone: '13857160021', accountPosition: '车队长' }],
    assistAccountList: [],
    planDate: `${month}-20`,
    visitContent: '冬季保养',
  }
  // The new visit goes in front and the list is cut at the limit, so a full plan loses its last
  // visit instead of growing too long.
  return who(visits.saveVisitPlan, {
    id: plan?.id,
    status: plan?.status ?? visits.planStatus.new,
    planDate: month,
    planDetailList: [visit, ...(plan?.planDetailList ?? [])].slice(0, visits.planLimits.visits.limit),
  })
}

export const randomWork: RandomWork = {
  steps: {
    'add a customer of his own at the station': dice =>
      dice.oneOf(staff)(visits.addMyCustomer, {
        rigthsCustomerId: dice.oneOf(rightsCustomers).customerId,
        strategyId: dice.oneOf(policies).id,
      }),
    'remove a customer of his own at the station'(dice) {
      const customer = someOf(dice, myCustomers)
      return ownerOf(customer)(visits.deleteMyCustomer, { id: customer.id })
    },
    "plan a station's visits": planVisits,
    "go on with a station's plan"(dice) {
      // Picks from the latest two plans instead of the usual four, so that the same plan is more
      // likely to get through several steps.
      const plan = someOf(dice, plans, 2)
      // An approved plan gets its visit tasks and one in approval is withdrawn. The rest, such as
      // drafts and rejected or withdrawn plans, are submitted.
      const operation =
        plan.status === approved
          ? visits.createVisitTask
          : plan.status === inApproval
            ? visits.withdrawVisitPlan
            : visits.submitVisitPlanApprove
      return ownerOf(plan)(operation, { id: plan.id })
    },
    "go on with a station's visit"(dice) {
      const task = someOf(dice, visitTasks)
      const who = ownerOf(task)
      return dice.isLucky(0.1) ? who(visits.cancelMyVisit, { id: task.id }) : goOnWithVisit(task, who)
    },
    async 'make a matter of a planned visit'(dice) {
      const who = dice.oneOf(staff)
      // The list also holds plans that are already executed. Picking one of those tries the
      // refusal of the execute step.
      const { list = [] } = await who(api.getVisitPlanList, { visitPlanTime: thisMonth() })
      return who(api.visitPlanToWorkMatter, { customerVisitPlanId: dice.oneOf(list).id })
    },
    'plan a visit of his own': dice =>
      dice.oneOf(staff)(api.addVisitPlan, {
        visitPlanTime: thisMonth(),
        visitType: 'CARE',
        customerType: 'FLEET',
        customerName: dice.oneOf(rightsCustomers).customerName,
        customerId: String(dice.oneOf(rightsCustomers).customerId),
        visitMethods: 'ON_SITE',
        visitRole: '车队长',
        contacts: '张建军',
        contactsPhone: '13857160021',
      }),
    async 'add a matter to a day, or change one'(dice) {
      const who = dice.oneOf(staff)
      const { id: calendarId } = await who(api.initCalendar, {})
      // The last three matters of this member are the candidates for a change. The other branch
      // sends only the day's id, which makes a new matter.
      const known = matters.all(one => one.memberId === who.member.id).slice(-3)
      return who(api.addWorkMatter, {
        ...(dice.isLucky() ? { calendarId } : omit(dice.oneOf(known), ['operateLogDtoList'])),
        typeName: 'MEETING',
        subTypeName: 'MORNING_MEETING',
        extCode2: '晨会',
        planStartTime: `${today()} 08:30:00`,
        planEndTime: `${today()} 09:00:00`,
      })
    },
    'stop a matter, or go on with it'(dice) {
      const { id, memberId, status } = someOf(dice, matters)
      const { underWay, stopped } = api.matterStatus
      // Asks for the opposite state: a stopped matter is to go on, and one with any other status
      // is to stop.
      return ownerOf({ memberId })(api.pauseOrRestartWorkMatter, {
        id,
        status: status === stopped ? underWay : stopped,
      })
    },
    async 'sum up a day at the station'(dice) {
      const who = dice.oneOf(staff)
      const { id: calendarId = 0 } = await who(api.initCalendar, {})
      const questions = await who(api.getWorkSummaryConfig)
      // Each question gets the same text. One with options also gets the value of its first
      // option, one without them an empty value.
      return who(api.addWorkSummary, {
        calendarId,
        itemList: questions.map(({ id: questionId, questionText, answerList }) => ({
          questionId,
          questionText,
          answerText: '完成两台保养',
          answerValue: answerList[0]?.answerValue ?? '',
          status: 0,
        })),
      })
    },
    "enter a customer's voice"(dice) {
      // The matter may be no visit or may have its voice already, and addCustomerSound refuses
      // both.
      const matter = someOf(dice, matters)
      return ownerOf(matter)(api.addCustomerSound, {
        id: matter.id,
        customerSound: 1,
        soundType: '5',
        productType: '',
        needHelp: 0,
        visitContent: '爬坡时高压报警',
        soundAttachmentUrls: [],
      })
    },
  },

  rules: {
    'a forgotten clock is in approval while its request waits': waitsWhileAsked(
      makeUpClocks,
      'approvalId',
      one => one.status === api.makeUpStatus.waiting,
    ),
    "a station's plan is in approval while its request waits": waitsWhileAsked(
      plans,
      'approvalId',
      one => one.status === inApproval,
    ),
    'a station has one plan for a month, which goes its way': () => {
      // The check is made once and shared by the calls of the function returned below. Approved
      // has no way on, while a rejected or withdrawn plan can become a draft or go into approval
      // again.
      const check = ways(plans, 'status', {
        [draft]: [inApproval],
        [inApproval]: [approved, rejected, withdrawn],
        [rejected]: [draft, inApproval],
        [withdrawn]: [draft, inApproval],
      })()
      return () => {
        check()
        // Grouped by station and month together, as different stations may plan the same month.
        // Comparing the doubled groups with an empty list makes a failure show the plans
        // concerned.
        const months = Object.values(groupBy(plans.all(), one => `${one.orgId} ${one.planDate}`))
        expect(months.filter(some => some.length > 1)).toEqual([])
      }
    },
    "a station's visit goes its way": ways(visitTasks, 'status', {
      [saved]: [departed, cancelled],
      [departed]: [visiting],
      [visiting]: [ended],
    }),
    'a voice is that of one visit, whose owner has entered it': () => () => {
      // The list of owners must be exactly one member long, so this fails if no matter has the
      // voice's workId, if two share it, or if another member owns the matter.
      for (const { workId, memberId } of voices.all())
        expect(matters.all(one => one.workId === workId).map(one => one.memberId)).toEqual([memberId])
    },
  },

  todos: {
    async 补卡申请({ appUrl }, who) {
      const asked = await who(api.getCompensateCardDetail, { id: idIn(appUrl) })
      return who(api.submitCompensateCard, { ...asked, area: asked.city })
    },
    // Here bizNo leads to the approval request, and the plan is found by its approvalId. The 拜访计划
    // to-do below carries the plan's own number instead.
    服务站拜访计划: ({ bizNo }, who) =>
      who(visits.submitVisitPlanApprove, { id: plans.only({ approvalId: requestIn(bizNo) }).id }),
    拜访任务: ({ bizNo: taskNo }, who) => goOnWithVisit(visitTasks.only({ taskNo }), who),
    拜访计划: ({ bizNo: planNo }, who) => who(visits.createVisitTask, { id: plans.only({ planNo }).id }),
  },
}
