import dayjs from 'dayjs'
import { imStatuses, imTypes } from '@/api/task'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { decidedAs, todoSources } from '@server/office/todos'
import type { Task } from './kinds'
import { isAssigned, isUndecided, itemsOf, numberOf, pageOfTask, taskItems, tasks } from './records'

const about = (task: Stored<Task>) => ({
  bizNo: numberOf(task.id),
  title: task.projectName,
  appUrl: pageOfTask(task),
})

/** The tasks of the people who carry them out, and who also confirm the dates. */
const tasksOf = (member: Stored<Member>) =>
  tasks
    .all(task => isAssigned(task, member.id))
    .filter(task => task.end?.how !== 'cancelled')
    .map(task => ({
      ...about(task),
      bizTypeDesc: '任务',
      creatorId: task.createdBy,
      submitted: task.handedOn?.[member.id] ?? itemsOf(task.id)[0].createDate,
      due: dayjs(task.checkDate).endOf('day'),
      finished: task.end?.date,
    }))

const decisionsOf = (member: Stored<Member>) =>
  taskItems
    .all(item => (isUndecided(item) || item.decided !== undefined) && item.imType !== imTypes.confirmDate)
    .flatMap(({ taskId, memberId, createDate, decided }) => {
      const task = tasks.get(taskId)!
      if ((decided?.memberId ?? task.supervisor[0]) !== member.id) return []
      return {
        ...about(task),
        bizTypeDesc: '任务审批',
        creatorId: memberId,
        submitted: createDate,
        finished: decided?.at,
        outcome: decided?.imStatus && decidedAs(decided.imStatus === imStatuses.passed),
      }
    })

todoSources.push(tasksOf, decisionsOf)
