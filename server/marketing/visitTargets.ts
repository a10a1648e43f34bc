/*
 * Keeps each salesperson's monthly targets: a scene customer, some of his fleet customers and a
 * number of trucks. Adding and modifying share `checkedTarget`, which turns what was sent into a
 * record that may be stored. Modifying and deleting also go through `countChange`, which limits
 * the changes of a member's month. Two hooks on the sales market keep the stored customer ids
 * right when customers are merged or handed on.
 */
import { isEqual, sumBy, uniq, without } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { customerCates, type Id } from '@/api/customerBook'
import {
  mostTargets,
  noChangesLeft,
  targetChecks,
  visitTargetAdd,
  visitTargetDel,
  visitTargetList,
  visitTargetModify,
  type TargetSave,
} from '@/api/marketing/dailyWork'
import { isSame } from '@/utils/form'
import { cast } from '@server/core/cast'
import { inMonths, thisMonth } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { canModify, customerWith } from './customerBook/customers'
import { textsOf } from './customerBook/views'
import { demoCustomersOf } from './demoWork'
import { isOf, monthOf, visitCountOf } from './monthPlans/plans'
import { isCount } from './monthPlans/saving'
import { salesMarket } from './salesCustomers'
import { salesVisits } from './salesVisits'

/**
 * `customerId` is a scene customer and `fleetIds` are fleet customers without duplicates. Months
 * are compared as text, so they must all have the format of `thisMonth()`.
 */
interface Target {
  memberId: number
  month: string
  customerId: number
  carNum: number
  fleetIds: number[]
}

export const visitTargets = collection<Target>('visitTargets', () => {
  const customers = demoCustomersOf(cast.salesperson)
  const fleetsOf = (id: number) => customers.filter(one => one.sceneCustomerId === id).map(one => one.id)
  // The demo needs a scene customer with at least one fleet, because `checkedTarget` would refuse
  // a target without any.
  const scene = customers.find(one => fleetsOf(one.id).length)!
  const target = { memberId: cast.salesperson.memberId, customerId: scene.id, fleetIds: fleetsOf(scene.id) }
  return [
    { ...target, month: thisMonth(), carNum: 12 },
    { ...target, month: inMonths(-1), carNum: 8 },
  ]
})

/** The changes of the targets, one for each edit, replacement and deletion. */
const changes = collection<{ memberId: number; month: string }>('visitTargetChanges')
/**
 * Edits and deletions of one member's month share this limit. After one edit and one deletion, a
 * third change is refused.
 */
const maxChangeNum = 2

/**
 * Limits listing, modifying and deleting to the targets of the calling member.
 */
const mine = visible(visitTargets, '目标客户', (one, { member }) => one.memberId === member.id)

// The remaining customer may already be in the list: merging 5 into 7 turns [5, 7] into [7, 7],
// which `uniq` reduces to [7].
salesMarket.onMerge.push((fromId, intoId) => {
  for (const { id, fleetIds } of visitTargets.all(one => one.fleetIds.includes(fromId)))
    visitTargets.update(id, { fleetIds: uniq(fleetIds.map(one => (one === fromId ? intoId : one))) })
})

// Past months stay as they were. From this month on, the former owner loses the whole target if
// its scene customer was handed on, or else just the fleet in question. Neither uses up one of his
// changes.
salesMarket.onHandOn.push((customerId, formerId) => {
  for (const target of visitTargets.all(one => one.month >= thisMonth() && one.memberId === formerId)) {
    if (target.customerId === customerId) visitTargets.remove(target.id)
    else if (target.fleetIds.includes(customerId))
      visitTargets.update(target.id, { fleetIds: without(target.fleetIds, customerId) })
  }
})

/** The member's own customer. The refusal names him, since many are sent together. */
function ownCustomer(id: Id, member: Stored<Member>) {
  const customer = customerWith(salesMarket, id)
  refuseUnless(canModify(customer, member), `${customer.name}已不由您负责，请更换或移除`, 403)
  return customer
}

