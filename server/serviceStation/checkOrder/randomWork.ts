/*
 * Supplies random requests about checks, an action for their to-dos, and rules that the records
 * must keep throughout. A step picks a check and a member who leads at its place, and sends a
 * request with partly random content. Conditions in the steps favour checks for which the request
 * makes sense, but many leave room for a refusal. The rules read `checks` directly and don't
 * depend on which steps have run.
 */
import { expect } from 'vitest'
import * as api from '@/api/serviceStation/checkOrder'
import { cast } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { waitsWhileAsked, type Dice, type RandomWork } from '@server/randomWork'
import { users } from '@server/core/people'
import { person } from '@server/testing'
import { borrowOrders } from '../borrowOrder'
import { storehouses } from '../stock'
import { managers } from '../testing'
import type { Check } from './kinds'
import { checks } from './records'

const hq = person(cast.headquarters)
const { toAllocate } = api.checkStatus

/**
 * Members who can both lead and examine. `someCheck` searches them by organisation, `isOurs` by
 * member.
 */
const examiners = [...managers, hq]
const isOurs = ({ examinerId }: Check) => examiners.some(one => one.member.id === examinerId)

/** A check at a station or the factory, with somebody who leads there, and also examines. */
function someCheck({ oneOf }: Dice, matches: (task: Stored<Check>) => unknown = () => true) {
  const leaderOf = ({ customerId }: Check) => examiners.find(one => one.member.orgId === customerId)
  // Takes only checks whose place has a leader here, so the `!` below holds. A check still to be
  // allocated has no place and never comes up. Without `matches`, a check in any status may be
  // drawn.
  const task = oneOf(checks.all(one => Boolean(leaderOf(one) && matches(one))))
  return { task, manager: leaderOf(task)! }
}

/**
 * A right item gets just a photo, a wrong one also the defect and its repair by a station, with
 * proof. When `isRight` is true the last spread adds nothing.
 */
const withResult = (item: api.IssueRecord, isRight = true) => ({
  ...item,
  qualified: Number(isRight),
  issuePhotos: [demoPhoto(item.problemPart)],
  ...(!isRight && {
    isHandle: api.repair.byStation,
    problemDesc: '管路渗漏',
    repairDesc: '更换管路',
    dealPhotos: [demoPhoto('修复')],
  }),
})

