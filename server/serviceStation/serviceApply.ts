/*
 * Keeps the applications that a service station makes to the factory about a service order: for an
 * outing, or for parts bought outside and fees conceded. A draft is saved, then submitted, which
 * starts an approval request; the outcome of that request, not the station's call, moves the
 * application out of review. The application and its request point at each other by id, and both
 * must stay in step. Every change of status goes through one table of allowed steps, and station
 * users reach only what belongs to their own organisation.
 */
import { pick } from 'es-toolkit'
import { maker, stationManagers, withCode } from '@/api/audience'
import { pseudoSources } from '@/api/serviceStation/cost'
import * as api from '@/api/serviceStation/serviceApply'
import { applyKinds, applyStates, outcomes } from '@/api/serviceStation/serviceApply'
import { homeStations, isGivenUp } from '@/api/serviceStation/serviceOrder'
import { divide, times } from '@/utils/money'
import { earlierSteps, openTasks } from '@server/core/approvalFlow'
import {
  approvalKind,
  approvals,
  canWithdraw,
  decide,
  endRequest,
  seedsWithRequests,
  withdraw,
} from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { operationLog } from '@server/core/operationLog'
import { orderNumber } from '@server/core/orderNumbers'
import { members, organisations, type Member } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { refusalsIn } from '@server/office/todos'
import { reviewerId } from '@server/stations/headquarters'
import { engineersOf } from '@server/stations/stations'
import { truckWithVin } from '@server/trucks/trucks'
import { toYuan } from './payment'
import { demoOrderId, demoStations, type DemoJob } from './serviceOrder/cast'
import { feesOf, partsOf } from './serviceOrder/costLines'
import { concedes, shownFee, shownPart } from './serviceOrder/costs'
import { codesOf, seenOrders, serviceOrders, truckPlaceOf, type Order } from './serviceOrder'
import { materials } from './stock'

const { cancelled, saved, inReview, rejected, passed } = applyStates
const { outing, outBuy } = applyKinds

/**
 * The stored form of an application. `orgId` is the station it belongs to and decides who may see
 * it. `approvalId` names the latest request and stays after a rejection, so its presence does not
 * mean that the application is in review.
 */
interface Application
  extends
    Pick<
      api.ServiceApplication,
      'orderNo' | 'orderType' | 'orderStatus' | 'workOrderId' | 'mileage' | 'creatTime'
    >,
    Pick<api.ApplyForm, 'reason' | 'longitude' | 'latitude' | 'workerDepartAddress' | 'useServiceTruck'> {
  orgId: number
  items?: api.OutBuyItem[]
  approvalId?: number
}

/** What an order has bought outside or conceded. */
function itemsOf(order: Stored<Order>): api.OutBuyItem[] {
  // Outside purchases are told from stock parts by their storehouse, which holds a pseudo source
  // instead of a real one. Each needs its material in the stock list, since the original price is
  // read from there and the applied price from the order.
  const bought = partsOf(order)
    .filter(line => line.materialStorehouseId === pseudoSources.BUYING)
    .map(shownPart)
    .map(({ materialId, materialName, materialActualPrice, materialQuantity: quantity, warrantyType }) => {
      const originPrice = toYuan(materials.get(materialId)!.cents)
      return {
        typeName: '配件费',
        item: materialName,
        warrantyType: Number(warrantyType === 'OUT_WARRANTY'),
        materialSource: 1,
        originPrice,
        outBuyPrice: materialActualPrice,
        quantity,
        originalAmount: times(originPrice, quantity),
        applyAmount: times(materialActualPrice, quantity),
      }
    })
  // Fees count only if an amount is applied for and the order concedes it. The percentage is the
  // applied share of the original amount: 60 out of 80 gives 75.
  const conceded = feesOf(order)
    .filter(line => line.applyCents && concedes(line.warrantyType, order))
    .map(shownFee)
    .map(({ typeName, item, warrantyType, quantity, originalAmount, applyAmount }) => ({
      typeName,
      item,
      warrantyType: Number(warrantyType === 'OUT_WARRANTY'),
      releasePercentage: divide(times(applyAmount, 100), originalAmount, 0),
      originPrice: originalAmount,
      quantity,
      originalAmount,
      applyAmount,
    }))
  return [...bought, ...conceded]
}

