/*
 * Turns checks into to-do entries for one member. `stepOf` gives the label of the step that waits
 * for this member, or a false value, which drops the check. The remaining checks become entries
 * with a link, a deadline and, once the result is submitted, a finishing time.
 */
import dayjs from 'dayjs'
import { checkCodes, checkStatus, dispatchStatuses, proofStatuses } from '@/api/serviceStation/checkOrder'
import { approvals } from '@server/core/approvals'
import { orgs } from '@server/core/cast'
import { stationDictionaries } from '@server/core/dictionaries'
import { standingOf } from '@server/core/standing'
import { sentBackBy, todosAbout } from '@server/office/todos'
import type { Check } from './kinds'
import { checks, detailPageOf } from './records'

const { done, inApproval, toAllocate } = checkStatus
const isAtFactory = (task: Check) => task.customerId === orgs.factory.id

/**
 * A check to allocate opens the factory's list, narrowed to its code; others open their detail
 * page, with `isButton` 0 at the factory and 1 elsewhere.
 */
const pageOf = (task: Check) =>
  task.status === toAllocate
    ? `/serviceStation/newCheckOrder/factoryIndex?taskCode=${task.taskCode}`
    : `${detailPageOf(task)}&isButton=${isAtFactory(task) ? 0 : 1}`

/** The time at which the examiner has submitted the result, unless that was refused. */
const submittedAt = ({ status, approvalId }: Check) =>
  [inApproval, done].includes(status) ? approvals.get(approvalId)?.createTime : undefined

// A check is a to-do of the factory, which allocates it, then of the people who dispatch it, and then of its examiner.
todosAbout(checks, (tasks, member) => {
  const { codes } = standingOf(member)
  function stepOf(task: Check) {
    if (task.status === toAllocate) return codes.includes(checkCodes.allocate) && '待分配'
    // Belonging to the organisation is not enough: the factory needs `factoryDispatch`, a station
    // `reassign`.
    if (dispatchStatuses.includes(task.status))
      return (
        task.customerId === member.orgId &&
        codes.includes(isAtFactory(task) ? checkCodes.factoryDispatch : checkCodes.reassign) &&
        '待派工'
      )
    // `submittedAt` keeps the entry for the examiner after submission, when it counts as finished,
    // instead of letting it vanish.
    return (
      (proofStatuses.includes(task.status) || submittedAt(task)) && task.examinerId === member.id && '待检查'
    )
  }
  return tasks.flatMap(task => {
    const step = stepOf(task)
    if (!step) return []
    // Handing on and refusal both set `handedOn` and so restart the seven days: a check created on
    // the 1st and refused on the 10th is due on the 17th.
    const submitted = task.handedOn ?? task.createTime
    return {
      creatorId: task.creatorId,
      bizNo: task.taskCode,
      bizTypeDesc: '检查单',
      title: `${step}：${stationDictionaries.textOf('check_busi_type', task.busiCategory)} ${task.vin}`,
      appUrl: pageOf(task),
      submitted,
      due: dayjs(submitted).add(7, 'day'),
      finished: submittedAt(task),
      sentBack: sentBackBy(approvals.get(task.approvalId)),
    }
  })
})
