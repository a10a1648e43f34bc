/*
 * Keeps the planned station visits of each member and moves them through departure, arrival and
 * result. Lookups by the endpoints go through `mine`, changes of status go through `step`, and
 * each step stores its place, time and photos under its own key on the task. `answerOf` turns a
 * stored task into what the pages show. The same tasks also feed the to-do list, where the stored
 * end time marks a visit as finished.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { homeStations } from '@/api/audience'
import * as api from '@/api/serviceStation/visitPlan'
import { cast, orgs } from '@server/core/cast'
import { atMostNow, now, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { dueFirst, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { steps, visible } from '@server/core/records'
import { refuseOffMap, refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { todoSources } from '@server/office/todos'
import { myCustomers, shownCustomer } from './myCustomer'

/**
 * `memberId` is the owner, by whom tasks are found. `start`, `reach` and `end` stay absent until
 * their step is taken.
 */
type Task = Pick<api.VisitTask, 'taskNo' | 'status' | 'createTime' | 'start' | 'reach' | 'end'> & {
  memberId: number
  visitPlanDetail: api.StationVisitItem
}

const { saved, departed, visiting, ended, cancelled } = api.taskStatus

/**
 * The task number is derived from `createTime`, so whoever passes an older time gets a number that
 * fits it. Without one, the time of the call is used for both.
 */
export const newTask = (
  memberId: number,
  visitPlanDetail: api.StationVisitItem,
  createTime = nowText(),
): Task => ({
  memberId,
  visitPlanDetail,
  createTime,
  taskNo: orderNumber('RW', createTime),
  status: saved,
})

/** A planned visit to each of the member's demo customers. */
export const demoVisits = (memberId: number, month: Dayjs): api.StationVisitItem[] =>
  myCustomers
    .demo(one => one.memberId === memberId)
    .map(shownCustomer)
    .map(fleet => ({
      visitCustomerId: fleet.id,
      visitTeamId: fleet.carTeamId,
      visitTeamName: fleet.carTeamName,
      visitTeamCaptainName: fleet.captainName,
      visitTeamCaptainPhone: fleet.captainPhone,
      addressDetail: fleet.rightsAddress,
      visitorAccountList: [
        { accountName: fleet.captainName, accountPhone: fleet.captainPhone, accountPosition: '车队长' },
      ],
      assistAccountList: [
        {
          accountId: cast.engineer.memberId,
          accountName: cast.engineer.name,
          accountPhone: cast.engineer.phone,
          franchiseeName: orgs.dealer.name,
        },
      ],
      planDate: month.format('YYYY-MM-20'),
      visitContent: '了解车辆运行情况，沟通保养安排和配件需求',
    }))

export const visitTasks = collection<Task>('stationVisitTasks', () =>
  [
    [ended, ended, cancelled],
    [visiting, departed, saved],
  ].flatMap((statuses, index) => {
    // The first row of statuses belongs to last month and the second to this month: index 0
    // subtracts one month, index 1 none.
    const month = dayjs(now()).subtract(1 - index, 'month')
    const { memberId } = cast.serviceAdvisor
    // The day is limited here and each step's time again below, since a day that is not later than
    // now can still have an hour that is.
    const day = atMostNow(month.format('YYYY-MM-20')).slice(0, 10)
    const stepAt = (time: string, photo: string) => ({
      longitude: 120.27,
      latitude: 30.18,
      time: atMostNow(`${day} ${time}:00`),
      photoList: [demoPhoto(photo)],
    })
    return demoVisits(memberId, month).map((visit, place) => {
      // Visits and statuses are paired by position, so each row needs as many statuses as the
      // service advisor has demo customers.
      const status = statuses[place]
      // The comparison relies on the numbers of the statuses rising from departed to ended.
      // Cancelled is ruled out by itself, so that its number plays no part and a cancelled visit
      // gets no steps.
      const hasReached = (step: number) => status >= step && status !== cancelled
      // Spreading `false` adds no key, so a step that was not reached is absent rather than empty.
      // A visiting task, for example, gets `start` and `reach` but no `end`.
      return {
        ...newTask(memberId, visit, month.subtract(1, 'month').format('YYYY-MM-28 09:00:00')),
        status,
        ...(hasReached(departed) && { start: { ...stepAt('08:40', ''), photoList: [] } }),
        ...(hasReached(visiting) && { reach: stepAt('09:25', '车队门口') }),
        ...(hasReached(ended) && {
          end: {
            ...stepAt('11:10', '拜访现场'),
            contentType: api.visitResults.partsPurchase,
            content: '计划下月集中采购制动片和滤芯',
          },
        }),
      }
    })
  }),
)
const isOpen = ({ status }: Task) => status !== ended && status !== cancelled

