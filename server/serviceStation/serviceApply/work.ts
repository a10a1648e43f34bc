/*
 * Serves the steps by which a station prepares an application for a service order and an approver
 * decides on it. A new application is checked against its order, while every later step first
 * finds the application through `seen(call)`. Submitting stores the id of the started approval,
 * and taking back or deciding then works through that id instead of through `step`. Each handler
 * ends its change with a log entry, and `itemsOf` rebuilds the cost items from the order's current
 * cost lines.
 */
import { compact } from 'es-toolkit'
import { homeStations, withCode } from '@/api/audience'
import { pseudoSources } from '@/api/serviceStation/cost'
import * as api from '@/api/serviceStation/serviceApply'
import { isGivenUp } from '@/api/serviceStation/serviceOrder'
import { divide, times } from '@/utils/money'
import type { Operation } from '@server/core/approvalFlow'
import { decide, withdraw } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { members } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { toYuan } from '../cents'
import { seenOrders, serviceOrders } from '../serviceOrder'
import { feesOf, partsOf } from '../serviceOrder/costLines'
import { isConcession, shownFee, shownPart } from '../serviceOrder/costs'
import { materials } from '../catalogue'
import type { Order } from '../serviceOrder/kinds'
import { applications, askFactory, log, seen, step } from './records'

const { outing, outBuy } = api.applyKinds
const { outcomes } = api

/** The parts of an order that were bought outside, and the fees of which something is conceded. */
function itemsOf(order: Stored<Order>): api.OutBuyItem[] {
  // The original price comes from the catalogue and the applied price from the order's line. With
  // a catalogue price of 100 yuan, a line price of 120 and two pieces, `originalAmount` is 200 and
  // `applyAmount` is 240.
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
  // A fee with zero `applyCents` is left out, as nothing of it is conceded. The percentage is
  // taken of the whole fee: 120 conceded out of 480 gives 12000 / 480 = 25.
  const conceded = feesOf(order)
    .filter(line => line.applyCents && isConcession(line.warrantyType, order))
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
 * Checks the form's trip and picks the fields that are stored for it. `mileage` arrives as text
 * and leaves as a number, and `useServiceTruck` is present only if it is set.
 */
function outingOf({ mileage, longitude, latitude, workerDepartAddress, useServiceTruck }: api.ApplyForm) {
  // The trimmed text has to be tested too, because `Number` turns blank text into 0, which would
  // pass as a distance. Text such as "12km" becomes NaN and is refused here.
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
  refuseUnless(reason.trim(), '请输入原因')
  // An update can change the reason of every application, but the trip only if the stored type is
  // `outing`. Going by the stored type keeps the trip fields of the form out of other
  // applications.
  if (form.type === api.saveTypes.update) {
    const before = seen(call).need(form.id)
    step.save(before, { reason, ...(before.orderType === outing && outingOf(form)) })
    log(before.id, call.member, '修改申请单')
    return before.id
  }
  // From here on a new application is made, and its type is fixed to `outing`. The order has to be
  // visible to the caller, not given up, dispatched, and without another standing outing
  // application.
  const order = seenOrders(call).need(form.workOrderId)
  refuseUnless(!isGivenUp(order), '该工单已申请异常完工')
  // An order that isn't dispatched can still go to another station, which then applies for itself.
  refuseUnless(order.workerIdList.length, '该工单尚未派工')
  refuseUnless(!applications.where('workOrderId', order.id).find(api.isStandingOuting), '该工单已有外出申请')
  // `outingOf` runs first while this object is built, so a wrong mileage is refused before an
  // order number is drawn or anything is inserted.
  const { id } = applications.insert({
    ...outingOf(form),
    orgId: order.orgId,
    orderNo: orderNumber('SQ'),
    orderType: outing,
    orderStatus: api.applyStates.saved,
    workOrderId: order.id,
    creatTime: nowText(),
    reason,
  })
  log(id, call.member, '创建申请单')
  return id
})

serve(api.applySubmit, homeStations, ({ id }, call) => {
  const application = seen(call).need(id)
  refuseUnless(!isGivenUp(serviceOrders.get(application.workOrderId)!), '该工单已申请异常完工')
  // The place of departure may still be empty when an outing is saved. It becomes compulsory only
  // here, and other types never need it.
  refuseUnless(application.orderType !== outing || application.workerDepartAddress, '请选择出发地')
  step.submit(application, { approvalId: askFactory(application, call.member) })
  log(id, call.member, '提交审批')
})

serve(api.applyCancel, homeStations, ({ id, reason }, call) => {
  step.cancel(seen(call).need(id))
  log(id, call.member, '取消申请单', { remark: reason })
})

serve(api.applyReturn, homeStations, ({ id, reason }, call) => {
  // Acts on the approval, not on the application's state, so the application must have been
  // submitted and carry an `approvalId`.
  withdraw(seen(call).need(id).approvalId, call.member, reason)
  log(id, call.member, '撤回申请单', { remark: reason })
})

serve(api.replaceBySettle, homeStations, ({ id }, call) => {
  const application = seen(call).need(id)
  refuseUnless(application.orderType === outBuy, '只有外购或让渡申请可以替换费用')
  // The stored items are replaced as a whole by a list computed anew, so nothing is merged with
  // the earlier one.
  step.save(application, { items: itemsOf(serviceOrders.get(application.workOrderId)!) })
  log(id, call.member, '从索赔单替换费用')
})

/** `colleaguesIn` returns the people to whom the decision hands the request on. */
type Decision = [
  Operation,
  word: string,
  colleaguesIn?: (decision: api.ApplyDecision) => { userId: number }[],
]
/**
 * Maps each outcome that an approver can choose to the operation of the approval and the word for
 * the log. Only the two outcomes that involve further people have a third entry.
 */
const decisions: Record<api.ApplyDecision['processStatus'], Decision> = {
  [outcomes.agree]: ['completion', '审批通过'],
  [outcomes.reject]: ['reject', '审批驳回'],
  [outcomes.countersign]: ['countersign', '加签', one => one.claimUsers],
  [outcomes.transfer]: ['transfer', '转办', one => compact([one.delegateUser])],
}

serve(api.applyApproval, withCode(api.approveCode), (decision, call) => {
  const { assessId, processStatus, remark } = decision
  const [operation, word, colleaguesIn] = decisions[processStatus]
  // `accounts` stays undefined for outcomes without `colleaguesIn`. Otherwise each chosen user
  // must be found in the caller's own organisation with a truthy `workStatus`, and one who isn't
  // found refuses the whole decision.
  const accounts = colleaguesIn?.(decision).map(({ userId }) => {
    const colleague = members.where('userId', userId).find(one => one.orgId === call.org.id && one.workStatus)
    refuseUnless(colleague, '找不到该人员')
    return colleague.domainAccount
  })
  // Undefined passes this test and an empty list doesn't. Agreeing therefore needs nobody, while a
  // transfer without `delegateUser` is refused, since `compact` leaves an empty list.
  refuseUnless(accounts?.length !== 0, '请选择人员')
  const { approvalId } = seen(call).need(assessId)
  decide(approvalId, call.member.domainAccount, operation, {
    comment: remark,
    activityId: decision.rejectNode ?? undefined,
    doJump: decision.rejectNodeAcceptJumpBack ? 0 : undefined,
    targetDomainAccount: accounts,
  })
  log(assessId, call.member, word, { remark })
})
