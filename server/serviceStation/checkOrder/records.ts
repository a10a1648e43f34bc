/*
 * Holds the stored checks together with their labels, demo records, approvals, visibility rule and
 * operation log. Submitting a result starts an approval, whose id the caller stores as
 * `approvalId`; when that approval is decided or withdrawn, its handler writes the next status
 * back to `checks`. Parts stay reserved through `holds` while a check is in approval and leave the
 * stock once completion passes. The handlers refer to `checks` and `log`, which are declared
 * further down, so they can run only after the module has loaded that far.
 */
import { factory } from '@/api/audience'
import {
  checkCategories,
  checkStaff,
  checkStatus,
  isOutbound,
  notStarted,
  powerTypes,
  purposes,
  repair,
  type IssueRecord,
} from '@/api/serviceStation/checkOrder'
import { approvalKind, backdate, seedsWithRequests } from '@server/core/approvals'
import { cast, orgs, type Actor } from '@server/core/cast'
import { inDays } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { qualityDepartmentId } from '@server/core/departments'
import { stationDictionaries } from '@server/core/dictionaries'
import { demoPhoto } from '@server/core/files'
import { operationLog } from '@server/core/operationLog'
import { hasRole, members, nameOf } from '@server/core/people'
import { visible } from '@server/core/records'
import { isIn } from '@server/core/serve'
import { demoVin } from '@server/trucks/trucks'
import { holders } from '../stock'
import { demoTime } from '../demoTime'
import { demoCheckCode, demoCheckId, demoChecks, qualityHead, type DemoCheck } from './cast'
import type { Check } from './kinds'
import { useUpParts } from './usage'

const categories = {
  [checkCategories.outbound]: '出库检查',
  [checkCategories.preDelivery]: '预验收',
  [checkCategories.shipping]: '发运检查',
  [checkCategories.patrol]: '新巡检',
  [checkCategories.antirust]: '防锈运转',
  [checkCategories.storePatrol]: '库存巡检',
  [checkCategories.factoryPatrol]: '厂内巡检',
  [checkCategories.charging]: '充电维护',
  [checkCategories.special]: '专项排查',
}
const powerNames = {
  [powerTypes.fuel]: '燃油',
  [powerTypes.electric]: '电动',
  [powerTypes.hydrogen]: '氢燃料',
}

// Two label sets share the same category numbers. `qa_busi_category` copies the general names and
// then overrides two of them, so `preDelivery` reads 预验收 in `check_busi_type` but 交机 here. The
// overrides must come after the spread, or the general names would win.
stationDictionaries.add({
  check_busi_type: categories,
  check_power_type: powerNames,
  qa_busi_category: {
    ...categories,
    [checkCategories.preDelivery]: '交机',
    [checkCategories.antirust]: '防锈',
  },
  qa_busi_type: powerNames,
  qa_app_status: {
    [notStarted]: '待处理',
    [checkStatus.dispatched]: '检查中',
    [checkStatus.done]: '已完工',
    [checkStatus.inApproval]: '完工-审批中',
    [checkStatus.abnormalInApproval]: '异常完工-审批中',
    [checkStatus.abnormal]: '异常完工',
    [checkStatus.toAllocate]: '待分配',
    [checkStatus.rejected]: '完工审批-已驳回',
    [checkStatus.abnormalRejected]: '异常完工-已驳回',
    [checkStatus.repairDispatched]: '维修中',
  },
  qa_examine_result: {
    [repair.onTheSpot]: '自行不报单维修',
    [repair.byStation]: '服务站维修',
    [repair.byOwnOrder]: '自行报单维修',
  },
  sys_setting: { delivery_check: String(qualityDepartmentId(orgs.factory.id)) },
})

/**
 * Numbers the rows upwards from `firstId`: three rows from 1 get the ids 1, 2 and 3, and the list
 * from 101 starts at 101. Submitted results are matched to their items by this id, so ids must
 * stay distinct within a list.
 */
const items = (firstId: number, ...rows: [problemPart: string, checkName: string][]): IssueRecord[] =>
  rows.map(([problemPart, checkName], index) => ({
    id: firstId + index,
    checkItemId: firstId + index,
    problemPart,
    checkName,
    issuePhotos: [],
    dealPhotos: [],
  }))

