/*
 * Handles the talk about a task and the requests to close, cancel, reopen or reschedule it. A
 * request is stored undecided by `addIm` and changes nothing until `approveIm` passes it; then
 * `effects` says what becomes of the task. Confirming a date goes its own way, with changes taken
 * from the decision itself. When a decision ends the task, the requests still open are rejected
 * with it.
 */
import { uniq, without } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import {
  addIm,
  approveIm,
  getImList,
  getProjectLeader,
  imStatuses,
  imTypes,
  taskRoles,
  type DateConfirmation,
  type ImType,
} from '@/api/task'
import { isDay } from '@server/core/clock'
import { push, pushOutcome } from '@server/core/push'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { itemAnswer, memberWith, peopleIn } from './answers'
import type { Task, TaskItem } from './kinds'
import {
  addItem,
  askForDate,
  changeTask,
  dateToConfirm,
  isUndecided,
  itemsOf,
  pageOfTask,
  settle,
  taskItems,
  tasks,
  taskWith,
} from './records'

serve(getImList, signedIn, ({ projectId }, call) => ({
  list: itemsOf(taskWith(projectId, call).id)
    .filter(({ imType }) => imType === imTypes.message)
    .map(itemAnswer),
}))

/**
 * Somebody with several roles appears several times, so callers remove the repeats.
 */
const peopleOf = (task: Task) => taskRoles.flatMap(role => task[role])

/** The caller comes first, since the page leaves the first person out of a message to everybody. */
serve(getProjectLeader, signedIn, ({ projectId }, call) => {
  const task = taskWith(projectId, call)
  return { list: uniq([call.member.id, ...peopleOf(task)]).map(memberWith) }
})

type Effect = (task: Task, item: TaskItem) => Partial<Task>

/** Ends a task at the time of the request, so that a slow decision makes no task late. */
const end =
  (how: 'finished' | 'cancelled'): Effect =>
  (_, { createDate }) => ({ end: { how, date: createDate } })

/** The changes of a task when a request about it is passed. */
const effects: Partial<Record<ImType, Effect>> = {
  [imTypes.close]: end('finished'),
  [imTypes.cancel]: end('cancelled'),
  [imTypes.changeDate]: ({ checkDate }, { delayDate }) => ({ checkDate: delayDate || checkDate }),
  // A request without a new date keeps the old one. Clearing `end` is what opens the task again.
  [imTypes.reopen]: ({ checkDate }, { delayDate }) => ({ checkDate: delayDate || checkDate, end: undefined }),
}

function effectOf(imType: ImType, task: Task) {
  // Types without an effect, such as messages and date confirmations, can't be sent in as
  // requests.
  const effect = effects[imType]
  refuseUnless(effect, '不支持该申请')
  refuseUnless(!task.end || imType === imTypes.reopen, '任务已结束，只能重开')
  return effect
}

serve(addIm, signedIn, (item, call) => {
  const task = taskWith(item.bizId, call)
  const said = { taskId: task.id, memberId: call.member.id, imContent: item.imContent }
  // The list of mentioned accounts tells a message from a request. Being mentioned isn't enough
  // for a push: the person also needs a role in the task.
  if ('imAccountIds' in item) {
    addItem({ ...said, imType: imTypes.message })
    const mentioned = new Set(item.imAccountIds.split(',').map(Number))
    for (const id of uniq(peopleOf(task)))
      if (mentioned.has(id))
        push(id, task.projectName, `${call.member.name}：${item.imContent}`, pageOfTask(task))
    return
  }
  effectOf(item.imType, task) // refuses requests that this task doesn't allow
  refuseUnless(item.imContent.trim(), '请填写申请说明或原因！')
  refuseUnless(!item.delayDate || isDay(item.delayDate), '请选择日期')
  addItem({ ...said, imType: item.imType, delayDate: item.delayDate })
})

/** Everybody who may see a task can confirm its date. The first supervisor decides everything else. */
serve(approveIm, signedIn, (decision, call) => {
  const item = taskItems.get(decision.imId)
  refuseUnless(item, '任务已修改，请核对后再审批', 409)
  const task = taskWith(item.taskId, call)
  refuseUnless(isUndecided(item), '该申请已处理', 409)
  const { imStatus } = decision
  let remark = decision.imContent

  if (item.imType === imTypes.confirmDate) {
    const { delayDate, directOwnerList = [], applyImContent } = decision as DateConfirmation
    refuseUnless(!delayDate || isDay(delayDate), '请选择日期')
    const people = directOwnerList.map(({ leaderUserId }) => leaderUserId)
    changeTask(task, { checkDate: delayDate || task.checkDate, directOwner: peopleIn(people, call) })
    remark = applyImContent
  } else if (task.supervisor[0] !== call.member.id) {
    // The first supervisor is compared by id, so a task without supervisors has nobody who can
    // decide its requests.
    throw new Refusal('只有任务的督办人可以审批', 403)
  } else if (imStatus === imStatuses.passed) {
    // The request is tested again, because the task may have ended since it was made. The new date
    // comes from the stored request, not from the decision.
    const changed = changeTask(task, effectOf(item.imType, task)(task, item))
    // An open confirmation refers to the task before this change, so it is asked for anew with the
    // changed one.
    if (dateToConfirm(task.id)) askForDate(changed, call.member.id)
  }

  // This comes after the checks, so a refused decision leaves the request open. It also has to
  // come before the search for open requests below, which would otherwise reject the one just
  // passed.
  settle(item, call.member.id, imStatus, remark)
  const tellsApplicant = ({ imType }: TaskItem) => imType !== imTypes.confirmDate
  if (tellsApplicant(item))
    pushOutcome(
      item.memberId,
      '任务审批',
      task.projectName,
      imStatus === imStatuses.passed,
      pageOfTask(task),
      remark,
    )
  // `task` still shows the state before the decision. Going on takes a task that was running then
  // and has an end now.
  if (task.end || !tasks.get(task.id)!.end) return
  const others = itemsOf(task.id).filter(isUndecided)
  for (const other of others) settle(other, call.member.id, imStatuses.rejected, '任务已结束')
  // Each applicant is told once, however many requests he had open. The one whose request ended
  // the task has already received its outcome.
  for (const id of without(uniq(others.filter(tellsApplicant).map(one => one.memberId)), item.memberId))
    push(id, '任务审批', `${task.projectName} 已结束`, pageOfTask(task))
})