export const randomWork: RandomWork = {
  steps: {
    'give a check to a station': dice =>
      hq(api.sureBatchCheckOrder, {
        orgExtId: 13,
        taskCode: [dice.oneOf(checks.all(one => one.status === toAllocate)).taskCode],
        agencyName: '',
        customerId: dice.oneOf(managers).member.orgId,
      }),
    'take a check from a station': dice =>
      hq(api.cancelAllocation, {
        taskCode: someCheck(dice, one => api.dispatchStatuses.includes(one.status)).task.taskCode,
      }),
    'have a truck examined before it leaves': dice =>
      hq(api.addCheck, {
        vin: dice.oneOf(checks.all()).vin,
        category: dice.oneOf([api.checkCategories.outbound, api.checkCategories.shipping]),
      }),
    'start a check, or name its examiner'(dice) {
      const { task, manager } = someCheck(dice)
      // A manager who is the examiner mostly starts the check. Otherwise he names himself, with
      // type 0 if nobody was named before and 1 if somebody was.
      return task.examinerId === manager.member.id && !dice.isLucky(0.2)
        ? manager(dice.oneOf([api.startInspection, api.startCheck]), { taskCode: task.taskCode })
        : manager(api.submitDispatch, {
            id: task.id,
            type: Number(task.examinerId !== undefined),
            examiner: '',
            examinerTel: users.get(manager.member.userId)!.phone,
          })
    },
    'send somebody of a station to a truck'(dice) {
      // No condition on category or status, so this also draws checks that `submitFactoryDispatch`
      // refuses, such as any that isn't a patrol.
      const { task, manager } = someCheck(dice)
      const examinerTel = users.get(manager.member.userId)!.phone
      return hq(api.submitFactoryDispatch, { id: task.id, type: 0, examiner: '', examinerTel })
    },
    'send what was found on a truck'(dice) {
      const { task, manager } = someCheck(dice, one => one.isStart && isOurs(one))
      // The parts come either from the first store of the manager's organisation or from his own
      // borrow orders. The store's id is undefined where the organisation has none.
      const usage = dice.isLucky()
        ? { toStorehouseId: storehouses.where('orgId', manager.member.orgId)[0]?.id }
        : {
            personalBorrowFlag: true,
            borrowIds: borrowOrders.where('memberId', manager.member.id).map(one => one.id),
          }
      // The items are passed through a function of one argument. Given to `map` directly,
      // `withResult` would take the index as `isRight`, and the first item, with index 0, would
      // turn out defective.
      return manager(api.submitElectircProblems, {
        id: task.id,
        remark: '',
        issueRecords: [...task.issueRecords, ...task.otherRecords].map(item => withResult(item)),
        materialFlag: task.materials.length > 0,
        checkTaskMaterialList: task.materials.map(one => ({ ...one, quantityReal: dice.upTo(3) })),
        ...usage,
      })
    },
    'leave a repair to a station'(dice) {
      // The first item (index 0) is made defective and the others right, so there is always a
      // repair to leave to somebody, provided that the check has items.
      const { task, manager } = someCheck(dice, one => one.isStart && isOurs(one))
      // Drawn from all managers, so it can be the station that already has the check.
      const { orgId: serviceStationId } = dice.oneOf(managers).member
      return manager(api.subMitCheck, {
        id: task.id,
        issueRecords: [...task.issueRecords, ...task.otherRecords].map((item, index) =>
          withResult(item, index > 0),
        ),
        serviceMethod: dice.oneOf(['' as const, api.serviceMethods.comingOut]),
        serviceStationId,
        agencyName: '',
        checkOrderNo: api.isOutbound(task.busiCategory) ? task.taskCode : undefined,
      })
    },
    'stop examining a truck'(dice) {
      const { task, manager } = someCheck(dice, one => one.isStart)
      return manager(api.cancelCheck, { taskCode: task.taskCode })
    },
    'take back what was found on a truck'(dice) {
      const { task, manager } = someCheck(dice, one => api.approvalStatuses.includes(one.status))
      return manager(api.withdrawCheck, { checkId: task.id })
    },
    'call a check off'(dice) {
      const { task, manager } = someCheck(dice, one => !one.isStart)
      return manager(api.abnormalCompletion, { id: task.id, abnormalType: 1, suggestRemark: '车辆已交付' })
    },
  },

  todos: {
    检查单({ bizNo: taskCode }, who) {
      // Acts only for the examiner of a check that hasn't started. For anybody else's to-do it
      // returns nothing.
      const { examinerId, isStart } = checks.only({ taskCode })
      if (examinerId === who.member.id && !isStart) return who(api.startInspection, { taskCode })
    },
  },

  rules: {
    'a check that goes on has somebody who examines, and a place': () => () => {
      const goesOn = ({ status }: Check) => api.proofStatuses.includes(status)
      expect(checks.all(one => goesOn(one) && !one.examinerId)).toEqual([])
      // Lists the checks where both sides are equal: waiting for allocation yet with a place, or
      // past it without one. None may exist.
      expect(checks.all(one => (one.status === toAllocate) === Boolean(one.customerId))).toEqual([])
    },
    'a truck waits for one check of each kind before it leaves': () => () => {
      const isOpen = ({ status, busiCategory }: Check) =>
        api.isOutbound(busiCategory) && status !== api.checkStatus.done && status !== api.checkStatus.abnormal
      // Joins category and truck into one key. Two open checks of one category for the same truck
      // give the same key, so the set would be smaller than the list.
      const open = checks.all(isOpen).map(one => `${one.busiCategory} ${one.vin}`)
      expect(new Set(open).size).toBe(open.length)
    },
    'a check is in approval while its request waits': waitsWhileAsked(checks, 'approvalId', one =>
      api.approvalStatuses.includes(one.status),
    ),
  },
}