/**
 * One application per row is made for each demo station. The position of a row is part of its id,
 * so new rows belong at the end, and more than ten would run into the ids of the next station.
 */
const examples: [DemoJob, kind: number, status: api.ServiceApplication['orderStatus'], reason: string][] = [
  ['abnormal', outing, cancelled, '客户车辆无法行驶，需现场处理'],
  ['unpaid', outing, passed, '车辆在高速服务区抛锚'],
  ['completed', outBuy, inReview, '库存不足，就近外购'],
  ['unpaid', outBuy, saved, '老客户，申请让渡部分工时费'],
  ['rescueRepairs', outing, rejected, '夜间紧急救援'],
  ['rescueDrives', outing, inReview, '高压报警，不宜拖车'],
]
const boughtBelt = { typeName: '配件费', item: '风扇皮带', warrantyType: 0, materialSource: 1, quantity: 2 }

export const applications = collection<Application>('serviceApplications', () =>
  demoStations.flatMap((orgId, place) =>
    examples.map(([job, orderType, orderStatus, reason], index) => {
      // Each job named in the examples must exist as a demo order at every demo station, or the
      // fields read below fail. The departure mark may be missing; the outing then has no place.
      const order = serviceOrders.get(demoOrderId(job, orgId))!
      const { longitude, latitude, address } = order.marks.depart ?? {}
      // The first station gets the ids 1 to 6, the second 11 to 16. The amounts of the belt are
      // prices times its quantity of 2: 136 from 68 and 151 from 75.5.
      const application: Stored<Application> = {
        id: place * 10 + index + 1,
        orderNo: orderNumber('SQ', order.submitTime),
        orderType,
        workOrderId: order.id,
        orgId,
        orderStatus,
        reason,
        creatTime: order.dispatches[0].time,
        ...(orderType === outing
          ? { mileage: order.actualMileage, longitude, latitude, workerDepartAddress: address }
          : {
              items: [
                { ...boughtBelt, originPrice: 68, outBuyPrice: 75.5, originalAmount: 136, applyAmount: 151 },
              ],
            }),
      }
      if (orderStatus !== inReview) return application
      // An application in review needs a live request, or nobody could decide it. This uses
      // `requests`, which is set up further down, so the seed must not run while the module is
      // still loading.
      return { ...application, approvalId: askFactory(application, engineersOf(orgId)[0]) }
    }),
  ),
)
seedsWithRequests.push(applications)

/**
 * Both reading and changing start from `seen`, so this one condition keeps stations apart: a
 * station finds its own applications, the maker those of all stations.
 */
const seen = visible(applications, '申请单', (one, call) => one.orgId === call.org.id || isIn(maker, call))

/**
 * Reading the log of an application requires the right to see it. The demo applications did not
 * pass through the calls below that write entries, so their creation entries are made up here.
 */
const log = operationLog(
  'SERVICE_APPLY',
  (id, call) => seen(call).need(id),
  () =>
    applications.demo().map(({ id, orgId, creatTime }) => ({
      busiId: id,
      operatorName: engineersOf(orgId)[0].name,
      operateContent: '创建申请单',
      operateTime: creatTime,
    })),
)

/**
 * Each row lists the statuses a step may start from, the one it leads to and, for steps that users
 * take, the refusal. Saving a rejected application makes it a draft again. The last three rows
 * have no text because the end of a request takes them. Nothing leads out of passed or cancelled.
 */
const step = steps(applications, 'orderStatus', {
  save: [[saved, rejected], saved, '该申请单当前不能编辑'],
  submit: [[saved, rejected], inReview, '该申请单当前不能提交'],
  cancel: [[saved, rejected], cancelled, '该申请单当前不能取消'],
  passed: [[inReview], passed],
  rejected: [[inReview], rejected],
  withdrawn: [[inReview], saved],
})

/**
 * Makes the handler for one outcome. The request carries just the application's id, so the current
 * record is looked up when the outcome arrives.
 */
const ends =
  (outcome: 'passed' | 'rejected' | 'withdrawn') =>
  ({ data }: { data: { id: number } }) =>
    void step[outcome](applications.get(data.id)!)
const requests = approvalKind<{ id: number }>('服务申请', {
  passed: ends('passed'),
  rejected: ends('rejected'),
  withdrawn: ends('withdrawn'),
})