const mine = visible(visitTasks, '拜访任务', ({ memberId }, { member }) => memberId === member.id)

/**
 * Each entry names the statuses a step may start from, the status it leads to and the message of
 * refusal. The one way through is saved, departed, visiting, ended, and cancelling is possible
 * just before departure.
 */
const step = steps(visitTasks, 'status', {
  cancel: [[saved], cancelled, '该任务当前不能取消'],
  go: [[saved], departed, '该任务当前不能出发'],
  reach: [[departed], visiting, '该任务当前不能到达'],
  end: [[visiting], ended, '该任务当前不能结束'],
})

/**
 * The owner's id is taken off before the task goes out. Some fields of the plan are repeated at
 * the top level, with `planDate` renamed to `visitDate`.
 */
function answerOf({ memberId: _owner, ...task }: Stored<Task>): api.VisitTask {
  const { visitTeamName, visitTeamCaptainName, visitTeamCaptainPhone, planDate } = task.visitPlanDetail
  return {
    ...task,
    visitTeamName,
    visitTeamCaptainName,
    visitTeamCaptainPhone,
    statusName: api.taskStatusNames.text(task.status),
    visitType: 1,
    visitTypeName: '计划拜访',
    taskTypeName: '车队拜访',
    visitDate: planDate,
  }
}

/** Where and when a step of a visit is taken, and its photos. */
function stepNow({
  longitude,
  latitude,
  photoList = [],
}: Omit<api.VisitStep, 'time' | 'photoList'> & { photoList?: string[] }) {
  // Runs before the step is built, so coordinates that it refuses are not stored.
  refuseOffMap(longitude, latitude)
  // The time comes from the server's clock, not from the form. Photos default to an empty list
  // because departure does not demand them.
  return { longitude, latitude, photoList, time: nowText() }
}

serve(api.getMyVisitList, homeStations, ({ status, ...page }, call) => {
  // An absent or empty status keeps all of the member's tasks. `Number` lets the filter arrive as
  // text.
  const found = mine(call).all(task => !status || task.status === Number(status))
  return pageOf(
    dueFirst(found, isOpen, one => one.visitPlanDetail.planDate!),
    page,
    answerOf,
  )
})
serve(api.getVisitDetail, homeStations, ({ id }, call) => answerOf(mine(call).need(id)))
serve(api.cancelMyVisit, homeStations, ({ id }, call) => void step.cancel(mine(call).need(id)))
serve(
  api.goVisit,
  homeStations,
  (form, call) => void step.go(mine(call).need(form.taskId), { start: stepNow(form) }),
)

// Arrival needs at least one photo, which is checked before the task is looked up.
serve(api.reachVisit, homeStations, (form, call) => {
  refuseUnless(form.photoList.length, '请上传到达地图片')
  step.reach(mine(call).need(form.taskId), { reach: stepNow(form) })
})

serve(api.endVisit, homeStations, ({ contentType, content, ...form }, call) => {
  // The kind of result must be one of the listed values and the text must hold more than blanks.
  // Trimming serves the check alone: the content is stored as it was typed.
  refuseUnless(Object.values(api.visitResults).includes(contentType) && content.trim(), '请输入拜访结果')
  refuseUnless(form.photoList.length, '请上传拜访结果图片')
  // The result is stored inside `end`, beside the place, time and photos of the same step.
  step.end(mine(call).need(form.taskId), { end: { ...stepNow(form), contentType, content } })
})

// Ended visits stay in the source with `finished` set, while cancelled ones drop out. A visit
// planned for 2030-03-20 is due at the end of that day, not at its beginning.
todoSources.push(member =>
  visitTasks
    .all(task => task.memberId === member.id && task.status !== cancelled)
    .map(({ id, taskNo, visitPlanDetail, createTime, end }) => ({
      bizNo: taskNo,
      bizTypeDesc: '拜访任务',
      title: `拜访${visitPlanDetail.visitTeamName}`,
      appUrl: `/serviceStation/myVisit/detail?id=${id}`,
      submitted: createTime,
      due: dayjs(visitPlanDetail.planDate).endOf('day'),
      finished: end?.time,
    })),
)
