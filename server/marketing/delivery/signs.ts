/*
 * Records that shipped trucks have arrived, in the `sign` field of their deliveries. Staff without
 * the confirm code store a sign as signed; those who have it store it as confirmed, which also
 * signs the sale order. Signs that are merely signed appear as to-dos for the confirmers and
 * vanish from there when confirmed. The list, statistics and detail read the same deliveries.
 */
import dayjs from 'dayjs'
import { omit } from 'es-toolkit'
import { withCode } from '@/api/audience'
import * as api from '@/api/marketing/deliveryOperation'
import { asCode } from '@/utils/asCode'
import { isDay, nowText, timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { requireFile } from '@server/core/files'
import { latestBy, pageOf } from '@server/core/lists'
import { refuseFuture, refuseUnless } from '@server/core/refusal'
import { isIn, serve } from '@server/core/serve'
import { isOneOf } from '@server/core/standing'
import { saleOrders, signOrder } from '@server/marketing/contracts/orders'
import { todosAbout } from '@server/office/todos'
import { vinsMeant } from '@server/trucks/trucks'
import { ambiguousVin, deliveries, deliveryOf, type Delivery } from './records'

/**
 * The signer's id and `toldAt` serve the to-dos and are withheld from clients. The delivery's own
 * fields come after the spread, so they win over equal names in the sign.
 */
const signRecord = ({ id, vin, orderId, deliverTime, sign }: Stored<Delivery>) => ({
  ...omit(sign, ['signManId', 'toldAt']),
  id,
  truckVin: vin,
  deviceModelCode: saleOrders.get(orderId)!.modelCode,
  deliverTime,
})

// The period is that of the dispatch, since unsigned trucks have no other time.
serve(api.getSignList, api.deliveryStaff, ({ startTime, endTime, status = '', ...page }) => {
  // Times are compared as text, with both ends included. An empty bound is open, and the status ""
  // stands for all statuses.
  const found = deliveries
    .all(
      ({ deliverTime }) => (!startTime || deliverTime >= startTime) && (!endTime || deliverTime <= endTime),
    )
    .filter(({ sign }) => status === '' || sign.status === status)
    .sort(latestBy('deliverTime'))
  return pageOf(found, page, signRecord)
})

serve(api.getStatistics, api.deliveryStaff, () =>
  Object.values(api.signStatuses).map(statusCode => ({
    statusCode,
    value: deliveries.all(({ sign }) => sign.status === statusCode).length,
  })),
)

serve(api.getSignDetail, api.deliveryStaff, ({ id }) => {
  const delivery = deliveries.get(id)
  refuseUnless(delivery, '签收记录不存在', 404)
  return signRecord(delivery)
})

/** Completes the VIN of a shipped truck from its last characters. */
serve(api.getOrderByVin, api.deliveryStaff, ({ vin }) => {
  // Two matches are enough to refuse as ambiguous, while no match answers with undefined.
  const [truckVin, second] = vinsMeant(
    vin,
    deliveries.all().map(one => one.vin),
  )
  refuseUnless(!second, ambiguousVin)
  return truckVin ? { truckVin } : undefined
})

serve(api.confirmSign, api.deliveryStaff, ({ id, truckVin, signTime, attachments, remark }, call) => {
  refuseUnless(truckVin.trim(), '请输入车架号')
  const delivery = deliveryOf(asCode(truckVin))
  refuseUnless(delivery, '该车辆尚未发车，不能签收')
  // With an id, the VIN must belong to that very record; without one, the VIN alone finds the
  // delivery.
  refuseUnless(!id || id === delivery.id, '车架号与该签收记录不符')
  // This one permission decides three things below: whether a confirmed sign may be changed, which
  // status is stored and whether the order is signed.
  const mayConfirm = isIn(withCode(api.confirmSignCode), call)
  refuseUnless(
    mayConfirm || delivery.sign.status !== api.signStatuses.confirmed,
    '该车辆已确认签收，您不能修改',
  )
  refuseUnless(!signTime || isDay(signTime), '签收时间格式不正确')
  if (signTime) refuseFuture('签收时间', signTime)
  attachments.forEach(({ url }) => requireFile(url))

  // A form without an id doesn't show the stored sign, so the fields that it leaves empty keep their values.
  const kept = id ? undefined : delivery.sign
  // The form's time comes first, then the stored one if the form had no id. If both are empty, a
  // confirmer falls back on the order's `signedAt` and others on the present time.
  const given = signTime ? timeText(signTime) : (kept?.signTime ?? '')
  const order = saleOrders.get(delivery.orderId)!
  // `signOrder` has the last word on a confirmer's time, so the sign and the order carry the same
  // one.
  const time = mayConfirm ? signOrder(order, given || order.signedAt).signedAt! : given || nowText()
  const files = attachments.map(({ url, fileName }) => ({ url, fileName }))
  // Empty attachments or an empty remark clear the stored ones when the form has an id, because
  // `kept` is undefined then.
  const sign = {
    status: mayConfirm ? api.signStatuses.confirmed : api.signStatuses.signed,
    signTime: time,
    attachments: files.length ? files : (kept?.attachments ?? []),
    remark: remark || (kept?.remark ?? ''),
  }
  const { name: signManName, id: signManId } = call.member
  // Each save makes the caller the signer and renews `toldAt`, from which the to-do's deadline is
  // counted.
  deliveries.update(delivery.id, { sign: { ...sign, signManName, signManId, toldAt: nowText() } })
})

// Members who aren't confirmers get no to-dos. A sign without `toldAt` falls back on its
// `signTime`; one told on the 3rd is due on the 10th.
todosAbout(deliveries, (some, member) => {
  if (!isOneOf(api.signConfirmers, member)) return []
  return some
    .filter(({ sign }) => sign.status === api.signStatuses.signed)
    .map(({ id, vin, orderId, sign: { signManId, signTime, toldAt = signTime } }) => ({
      creatorId: signManId,
      bizNo: saleOrders.get(orderId)!.orderNo,
      bizTypeDesc: '电卡签收',
      title: `物流已签收，待确认：${vin}`,
      appUrl: `/marketing/marketingCompany/signList/signConfirm?id=${id}`,
      submitted: toldAt,
      due: dayjs(toldAt).add(7, 'day'),
    }))
})