/** The fields of a new check of a category. */
export function checkPlan(busiCategory: number) {
  // Outbound checks start without parts and costs. `usageOf` later walks these lists and not the
  // form, so an empty list here means that such a check never records usage from the form.
  const usesParts = !isOutbound(busiCategory)
  return {
    busiCategory,
    isStart: 0,
    deliveryCheckFlag: busiCategory === checkCategories.shipping ? 1 : 0,
    issueRecords: items(
      1,
      ['驾驶室', '漆面无划伤，玻璃与灯具完好'],
      ['底盘', '管路无渗漏，紧固件无松动'],
      ['动力电池', '绝缘正常，电量不低于 50%'],
    ),
    otherRecords:
      busiCategory === checkCategories.preDelivery ? [] : items(101, ['随车附件', '工具、充电枪与资料齐全']),
    materials: usesParts ? [3, 7].map(materialId => ({ materialId, purpose: purposes.borrowed })) : [],
    costs: usesParts
      ? [
          { id: 1, costName: '检查工时费', cost: 120 },
          { id: 2, costName: '补电费', cost: 60 },
        ]
      : [],
    borrowIds: [],
  }
}

/** Who decides about results: the head of quality, or headquarters where he has examined the truck himself. */
const deciderFor = (examinerId: number) =>
  members.find(one => hasRole(one, '质量主管') && one.id !== examinerId)?.id ?? 'factoryService'

/**
 * The path ends in a query string already, so callers append further parameters with `&`, as in
 * `&isButton=0`.
 */
export const detailPageOf = ({ busiCategory, taskCode }: Pick<Check, 'busiCategory' | 'taskCode'>) =>
  `/serviceStation/newCheckOrder/${isOutbound(busiCategory) ? 'out' : 'pre'}Detail?id=${taskCode}`

/**
 * Declares an approval with the statuses that follow from it, and returns the function that asks for it and returns its
 * id.
 */
function checkApproval(name: string, passed: number, rejected: number) {
  // The approval carries the status and refusal reason from before the request, as the check
  // itself is overwritten on submission and could not supply them on withdrawal.
  const kind = approvalKind<{ id: number; before: number; rejectedReason?: string }>(`${name}审批`, {
    passed(approval) {
      // Once this status is written, the check's `holds` no longer count, because the holder below
      // reads only checks in approval. The parts are therefore not both reserved and taken when
      // `useUpParts` runs next.
      const task = checks.update(approval.data.id, { status: passed })
      if (passed === checkStatus.done) useUpParts(task)
      log(task.id, approval.log.at(-1)!, '审批通过')
    },
    rejected(approval) {
      const decision = approval.log.at(-1)!
      // An empty comment also falls back to the default text, because `||` and not `??` is used.
      const rejectedReason = decision.comment || '审批未通过'
      // The decision time goes into `handedOn`, from which the to-do list counts its deadline, so
      // a refusal gives the examiner a fresh period.
      checks.update(approval.data.id, { status: rejected, rejectedReason, handedOn: decision.time })
      log(approval.data.id, decision, '审批驳回', { remark: rejectedReason })
    },
    // Puts back what the check had before the request. A refused check that was submitted again
    // and then withdrawn is refused once more, with its earlier reason, although submitting had
    // cleared it.
    withdrawn: ({ data: { id, before: status, rejectedReason } }) =>
      void checks.update(id, { status, rejectedReason }),
  })
  // Needs the check as it was before submission, since `before` is read from its current status.
  // Call it before the new status is written; otherwise a withdrawal would return the check to the
  // approval status.
  return (
    task: Pick<Stored<Check>, 'id' | 'taskCode' | 'vin' | 'busiCategory' | 'status' | 'rejectedReason'>,
    memberId: number,
  ): number =>
    kind.start({
      title: `${name} ${task.taskCode} ${task.vin}`,
      applicant: members.get(memberId)!,
      steps: { 质量审批: [deciderFor(memberId)] },
      data: { id: task.id, before: task.status, rejectedReason: task.rejectedReason },
      appUrl: `${detailPageOf(task)}&isButton=0`,
    }).id
}
/**
 * Passing this approval leads to `done`, the one outcome that uses up parts. The approval for
 * calling off below ends in `abnormal` and leaves the stock untouched.
 */
