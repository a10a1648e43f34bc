import { expect } from 'vitest'
import * as api from '@/api/serviceStation/checkOrder'
import { approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import type { Dice, RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { borrowOrders } from '../borrowOrder'
import { storehouses } from '../stock'
import { managerOf, managers } from '../testing'
import { checks, type Check } from './records'

const hq = person(cast.headquarters)
const { phone } = cast.stationManager
const { toAllocate } = api.checkStatus

const isManagers = ({ examinerId }: Check) => managers.some(one => one.member.id === examinerId)

/** One at a station, with its manager, who also examines. */
function someCheck({ oneOf }: Dice, matches: (task: Stored<Check>) => unknown = () => true) {
  const task = oneOf(checks.all(one => Boolean(managerOf(one.customerId!) && matches(one))))
  return { task, manager: managerOf(task.customerId!) }
}

export const randomWork: RandomWork = {
  steps: {
    'give a check to a station': dice =>
      hq(api.sureBatchCheckOrder, {
        taskCode: [dice.oneOf(checks.all(one => one.status === toAllocate)).taskCode],
        agencyName: '',
        customerId: dice.oneOf(managers).member.orgId,
      }),
    'examine a truck'(dice) {
      const { task, manager } = someCheck(dice)
      return task.examinerId === manager.member.id
        ? manager(api.startInspection, { taskCode: task.taskCode })
        : manager(api.submitDispatch, { id: task.id, type: 0, examiner: '', examinerTel: phone })
    },
    'send what was found on a truck'(dice) {
      const { task, manager } = someCheck(dice, one => one.isStart && isManagers(one))
      const usage = dice.isLucky()
        ? { toStorehouseId: storehouses.where('orgId', manager.member.orgId)[0].id }
        : {
            personalBorrowFlag: true,
            borrowIds: borrowOrders.where('memberId', manager.member.id).map(one => one.id),
          }
      return manager(api.submitElectircProblems, {
        id: task.id,
        remark: '',
        issueRecords: [...task.issueRecords, ...task.otherRecords].map(item => ({
          ...item,
          qualified: 1,
          issuePhotos: [demoPhoto(item.problemPart)],
        })),
        materialFlag: true,
        checkTaskMaterialList: task.materials.map(one => ({ ...one, quantityReal: dice.upTo(3) })),
        ...usage,
      })
    },
    'call a check off'(dice) {
      const { task, manager } = someCheck(dice, one => !one.isStart)
      return manager(api.abnormalCompletion, { id: task.id, abnormalType: 1, suggestRemark: '车辆已交付' })
    },
  },

  todos: {
    检查单({ bizNo: taskCode }, who) {
      const { examinerId, isStart } = checks.only({ taskCode })
      if (examinerId === who.member.id && !isStart) return who(api.startInspection, { taskCode })
    },
  },

  rules: {
    'a check is in approval while its request waits': () => () => {
      const isInApproval = ({ status }: Check) => api.approvalStatuses.includes(status)
      const isAsked = ({ approvalId }: Check) => approvals.get(approvalId)?.state === 'waiting'
      expect(checks.all(one => isInApproval(one) !== isAsked(one))).toEqual([])
    },
  },
}
