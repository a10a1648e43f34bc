/*
 * Makes the demo tasks and the messages and requests about them. `plannedTasks` crosses the plan
 * with the crews, so each organisation gets the same tasks with its own people. `demoTasks` and
 * `demoItems` both start from it and must agree on the ids, which is why these are computed and
 * not left to the store. Dates are offsets from the present day, so the tasks keep their states
 * whenever the data is made.
 */
import dayjs from 'dayjs'
import { imTypes, type ImType } from '@/api/task'
import { now, timeText } from '@server/core/clock'
import { departmentOf } from '@server/core/departments'
import { members } from '@server/core/people'
import type { Task, TaskItem } from './kinds'

export const taskTypes = ['重点工作', '会议决议', '专项改善', '日常事务'] as const

interface DemoTask {
  type: (typeof taskTypes)[number]
  desc: string
  /** The day on which it is due, in days from today. */
  due: number
  /** The position in `plan` of the task above this one. */
  under?: number
  /**
   * `ago` counts days back from today, while `due` counts forward. A task with `due` -10 and `ago`
   * 6 ended four days after its check date.
   */
  end?: { how: 'finished' | 'cancelled'; ago: number }
  /** A request that waits for a decision. */
  waits?: { imType: ImType; text: string }
  starred?: true
}

/** The tasks of every demo organisation, in all states. */
const plan: Record<string, DemoTask> = {
  三季度重点客户回访: {
    type: '重点工作',
    desc: '逐一回访保有 20 台以上的车队客户，记录车辆状况与采购计划，形成回访台账。',
    due: 12,
    starred: true,
  },
  整理重点客户名单: {
    type: '重点工作',
    desc: '从客户台账中筛出名单，核对联系人与电话。',
    due: -2,
    under: 0,
    end: { how: 'finished', ago: 3 },
  },
  上门回访并提交记录: {
    type: '重点工作',
    desc: '每天不少于两家，当天提交记录与现场照片。',
    due: 9,
    under: 0,
  },
  准备回访话术: { type: '重点工作', desc: '围绕油耗与保养费用准备三个问题。', due: 1, under: 2 },
  泰田物流车队试驾安排: {
    type: '会议决议',
    desc: '与客户确认路线、装载与时间，准备两台试驾车。',
    due: -3,
    starred: true,
    waits: { imType: imTypes.changeDate, text: '客户车队本周满负荷运输，希望改到下周试驾。' },
  },
  冬季用车提醒推送: {
    type: '日常事务',
    desc: '向全部在保客户推送低温用车注意事项。',
    due: 5,
    waits: { imType: imTypes.confirmDate, text: '' },
  },
  服务满意度改善方案: {
    type: '专项改善',
    desc: '针对等待时间长的反馈，提出三条可落地的改善措施。',
    due: 2,
    waits: { imType: imTypes.close, text: '方案已通过站内评审，三条措施均已上线。' },
  },
  配件库存盘点: {
    type: '日常事务',
    desc: '盘点常用件库存，差异逐项说明。',
    due: -10,
    end: { how: 'finished', ago: 6 },
    starred: true,
  },
  展厅灯箱更换: { type: '专项改善', desc: '更换东侧灯箱画面。', due: 20, end: { how: 'cancelled', ago: 1 } },
}

/** The people who hand out, supervise, answer for and do the work, by name. */
const crews = [
  { orgId: 11, names: ['吴志强', '赵敏', '林晓航', '马超群', '郑国栋'] },
  { orgId: 12, names: ['周宁', '王海涛', '陈立', '徐佳', '高翔'] },
  { orgId: 13, names: ['吴志强', '谢东', '吴志强', '唐志勇', '冯磊'] },
]

const day = (offset: number) => dayjs(now()).add(offset, 'day')
const text = (offset: number, hour = 9) => timeText(day(offset).hour(hour).minute(12).second(0))

const firstId = 700

const plannedTasks = () =>
  crews.flatMap(({ orgId, names }, crew) => {
    // The order of the names is kept, since the roles are read from it by position. One person may
    // fill two roles. A name that the organisation lacks makes the build fail as soon as its id is
    // read.
    const people = names.map(name => members.find(one => one.orgId === orgId && one.name === name)!)
    // The fourth task of the second crew gets 700 + 20 + 3 = 723. Each crew has room for 20 tasks;
    // a longer plan would run into the ids of the next. `under` goes through the same sum, so
    // moving a task within the plan means adjusting the positions that point to it.
    const idAt = (position: number) => firstId + crew * 20 + position
    return Object.entries(plan).map(([name, demo], position) => ({
      ...demo,
      id: idAt(position),
      parentId: demo.under === undefined ? undefined : idAt(demo.under),
      name,
      orgId,
      people,
    }))
  })

export const demoTasks = (): (Task & { id: number })[] =>
  plannedTasks().map(({ id, parentId, orgId, name, type, desc, due, end, starred, people }) => {
    const [leader, supervisor, owner, undertaker, direct] = people
    // The task starts in the leader's department, but the department that answers for it is the
    // owner's.
    const department = departmentOf(leader)
    const working = departmentOf(owner)
    return {
      id,
      orgId,
      parentId,
      createdBy: leader.id,
      projectName: name,
      projectBelongName: type,
      projectDesc: desc,
      projectSource: '提交书面总结，经督办人确认。',
      checkDate: day(due).format('YYYY-MM-DD'),
      projectStartDept: String(department.id),
      projectStartDeptName: department.name,
      departments: [{ id: String(working.id), name: working.name }],
      missionLeader: [leader.id],
      supervisor: [supervisor.id],
      mainOwner: [owner.id],
      undertakeUser: [undertaker.id],
      directOwner: [direct.id],
      starredBy: starred ? [owner.id] : [],
      subjectId: '',
      weight: 3,
      end: end && { how: end.how, date: text(-end.ago) },
    }
  })

export const demoItems = (): TaskItem[] =>
  plannedTasks().flatMap(({ id: taskId, due, waits, people: [leader, , owner, undertaker, direct] }) => {
    const item = (imType: ImType, memberId: number, imContent: string, offset: number, hour?: number) => ({
      taskId,
      memberId,
      imType,
      imContent,
      createDate: text(offset, hour),
    })
    const created = item(imTypes.created, leader.id, '', -14)
    // The hours differ so that the question comes before its answer on the same day.
    const talk = [
      item(imTypes.message, leader.id, '大家先对一下分工，有困难直接在这里说。', -13, 10),
      item(imTypes.message, undertaker.id, '收到，今天下班前给出排期。', -13, 11),
    ]
    // The leader asks for a date to be confirmed; the other requests come from the owner. A change
    // of date asks for ten days more, so a task due three days ago would move to seven days from
    // now. The others carry the date the task already has.
    const waiting = waits && {
      ...item(waits.imType, waits.imType === imTypes.confirmDate ? leader.id : owner.id, waits.text, -1),
      delayDate: day(due + (waits.imType === imTypes.changeDate ? 10 : 0)).format('YYYY-MM-DD'),
      directOwner: [direct.id],
    }
    return [created, ...talk, ...(waiting ? [waiting] : [])]
  })