export const askToComplete = checkApproval('检查单完工', checkStatus.done, checkStatus.rejected)
export const askToCallOff = checkApproval(
  '检查单异常完工',
  checkStatus.abnormal,
  checkStatus.abnormalRejected,
)

/**
 * Builds one demo check from its row in `demoChecks`; the position in that list varies the rest.
 * An outbound check at index 4 gets truck number 104, headquarters as creator (4 % 3 is 1) and a
 * delivery planned in 3 days (3 + 4 % 4).
 */
function demoCheck(name: DemoCheck, index: number): Stored<Check> {
  const [category, status, person, isStart = 0]: readonly [number, number, Actor?, number?] = demoChecks[name]
  const plan = checkPlan(category)
  const head = { id: demoCheckId(name), taskCode: demoCheckCode(name) }
  // These statuses imply that a result has been submitted, so their items are shown as qualified
  // and with a photo.
  const hasProof = [checkStatus.done, checkStatus.inApproval, checkStatus.rejected].includes(status)
  const withProof = (list: IssueRecord[]) =>
    hasProof
      ? list.map(item => ({ ...item, qualified: 1, issuePhotos: [demoPhoto(item.problemPart)] }))
      : list
  // Outbound checks count from 100 and the others from 200, so two demo checks get different truck
  // numbers as long as there are fewer than 101 of them.
  const vin = demoVin((isOutbound(category) ? 100 : 200) + index)
  // The item lists must follow `...plan`, or the plain ones would replace those with proof. A
  // check in approval gets a real approval, started as if from `dispatched`, so withdrawing it
  // leads back there; its row must name a person, who becomes the applicant.
  return {
    ...plan,
    ...head,
    status,
    isStart,
    vin,
    customerId: person?.orgId,
    examinerId: status === checkStatus.toDispatch ? undefined : person?.memberId,
    creatorId: (index % 3 ? cast.headquarters : qualityHead).memberId,
    createTime: demoTime(index),
    issueRecords: withProof(plan.issueRecords),
    otherRecords: withProof(plan.otherRecords),
    accountManager: cast.salesperson.name,
    accountManagerTel: cast.salesperson.phone,
    truckAddress: '杭州市余杭区良渚中转库 B 区',
    deliveryAddress: '杭州市萧山区临江物流园',
    plannedDeliveryDate: inDays(3 + (index % 4)),
    ...(status === checkStatus.rejected && { rejectedReason: '底盘照片不清晰，请重新拍摄' }),
    ...(status === checkStatus.abnormal && { abnormalType: 1, suggestRemark: '车辆已提前交付' }),
    ...(status === checkStatus.inApproval && {
      approvalId: backdate(
        askToComplete({ ...plan, ...head, vin, status: checkStatus.dispatched }, person!.memberId),
        demoTime(index),
      ),
    }),
  }
}

const demoNames = Object.keys(demoChecks) as DemoCheck[]
export const checks = collection<Check>('checkTasks', (): Check[] => demoNames.map(demoCheck))
// Creating the demo checks also starts an approval for each one that is in approval.
seedsWithRequests.push(checks)

// A reservation ends through the status alone: `holds` stays on the record but is ignored after
// approval, refusal or withdrawal. Demo checks have no `holds`, hence the empty default.
holders.push(() =>
  checks.all(task => task.status === checkStatus.inApproval).flatMap(task => task.holds ?? []),
)

/**
 * After a station or the factory hands a check on, `customerId` names the new organisation and
 * `handedOnById` the former one, so both still see it. The factory sees every check, but its
 * members too must belong to `checkStaff`.
 */
export const seenChecks = visible(
  checks,
  '检查单',
  (task, call) =>
    isIn(checkStaff, call) &&
    ([task.customerId, task.handedOnById].includes(call.org.id) || isIn(factory, call)),
  task => task.approvalId,
)

/**
 * Reading a log entry requires that the caller can read its check. The initial entries cover the
 * demo checks alone, recognised by their ids.
 */
export const log = operationLog(
  'CHECK_TASK',
  (id, call): unknown => seenChecks.readableBy(call).need(id),
  () =>
    checks
      .all(({ id }) => demoNames.map(demoCheckId).includes(id))
      .map(({ id, createTime, creatorId }) => ({
        busiId: id,
        operateTime: createTime,
        operatorName: nameOf(creatorId),
        operateContent: '创建检查单',
      })),
)
