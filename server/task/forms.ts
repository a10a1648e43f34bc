/*
 * Serves the form that creates and edits tasks, along with the task types and colleagues it
 * offers. Both ways of saving run through `taskFields`, which checks the form and resolves people,
 * parent and departments before anything is stored. Afterwards a request to confirm the date may
 * be added, which needs the stored task.
 */
import { uniqBy } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import {
  addTask,
  getTaskTypeConfig,
  getUndertakers,
  imTypes,
  taskChecks,
  taskRoles,
  updateTask,
  type TaskBody,
  type TaskRole,
} from '@/api/task'
import { isDay } from '@server/core/clock'
import { departmentOf } from '@server/core/departments'
import { isWorking, members, users } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { peopleIn } from './answers'
import { taskTypes } from './demo'
import type { Department, Task } from './kinds'
import { addItem, askForDate, changeTask, dateToConfirm, tasks, taskWith, treeOf } from './records'

serve(getTaskTypeConfig, signedIn, () => taskTypes.map(taskType => ({ taskType })))

/** The people whom the form proposes to carry a task out: for each responsible one, a colleague of his department. */
serve(getUndertakers, signedIn, ({ leaderUserIds }, call) =>
  peopleIn(leaderUserIds.split(','), call).flatMap(leaderId => {
    const { id: deptId, name: deptName } = departmentOf(members.get(leaderId)!)
    const colleague = members.find(
      one =>
        one.orgId === call.org.id && one.id !== leaderId && isWorking(one) && departmentOf(one).id === deptId,
    )
    // A responsible person without a working colleague in his department adds nothing to the
    // answer.
    if (!colleague) return []
    const { avatar } = users.get(colleague.userId)!
    return [{ id: colleague.id, name: colleague.name, userUrl: avatar, avator: avatar, deptId, deptName }]
  }),
)

/**
 * The departments in a form. The form of a stored task may lack departments or their ids: the stored ones fill the
 * gaps.
 */
function departmentsIn(
  { mainOwnerDeptIds, mainOwnerDeptNames }: TaskBody,
  before: readonly Department[] = [],
) {
  const ids = mainOwnerDeptIds.split(',')
  // An id left blank is looked up by name among the stored departments, and stays undefined if the
  // name isn't there either.
  const named = mainOwnerDeptNames.split(',').map((name, index) => ({
    id: ids[index] || before.find(one => one.name === name)?.id,
    name,
  }))
  // One blank name is enough to keep all stored departments. An empty field counts as that, since
  // splitting it gives one empty name. Stored ones come first, so they win over a form entry of
  // the same name.
  const stay = named.every(({ name }) => name) ? [] : before
  return uniqBy([...stay, ...named], ({ name }) => name).filter(({ name }) => name)
}

function taskFields(body: TaskBody, call: Call, before?: Task) {
  const { projectName, projectBelongName, projectDesc, projectSource, checkDate } = body
  const { projectStartDept, projectStartDeptName, subjectId, weight, parentId } = body
  // Ids of strangers to the organisation are dropped before the checks run, so a role filled with
  // nobody else counts as empty.
  const inRoles = taskRoles.map(role => [role, peopleIn(body[role], call)])
  const people = Object.fromEntries(inRoles) as Record<TaskRole, number[]>
  refuseWrong([
    ...taskChecks({ ...body, people }),
    [!isDay(checkDate), '请选择考核日期'],
    [weight < 0, '权重不能小于0'],
  ])
  return {
    projectName,
    projectBelongName,
    projectDesc,
    projectSource,
    checkDate,
    projectStartDept,
    projectStartDeptName,
    subjectId,
    weight,
    parentId: parentId ? taskWith(parentId, call).id : undefined,
    departments: departmentsIn(body, before?.departments),
    ...people,
  }
}

serve(addTask, signedIn, (body, call) => {
  const { id: memberId, orgId } = call.member
  // Organisation and creator come from the caller, not from the form.
  const task = tasks.insert({ ...taskFields(body, call), orgId, createdBy: memberId, starredBy: [] })
  addItem({ taskId: task.id, memberId, imType: imTypes.created, imContent: '' })
  if (body.confirmationDate) askForDate(task, memberId)
})

serve(updateTask, signedIn, ({ projectId, ...body }, call) => {
  // The right to edit is judged by the stored roles. Judged by the form, a caller could pass by
  // naming himself supervisor.
  const before = taskWith(projectId, call)
  refuseUnless(
    [before.createdBy, ...before.missionLeader, ...before.supervisor].includes(call.member.id),
    '只有任务的创建人、下达人和督办人可以编辑',
    403,
  )
  const changes = taskFields(body, call, before)
  // A parent from the task's own tree would close a loop. A task without a parent passes, since no
  // id equals undefined.
  refuseUnless(!treeOf(before).some(({ id }) => id === changes.parentId), '父任务不能是任务本身或它的子任务')
  const task = changeTask(before, changes)
  // A confirmation that is still open is asked for again after an edit, even if the form doesn't
  // call for one. An ended task gets none.
  if (!task.end && (body.confirmationDate || dateToConfirm(task.id))) askForDate(task, call.member.id)
})