/**
 * Starts a request with a single approval step for the factory's reviewer and returns its id. The
 * caller has to store that id as `approvalId`; otherwise the application could not find its
 * request to withdraw or decide it.
 */
function askFactory(
  { id, orderNo, orderType, workOrderId }: Stored<Application>,
  applicant: Stored<Member>,
): number {
  const title = `${orderType === outing ? '外出申请' : '外购让渡申请'} ${orderNo}`
  return requests.start({
    title,
    appUrl: `/serviceStation/serviceApply/index?workOrderNo=${serviceOrders.get(workOrderId)!.orderNo}`,
    applicant,
    steps: { 厂家审批: [reviewerId()] },
    data: { id },
  }).id
}

// A rejected application counts until it is saved or submitted again, since either changes its
// status. The link opens it for editing.
refusalsIn(
  applications,
  one => one.orderStatus === rejected && one.approvalId,
  ({ id, workOrderId, orderType }) =>
    `/serviceStation/serviceApply/detail?applyOrderId=${id}&workOrderId=${workOrderId}&orderType=${orderType}&isEdit=1`,
  stationManagers,
)

/**
 * Rights come from the request, not from the application's status. Only a member whose account
 * holds one of the open tasks can audit; without a request there is no such task and the answer is
 * false.
 */
function rightsOn({ approvalId }: Application, { member }: Call) {
  const approval = approvals.get(approvalId)
  return {
    canWithDraw: canWithdraw(approvalId, member),
    canAudit: Boolean(approval && openTasks(approval).some(task => task.account === member.domainAccount)),
  }
}

function list(
  { orderStatus, orderType, workOrderNo, approvaledMyself, ...page }: api.ApplyQuery,
  call: Call,
) {
  // An empty filter lets everything through. The order number is not stored on the application, so
  // it is looked up through the service order.
  const found = seen(call).all(
    one =>
      (!orderStatus || one.orderStatus === orderStatus) &&
      (!orderType || one.orderType === orderType) &&
      (!approvaledMyself || rightsOn(one, call).canAudit) &&
      finds(workOrderNo, serviceOrders.get(one.workOrderId)!.orderNo),
  )
  // Newest first. Times are compared as text, which gives the right order as long as they share
  // one format with the largest unit in front.
  found.sort((a, b) => b.creatTime.localeCompare(a.creatTime))
  return pageOf(found, page, application => {
    const { workOrderId, orgId } = application
    const order = serviceOrders.get(workOrderId)!
    return {
      ...rightsOn(application, call),
      ...pick(application, [
        'id',
        'orderNo',
        'orderType',
        'orderStatus',
        'workOrderId',
        'mileage',
        'creatTime',
        'approvalId',
      ]),
      workOrderNo: order.orderNo,
      truckVin: order.truckVin,
      warrantyStartDate: truckWithVin(order.truckVin)?.deliveredOn,
      franchiseeName: organisations.get(orgId)!.name,
    }
  })
}
// One function can serve stations and the maker because `seen` already limits what each caller
// finds.
serve(api.applyList, homeStations, list)
serve(api.serviceApplyList, homeStations, list)
serve(api.applyFactoryList, maker, list)

/**
 * Shows an application, or the start of a new one when the order has no outing yet. In that second
 * case the fields of the application stay undefined and the rest is filled from the service order.
 */
