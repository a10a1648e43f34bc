/*
 * Serves the delivery staff's work on built trucks: listing them, holding them back, attaching
 * signed sheets and checking certificates. Holds and checks are kept in a truck's preparation,
 * sheets in its delivery, while the order's `shippedAt` decides whether a hold still counts. A
 * certificate check runs in two stages: the request stores a batch, then slow work copies its
 * checks into the preparations. The client polls the batch by its id in the meantime.
 */
import * as api from '@/api/marketing/deliveryOperation'
import { deliveTypes } from '@/api/marketing/shippingReceipt'
import { pictureLimitText } from '@/api/uploads'
import { nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { dmsDictionaries } from '@server/core/dictionaries'
import { requireFile } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { push } from '@server/core/push'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { slowWork } from '@server/core/slowWork'
import { responsibleFor } from '@server/marketing/contracts/contracts'
import type { SaleOrder } from '@server/marketing/contracts/kinds'
import { contractOf, orderWithVin, saleOrders } from '@server/marketing/contracts/orders'
import { salesMarket } from '@server/marketing/salesCustomers'
import { truckWithVin } from '@server/trucks/trucks'
import { deliveries, deliveryOf, preparationOf, prepare } from './records'

dmsDictionaries.add({
  not_deliver_truck_reason: { 1: '客户要求延期', 2: '尾款未到', 3: '车辆返修', 4: '运力不足', 5: '其他' },
})
const reasonText = (code: string) => dmsDictionaries.textOf('not_deliver_truck_reason', code)

/** The order of a truck that has left the production. */
function orderOfBuilt(vin: string) {
  // An unknown VIN and an order whose truck isn't built yet get the same 404, so callers can rely
  // on `producedAt` being set.
  const order = orderWithVin(vin)
  refuseUnless(order?.producedAt, `车辆${vin}不存在`, 404)
  return order
}

const contactOf = (order: SaleOrder) =>
  salesMarket.customers.get(contractOf(order).customerId)?.contactInfos?.[0]

/** The reason why a truck is held back, which may be "". Undefined if it may leave. */
export function holdReasonOf({ vin = '', shippedAt }: SaleOrder) {
  // A stored hold stops counting once the truck has shipped, without being deleted. Reason "2"
  // with the remark "等通知" gives "尾款未到，等通知"; with neither, the result is "", which still means
  // held.
  const { hold } = preparationOf(vin) ?? {}
  return hold && !shippedAt ? [reasonText(hold.reason), hold.remark].filter(Boolean).join('，') : undefined
}

/** What people are told about a truck that is held back: "暂不发车：尾款未到". Undefined if it may leave. */
export function holdTextOf(order: SaleOrder) {
  const reason = holdReasonOf(order)
  // Dropping an empty reason avoids a dangling colon: a hold without reason or remark reads just
  // "暂不发车".
  return reason === undefined ? undefined : ['暂不发车', reason].filter(Boolean).join('：')
}

/**
 * The comparison is with undefined and not for truthiness, since a hold without a reason yields
 * "".
 */
export const statusWithHold = (order: SaleOrder) =>
  holdReasonOf(order) === undefined ? order.status : '暂不发车'

/** Tells the member who looks after the contract that a truck is held back, or has left all the same. */
export function tellSeller(order: Stored<SaleOrder>, what: string) {
  const contract = contractOf(order)
  push(
    responsibleFor(contract),
    '发运发车',
    `${contract.buyer} ${order.vin} ${what}`,
    `/futureMade/orderVisibility/detail?id=${order.id}`,
  )
}

function rowOf(order: Stored<SaleOrder>) {
  // `id` is that of the delivery, so it stays undefined for a truck that has none yet.
  const { vin = '', orderNo } = order
  return {
    id: deliveryOf(vin)?.id,
    vin,
    orderNo,
    phone: contactOf(order)?.phone,
    customerName: contractOf(order).buyer,
    state: statusWithHold(order),
    holdReason: holdReasonOf(order),
    checkResult: preparationOf(vin)?.check?.status,
  }
}

serve(api.queryLeaveFactory, api.deliveryStaff, ({ hasLeft, keyword, ...page }) => {
  // Trucks that haven't left have no `shippedAt` and compare as equal, so they keep their order;
  // those that left come latest first.
  const found = saleOrders
    .all(one => Boolean(one.producedAt) && Boolean(one.shippedAt) === hasLeft)
    .filter(one => finds(keyword, one.vin, one.orderNo))
    .sort((a, b) => (b.shippedAt ?? '').localeCompare(a.shippedAt ?? ''))
  return pageOf(found, page, rowOf)
})

serve(api.queryDetail, api.deliveryStaff, ({ vin }) => {
  const order = orderOfBuilt(vin)
  const { orderNo, customerName, phone } = rowOf(order)
  const { sheets = [], deliverTime, modifyTime, menderName } = deliveryOf(vin) ?? {}
  // A fetched truck is collected by the customer's first contact, who may be missing; otherwise a
  // fixed demo driver stands in.
  const collector =
    order.deliveType === deliveTypes.fetched ? contactOf(order) : { name: '郭长河', phone: '13900139100' }
  // Without a delivery, `receiptPhotoUrl` is "" and the collector's fields are left out, because
  // they depend on `deliverTime`. The fee is 0 for a fetched truck and 3800 otherwise.
  return {
    data: {
      vin,
      orderNo,
      customerName,
      phone,
      vehicleDestination: contractOf(order).destination,
      receiptPhotoUrl: sheets.join(';'),
      deliverTime,
      modifyTime,
      menderName,
      ...(deliverTime && {
        personName: collector?.name,
        personPhone: collector?.phone,
        personIdCard: '3401**********2716',
        deliverFee: order.deliveType === deliveTypes.fetched ? 0 : 3800,
      }),
    },
  }
})

serve(api.getPicture, api.deliveryStaff, ({ busiId, busiType }) => {
  // Another `busiType` or an unknown id leads to an empty list instead of a refusal.
  const sheets = busiType === 'digital_dms_truck_leave' ? deliveries.get(busiId)?.sheets : []
  return (sheets ?? []).map(downUrl => ({ downUrl }))
})

serve(api.batchAaddReleaseFile, api.deliveryStaff, ({ dataList, fileList }, { member }) => {
  const sheets = fileList.map(file => file.receiptPhotoUrl)
  refuseUnless(dataList.length, '请先选择车辆')
  refuseUnless(sheets.length, '请上传权证签收单')
  refuseUnless(sheets.length <= api.mostSheets, pictureLimitText(api.mostSheets))
  // The files are checked ahead of the loop, so a missing one is refused before a delivery is
  // touched. The same sheets then go to each listed truck.
  sheets.forEach(requireFile)
  for (const { vin } of dataList) {
    const delivery = deliveryOf(vin)
    refuseUnless(delivery, `车辆${vin}尚未发车`)
    deliveries.update(delivery.id, { sheets, modifyTime: nowText(), menderName: member.name })
  }
})

serve(api.noNeedlRelease, api.deliveryStaff, ({ vin, notDeliverTruckReasonValue: reason, remark }) => {
  const order = orderOfBuilt(vin)
  refuseUnless(!order.shippedAt, '该车辆已发车')
  // The reason may be left out, but a given code must have a text in the dictionary.
  refuseUnless(!reason || reasonText(reason), '请选择暂不发车原因')
  // The hold must be stored before the seller is told: `holdTextOf` reads it back from the
  // preparation. As the truck hasn't shipped, the text can't be undefined then.
  prepare(vin, { hold: { reason, remark } })
  tellSeller(order, holdTextOf(order)!)
})

// The check against the certificate

/** A new check of a truck's certificate: the data that it must have, which the inspector has yet to mark. */
function certificateOf(vin: string): api.CertCheckRecord {
  // Called for its refusal alone; the truck's data is read only once the order is known to be
  // built.
  orderOfBuilt(vin)
  const { modelCode, modelName, deviceCode, producedOn } = truckWithVin(vin)!
  // These keys become the `checkItem` names by which `checkFrom` matches the inspector's marks, so
  // renaming one means that marks sent under the old name are no longer found.
  const items = { 车辆铭牌: modelCode, 车辆型号: modelName, 整车编号: deviceCode }
  return {
    vin,
    manufactureDate: producedOn.slice(0, 7),
    checkData: Object.entries(items).map(([checkItem, value]) => ({ checkItem, value })),
  }
}

// A stored check wins over a blank one, so an inspector who returns sees the earlier marks.
serve(api.batchCertcheckQuery, api.deliveryStaff, ({ vinList }) => ({
  data: vinList.map(vin => preparationOf(vin)?.check ?? certificateOf(vin)),
}))

const batches = collection<{ checks: api.CertCheckRecord[]; isFinished: boolean }>('certCheckBatches')

/**
 * Only this step makes the checks visible to the other queries. It takes them from the stored
 * batch, so it needs nothing but the id.
 */
const startBatch = slowWork<number>('certCheck', 2, id => {
  for (const check of batches.update(id, { isFinished: true }).checks) prepare(check.vin, { check })
})

/** A check to store: the certificate's own items, with the inspector's marks. */
function checkFrom({ vin, status, checkData }: api.CertCheckRecord) {
  // Values are rebuilt from the truck and just the marks are taken from the request. An item that
  // the client omits gets an undefined status, and one that the certificate lacks is dropped,
  // before `certChecks` judges the whole.
  const certificate = certificateOf(vin)
  const items = certificate.checkData.map(item => ({
    ...item,
    status: checkData.find(one => one.checkItem === item.checkItem)?.status,
  }))
  const check = { ...certificate, status, checkData: items }
  refuseWrong(api.certChecks(check))
  return check
}

serve(api.batchCertCheck, api.deliveryStaff, ({ reqList }) => {
  refuseUnless(reqList.length, '请先选择车辆')
  // All checks are built before the insert, so a single refused one leaves no batch behind.
  const { id } = batches.insert({ checks: reqList.map(checkFrom), isFinished: false })
  startBatch(id)
  return id
})

serve(api.getBatchResult, api.deliveryStaff, ({ id }) => {
  const batch = batches.get(id)
  refuseUnless(batch, '点检批次不存在', 404)
  // The code is 0 while the batch waits and 1 once its checks are stored.
  return { code: Number(batch.isFinished) }
})