/**
 * `ownId` is the target being modified. Leaving it out of `others` lets a target keep its own
 * scene customer, while a second target for the same customer and month is refused.
 */
function checkedTarget(save: TargetSave, month: string, member: Stored<Member>, ownId?: number) {
  refuseWrong(targetChecks(save))
  const scene = ownCustomer(save.customerId, member)
  const fleets = save.sonCustomerId.map(id => ownCustomer(id, member))
  const others = visitTargets.all(one => isOf(member.id, month)(one) && one.id !== ownId)
  refuseWrong([
    [!isCount(save.carNum), '目标台数应为不小于0的整数'],
    [!isSame(scene.customerCate, customerCates.scene), '目标客户应为场景客户'],
    [!fleets.length || fleets.some(one => !isSame(one.customerCate, customerCates.fleet)), '请选择车队客户'],
    [others.some(one => one.customerId === scene.id), `${scene.name}已是该月的目标客户`],
  ])
  // The number of trucks may arrive as text and is stored as a number. A fleet that was sent twice
  // is stored once.
  return { customerId: scene.id, carNum: Number(save.carNum), fleetIds: uniq(fleets.map(one => one.id)) }
}

/**
 * The current month can still be changed.
 */
const checkMonth = (month: string) => refuseUnless(month >= thisMonth(), '不能修改已过去月份的目标')

/** Notes a change of a month's targets, unless the month is over or has had all its changes. */
function countChange({ memberId, month }: Target) {
  // Both refusals come before the insert, so a refused attempt uses up no change. With two changes
  // noted, 2 < 2 fails and the third is refused.
  checkMonth(month)
  refuseUnless(changes.all(isOf(memberId, month)).length < maxChangeNum, noChangesLeft)
  changes.insert({ memberId, month })
}

/** A target with its fleets sorted, since their order is no change. */
const withSortedFleets = (target: Target) => ({ ...target, fleetIds: target.fleetIds.toSorted() })

serve(visitTargetList, salesForce, ({ targetTime }, call) => {
  const month = monthOf(targetTime)
  const targets = mine(call).all(one => one.month === month)
  return {
    customerNum: targets.length,
    carNum: sumBy(targets, one => one.carNum),
    changeNum: changes.all(isOf(call.member.id, month)).length,
    maxChangeNum,
    dataList: targets.map(target => ({
      id: target.id,
      customerId: target.customerId,
      customerName: customerWith(salesMarket, target.customerId).name,
      carNum: target.carNum,
      sonCustomerList: target.fleetIds.map(customerId => {
        const fleet = customerWith(salesMarket, customerId)
        const visitNum = visitCountOf(salesVisits, target, customerId)
        return {
          customerId,
          customerName: fleet.name,
          customerType: textsOf(salesMarket, fleet).typeName,
          visitNum,
        }
      }),
    })),
  }
})

serve(visitTargetAdd, salesForce, ({ targetTime, dataList }, { member }) => {
  const month = monthOf(targetTime)
  checkMonth(month)
  refuseWrong([
    [!dataList.length, '最少要保留一个目标客户'],
    [dataList.length > mostTargets, `最多只能添加${mostTargets}个客户`],
  ])
  // Each row is stored before the next is checked, so two rows with the same scene customer in one
  // request meet the duplicate check too. Adding isn't counted as a change.
  for (const save of dataList)
    visitTargets.insert({ memberId: member.id, month, ...checkedTarget(save, month, member) })
})

serve(visitTargetModify, salesForce, (save, call) => {
  const target = mine(call).need(save.id)
  const changed = { ...target, ...checkedTarget(save, target.month, call.member, target.id) }
  // Saving without a real difference ends here and costs no change. Fleets [3, 5] sent back as [5,
  // 3] count as equal.
  if (isEqual(withSortedFleets(target), withSortedFleets(changed))) return
  // Must come before the update, since it refuses past months and months without changes left.
  countChange(target)
  visitTargets.update(target.id, changed)
})

serve(visitTargetDel, salesForce, ({ id }, call) => {
  const target = mine(call).need(id)
  countChange(target)
  visitTargets.remove(target.id)
})