function detail(
  { applyOrderId, workOrderId }: Parameters<typeof api.outBuyFactory>[0],
  call: Call,
): api.ApplyDetail {
  // An order has one outing at most, whoever begins it.
  const application = applyOrderId
    ? seen(call).need(applyOrderId)
    : seen(call).all(one => one.workOrderId === workOrderId && one.orderType === outing)[0]
  // The caller must be allowed to see the order as well. If an application was found, its own
  // order counts, whatever `workOrderId` the query gave.
  const order = seenOrders(call).need(application?.workOrderId ?? workOrderId)
  const { orderNo, orderStatus, orderType = outing, reason, items, approvalId } = application ?? {}
  const { depart } = order.marks
  // A saved application keeps the mileage and place it was given, even where the order has others.
  // The order's departure mark and mileage only prefill a new form.
  const { mileage, longitude, latitude, workerDepartAddress } = application ?? {
    ...depart,
    mileage: order.actualMileage,
    workerDepartAddress: depart?.address,
  }
  const { typeCode, statusCode } = codesOf(order)
  // Without a request there are no earlier steps to send it back to, so the list of nodes is
  // empty. A node is identified by the name of its step.
  const approval = approvals.get(approvalId)
  return {
    baseInfo: {
      id: application?.id,
      orderNo,
      orderStatus,
      canWithDraw: application && rightsOn(application, call).canWithDraw,
      workOrderNo: order.orderNo,
      workOrderType: typeCode,
      workOrderStatus: statusCode,
      franchiseeName: organisations.get(order.orgId)!.name,
      truckVin: order.truckVin,
      plate: order.plate,
      truckOwnerName: order.contactMan,
      truckOwnerPhone: order.contactPhone,
      truckLocationAddress: truckPlaceOf(order).address,
      workerDepartAddress,
    },
    outgoingInfo: { orderType, originalMileage: mileage, reason, longitude, latitude },
    orderStatus,
    reason,
    outBuyReleaseInfos: items,
    availableRejectNodes: (approval ? earlierSteps(approval) : []).map(({ name, tasks }) => ({
      processNodeId: name,
      userName: tasks.map(task => task.name).join('、'),
    })),
  }
}
for (const operation of [api.applyDetailFranchisees, api.outBuyFranchisees])
  serve(operation, homeStations, detail)
for (const operation of [api.applyDetailFactory, api.outBuyFactory]) serve(operation, maker, detail)

/**
 * Checks and converts the outing part of the form, where the mileage is text. The trim is needed
 * because Number('') is 0 and would pass; 'abc' becomes NaN and is refused, '-3' fails the second
 * check, and '12.5' is stored as the number 12.5.
 */
function outingOf({ mileage, longitude, latitude, workerDepartAddress, useServiceTruck }: api.ApplyForm) {
  refuseUnless(mileage?.trim() && Number.isFinite(Number(mileage)), '外出单程里程数输入有误')
  refuseUnless(Number(mileage) >= 0, '外出单程里程数不能小于0')
  return {
    mileage: Number(mileage),
    longitude,
    latitude,
    workerDepartAddress,
    ...(useServiceTruck && { useServiceTruck }),
  }
}

serve(api.newSaveApply, homeStations, (form, call) => {
  const { reason } = form
  // A reason of nothing but spaces is refused, for new and changed applications alike.
  refuseUnless(reason.trim(), '请输入原因')
  if (form.type === api.saveTypes.update) {
    const before = seen(call).need(form.id)
    // The stored kind decides, not the form: an outing also takes mileage and place, while an
    // application for purchases changes only its reason here and gets its items from
    // `replaceBySettle`. The step refuses one that is in review, passed or cancelled.
    step.save(before, { reason, ...(before.orderType === outing && outingOf(form)) })
    log(before.id, call.member, '修改申请单')
    return before.id
  }
  const order = seenOrders(call).need(form.workOrderId)
  refuseUnless(!isGivenUp(order), '该工单已申请异常完工')
  // Until then the order can go to another station, which applies for its own.
  refuseUnless(order.workerIdList.length, '该工单尚未派工')
  // Status does not matter here: a cancelled outing also counts as the order's one outing. This
  // call creates outings only.
  refuseUnless(
    !applications.where('workOrderId', order.id).find(one => one.orderType === outing),
    '该工单已有外出申请',
  )
  // A new application starts as a draft without a request. Its station is that of the order, and
  // the returned id is what the submit call needs.
  const { id } = applications.insert({
    ...outingOf(form),
    orgId: order.orgId,
    orderNo: orderNumber('SQ'),
    orderType: outing,
    orderStatus: saved,
    workOrderId: order.id,
    creatTime: nowText(),
    reason,
  })
  log(id, call.member, '创建申请单')
  return id
})

serve(api.applySubmit, homeStations, ({ id }, call) => {
  const application = seen(call).need(id)
  // Checked again on submitting, since the order may have been given up after the draft was saved.
  refuseUnless(!isGivenUp(serviceOrders.get(application.workOrderId)!), '该工单已申请异常完工')
  // A draft may lack the place of departure, but an outing cannot go to the factory without it.
  // Purchases have no such place.
  refuseUnless(application.orderType !== outing || application.workerDepartAddress, '请选择出发地')
  // Every submission starts a new request, and `approvalId` then points to that one instead of an
  // earlier one.
  step.submit(application, { approvalId: askFactory(application, call.member) })
  log(id, call.member, '提交审批')
})

serve(api.applyCancel, homeStations, ({ id, reason }, call) => {
  // Open only to drafts and rejected applications; one in review has to be withdrawn first.
  step.cancel(seen(call).need(id))
  log(id, call.member, '取消申请单', { remark: reason })
})

serve(api.applyReturn, homeStations, ({ id, reason }, call) => {
  // No step is taken here: withdrawing ends the request, and its `withdrawn` handler sets the
  // application back to saved.
  withdraw(seen(call).need(id).approvalId, call.member, reason)
  log(id, call.member, '撤回申请单', { remark: reason })
})

serve(api.replaceBySettle, homeStations, ({ id }, call) => {
  const application = seen(call).need(id)
  refuseUnless(application.orderType === outBuy, '只有外购或让渡申请可以替换费用')
  // Replaces the whole list with the order's present costs, so earlier items are lost. As this is
  // a save, it is refused during review and turns a rejected application into a draft.
  step.save(application, { items: itemsOf(serviceOrders.get(application.workOrderId)!) })
  log(id, call.member, '从索赔单替换费用')
})

/** Ends what is still open of an order that was given up. */
export function giveUpApplications({ id: workOrderId }: Stored<Order>, reason: string) {
  for (const application of applications.where('workOrderId', workOrderId)) {
    const { id, orderStatus, approvalId } = application
    // The request must end first, because an application cannot be cancelled while in review.
    if (orderStatus === inReview) endRequest(approvalId, reason)
    // Passed and cancelled applications stay as they are; the others are cancelled and logged
    // under the system's name, as no member acted.
    if (!step.cancel.isOpenTo(application)) continue
    step.cancel(application)
    log(id, { name: '系统' }, '取消申请单', { remark: reason })
  }
}

/**
 * Gives for each outcome the operation that the approval flow knows and the word written to the
 * log.
 */
const decisions = {
  [outcomes.agree]: ['completion', '审批通过'],
  [outcomes.reject]: ['reject', '审批驳回'],
  [outcomes.countersign]: ['countersign', '加签'],
  [outcomes.transfer]: ['transfer', '转办'],
} as const

serve(api.applyApproval, withCode(api.approveCode), (decision, call) => {
  const { assessId, processStatus, remark, claimUsers, delegateUser } = decision
  const [operation, word] = decisions[processStatus]
  // The form can carry people for several operations at once; only those that belong to the chosen
  // one are used.
  const asked = {
    completion: [],
    reject: [],
    countersign: claimUsers,
    transfer: delegateUser ? [delegateUser] : [],
  }
  // A task can be passed on only to someone who still works in the caller's own organisation.
  // Users are sought by `userId`, which several members may share, and the flow wants their domain
  // account.
  const accounts = asked[operation].map(({ userId }) => {
    const colleague = members.where('userId', userId).find(one => one.orgId === call.org.id && one.workStatus)
    refuseUnless(colleague, '找不到该人员')
    return colleague.domainAccount
  })
  // Agreeing and rejecting need nobody else, but a countersign or transfer without a person would
  // have no one to go to.
  refuseUnless(accounts.length || operation === 'completion' || operation === 'reject', '请选择人员')
  const { approvalId } = seen(call).need(assessId)
  // Guards against a page left open: if it showed request 5 and the application was since
  // withdrawn and submitted as request 8, the decision is refused. A decision that names no
  // request is taken for the current one.
  refuseUnless((decision.approvalId ?? approvalId) === approvalId, '该申请单已重新提交，请重新打开后再审批')
  // The nullable fields of the form become undefined where they say nothing, so that the flow gets
  // no jump or target step by accident.
  decide(approvalId, call.member.domainAccount, operation, {
    comment: remark,
    activityId: decision.rejectNode ?? undefined,
    doJump: decision.rejectNodeAcceptJumpBack ? 0 : undefined,
    targetDomainAccount: accounts,
  })
  // Written last, so a decision that throws leaves no entry.
  log(assessId, call.member, word, { remark })
})
