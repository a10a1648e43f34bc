/*
 * Handles parts orders between two stations: the supplier puts parts into deliveries and scans
 * them out, then the purchaser scans them in. Scans are the record of progress, so sent and
 * received pieces, the status and the to-dos are computed from them and not stored on the order.
 * Creating a delivery moves no stock but reserves the parts through `holders`; each scan then
 * moves one piece. The handler given to `onScan` checks a scan, ties it to its order and moves the
 * stock, in that order.
 */
import dayjs from 'dayjs'
import { range, sumBy, uniqBy } from 'es-toolkit'
import * as api from '@/api/serviceStation/partStation'
import { now, nowText, timeText } from '@server/core/clock'
import { collection, newId, type Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { isOneOf } from '@server/core/standing'
import { todoSources } from '@server/office/todos'
import { scans, onScan, traceCode, type Scan } from './antiFake'
import { demoStations } from './serviceOrder/cast'
import { materials } from './catalogue'
import { availableIn, holders, mainStoreOf, moveStock, refuseShortage } from './stock'

/**
 * In an order the quantity is what was asked for, in a delivery what was set aside for it.
 */
type Line = { materialId: number; quantity: number }

/**
 * There is no status field: `statusOf` works it out from the scans. The station that calls is
 * compared with `supplierId` and `purchaserId` to tell its side.
 */
export interface ShopOrder {
  orderNo: string
  createTime: string
  subBusiTypeName: string
  supplierId: number
  purchaserId: number
  lines: Line[]
  /**
   * `time` is when the delivery was created. It later serves as the date of the purchaser's to-do.
   */
  deliveries: { id: number; deliverNo: string; time: string; lines: Line[] }[]
}

/** Demo orders: the quantities by part, and how many parts stand in a delivery, have left and have arrived. */
const examples: [Record<number, number>, picked: number, out: number, taken: number][] = [
  [{ 5: 1, 6: 1 }, 2, 2, 2],
  [{ 2: 2, 7: 1 }, 2, 3, 0],
  [{ 3: 2, 4: 2 }, 1, 1, 0],
  [Object.fromEntries(range(9, 21).map(id => [id, 2])), 0, 0, 0],
  [{ 1: 2 }, 0, 0, 0],
]

/** The list of scans is asked for by an id alone, that of a parts order or a service order, so the two share no ids. */
const firstDemoId = 601

export const shopOrders = collection<ShopOrder>('materialShopOrders', () =>
  examples.flatMap(([parts, picked, out, taken], index) =>
    demoStations.map((supplierId, side) => {
      // Gives each pair of example and side its own id. The fourth example from the second station
      // gets 601 + 3 * 2 + 1 = 608.
      const id = firstDemoId + index * 2 + side
      // With five examples the first is five days old and the last one day, so the orders are made
      // oldest first.
      const day = dayjs(now()).subtract(examples.length - index, 'day')
      const purchaserId = demoStations[1 - side]
      const lines = Object.entries(parts).map(([materialId, quantity]) => ({
        materialId: +materialId,
        quantity,
      }))
      // `picked` counts lines, whereas `out` and `taken` count pieces. In the second example two
      // lines with quantities 2 and 1 make up the three pieces that have left.
      const deliveries = picked
        ? [
            {
              id: newId(),
              deliverNo: orderNumber('FH', day),
              time: timeText(day),
              lines: lines.slice(0, picked),
            },
          ]
        : []
      // Makes one entry per piece in the order of the lines. So `out` must not exceed the pieces
      // of the first `picked` lines, or parts would have left that stand in no delivery.
      const pieces = lines
        .flatMap(({ materialId, quantity }) => range(quantity).map(() => materials.get(materialId)!))
        .map((part, serial) => ({
          kind: 'busiDeliverId' as const,
          targetId: deliveries[0]?.id,
          orderId: id,
          materialNo: part.materialNo,
          materialName: part.materialName,
          sourceCode: traceCode(part, id * 10 + serial),
          sn: '',
          deviceId: '',
        }))
      for (const piece of pieces.slice(0, out)) scans.insert({ ...piece, orgId: supplierId })
      // Takes from the start of the same list, so what has arrived is among what has left as long
      // as `taken` is not above `out`.
      for (const piece of pieces.slice(0, taken)) scans.insert({ ...piece, orgId: purchaserId })
      const subBusiTypeName = index % 2 ? '紧急调拨' : '常规调拨'
      return {
        id,
        orderNo: orderNumber('PJ', day),
        createTime: timeText(day),
        subBusiTypeName,
        supplierId,
        purchaserId,
        lines,
        deliveries,
      }
    }),
  ),
)

/**
 * Both parties see the order. What just one of them may do is checked separately.
 */
const ours = visible(shopOrders, '配件订单', (order, { org }) =>
  [order.supplierId, order.purchaserId].includes(org.id),
)

/**
 * The station tells the direction of a scan: the supplier's scans are pieces sent, the purchaser's
 * are pieces received. A piece that has arrived therefore has two records.
 */
const scannedBy = (orgId: number, order: Stored<ShopOrder>) =>
  scans.where('orderId', order.id).filter(scan => scan.orgId === orgId)

/** The last delivery from which something has left. */
const lastSent = (order: Stored<ShopOrder>) =>
  order.deliveries.findLast(({ id }) => scannedBy(order.supplierId, order).some(scan => scan.targetId === id))

/** The pieces of a part that have left with a delivery. */
const sentWith = (deliveryId: number, order: Stored<ShopOrder>, materialId: number) =>
  scannedBy(order.supplierId, order).filter(
    scan => scan.targetId === deliveryId && scan.materialNo === materials.get(materialId)!.materialNo,
  ).length

// Parts of a delivery are kept for it until they are scanned out.
holders.push(() =>
  shopOrders.all().flatMap(order =>
    order.deliveries.flatMap(({ id, lines }) =>
      lines.map(({ materialId, quantity }) => ({
        materialId,
        storeId: mainStoreOf(order.supplierId),
        quantity: quantity - sentWith(id, order, materialId),
      })),
    ),
  ),
)

/** The progress of an order, in pieces. */
const progressOf = (order: Stored<ShopOrder>) => ({
  ordered: sumBy(order.lines, line => line.quantity),
  sent: scannedBy(order.supplierId, order).length,
  received: scannedBy(order.purchaserId, order).length,
})

/**
 * The order of the tests matters, because a finished order has also been sent in full. With 3
 * pieces ordered, 2 sent is partly shipped, 3 sent and 2 received is shipped, and 3 received is
 * done.
 */
function statusOf(order: Stored<ShopOrder>) {
  const { toShip, partlyShipped, shipped, done } = api.shopOrderStatuses
  const { ordered, sent, received } = progressOf(order)
  if (received === ordered) return done
  if (sent === ordered) return shipped
  return sent ? partlyShipped : toShip
}

// An order is a to-do of the station that sends the parts, and then of the one that takes them in.
todoSources.push(member => {
  const waiting = shopOrders.all().flatMap(order => {
    const { supplierId, purchaserId, createTime } = order
    if (![supplierId, purchaserId].includes(member.orgId)) return []
    const { ordered, sent, received } = progressOf(order)
    // The default fills in the creation time for the supplier, whose tuple has no third entry. The
    // purchaser's to-do is dated by the last delivery that has begun to leave. With 3 ordered, 2
    // sent and 1 received, both stations have one.
    const [step, isOpen, submitted = createTime] =
      supplierId === member.orgId
        ? ['待出库', sent < ordered]
        : ['待入库', received < sent, lastSent(order)?.time]
    return isOpen ? { ...order, step, submitted } : []
  })
  if (!waiting.length || !isOneOf(api.partsManagers, member)) return []
  return waiting.map(({ orderNo, submitted, step, subBusiTypeName }) => ({
    bizNo: orderNo,
    bizTypeDesc: '配件订单',
    title: `${step}：${subBusiTypeName} ${orderNo}`,
    appUrl: `/serviceStation/partStation/index?orderNo=${orderNo}`,
    submitted,
  }))
})

/**
 * Whoever is not the supplier counts as receiving, which holds because `ours` lets in the two
 * parties alone.
 */
const directionOf = (order: ShopOrder, { org }: Call) =>
  order.supplierId === org.id ? api.directions.outbound : api.directions.inbound

serve(api.materialShopOrderList, api.partsManagers, ({ orderNo, statusList, outInFlag, ...page }, call) => {
  // The status has to be computed for each order, as it is stored nowhere. An empty status list or
  // direction leaves that filter out.
  const found = ours(call).all(
    order =>
      finds(orderNo, order.orderNo) &&
      (!outInFlag || Number(outInFlag) === directionOf(order, call)) &&
      (!statusList.length || statusList.includes(String(statusOf(order)))),
  )
  return pageOf(found.toReversed(), page, (order): api.MaterialShopOrder => ({
    id: order.id,
    orderNo: order.orderNo,
    statusName: api.shopOrderStatusNames.text(statusOf(order)),
    subBusiTypeName: order.subBusiTypeName,
    supplierName: organisations.get(order.supplierId)!.name,
    purchaserName: organisations.get(order.purchaserId)!.name,
    outInFlag: directionOf(order, call),
  }))
})

serve(api.materialShopOrderDetail, api.partsManagers, ({ orderId }, call) => {
  const order = ours(call).need(orderId)
  return {
    statusName: api.shopOrderStatusNames.text(statusOf(order)),
    deliverList: order.deliveries.map(({ id, deliverNo }) => ({ id, deliverNo })),
  }
})

serve(api.materialAccessories, api.partsManagers, ({ orderId, ...page }, call) => {
  const order = ours(call).need(orderId)
  const received = scannedBy(order.purchaserId, order)
  return pageOf(order.lines, page, ({ materialId, quantity }) => {
    const { id, materialNo, materialName } = materials.get(materialId)!
    // Counts the purchaser's scans of the part over all deliveries of the order.
    const inQuantity = received.filter(scan => scan.materialNo === materialNo).length
    return { id, materialNo, materialName, purchaseQuantity: quantity, inQuantity }
  })
})

/** The caller's order with the parts that no delivery has yet. */
function toPick(orderId: number, call: Call) {
  const order = ours(call).need(orderId)
  // The purchaser can open the order too, so finding it is not enough to allow a delivery.
  refuseUnless(order.supplierId === call.org.id, '只有供应商可以创建发货单')
  const picked = order.deliveries.flatMap(delivery => delivery.lines)
  const lines = order.lines.map(({ materialId, quantity }): api.PickLine => {
    const { materialNo, materialName } = materials.get(materialId)!
    // What is in a delivery counts as picked even before it is scanned out. Of 5 ordered,
    // deliveries of 2 and 1 leave 2.
    const toPickQuanlity =
      quantity - sumBy(picked, line => (line.materialId === materialId ? line.quantity : 0))
    const availableInventory = availableIn(mainStoreOf(order.supplierId), materialId)
    // The proposed quantity is the smaller of what is left and what is in stock: 4 left and 3
    // available propose 3.
    const origianlQuantity = Math.min(toPickQuanlity, availableInventory)
    return { materialId, materialNo, materialName, toPickQuanlity, availableInventory, origianlQuantity }
  })
  // Lines that are fully in deliveries drop out, while a line without stock stays, with a proposal
  // of 0.
  return { order, lines: lines.filter(line => line.toPickQuanlity > 0) }
}

serve(api.getPickItemList, api.partsManagers, ({ orderId, materialNo, ...page }, call) =>
  pageOf(
    toPick(orderId, call).lines.filter(line => finds(materialNo, line.materialNo)),
    page,
  ),
)

serve(api.saveDeliverList, api.partsManagers, ({ busiOrderId, itemReqList }, call) => {
  // The open quantities are worked out again when saving, so a form filled in before another
  // delivery was made is checked against the present state.
  const { order, lines: unpicked } = toPick(busiOrderId, call)
  // A part named twice counts once, with its first entry. Otherwise each entry would be measured
  // against the whole remaining quantity and together they could exceed it.
  const lines = uniqBy(itemReqList, item => item.materialId)
    .filter(item => item.origianlQuantity !== 0)
    .map(({ materialId, origianlQuantity: quantity }) => {
      // Nothing is found for a part that is fully in deliveries or was not ordered.
      const line = unpicked.find(one => one.materialId === materialId)
      refuseUnless(line, '所选配件已发货，请重新选择')
      refuseUnless(
        Number.isInteger(quantity) && quantity > 0,
        `${line.materialName}的发货数量应为大于0的整数`,
      )
      refuseUnless(quantity <= line.toPickQuanlity, `${line.materialName}的发货数量不能超过待拣配数量`)
      refuseShortage(materialId, quantity, line.availableInventory)
      return { materialId, quantity }
    })
  refuseUnless(lines.length, '发货数量不能全部为0')
  const delivery = { id: newId(), deliverNo: orderNumber('FH'), time: nowText(), lines }
  // From here on the new lines are reserved through `holders`, and the quantities left to pick
  // shrink.
  shopOrders.update(order.id, { deliveries: [...order.deliveries, delivery] })
  // Scans name this id as their target.
  return delivery.id
})

const isSamePiece = (a: Scan, b: Scan) =>
  a.materialNo === b.materialNo && a.sourceCode === b.sourceCode && a.sn === b.sn

/**
 * Whether the supplier has sent all the pieces of a part that the purchaser has received with a delivery. If one side
 * scans trace codes and the other serial numbers, only the number of pieces can be compared.
 */
function areAllSent({ supplierId, purchaserId }: ShopOrder, { targetId, materialNo }: Scan) {
  const scannedAt = (orgId: number) =>
    scans.all(one => one.targetId === targetId && one.orgId === orgId && one.materialNo === materialNo)
  const sent = scannedAt(supplierId)
  const received = scannedAt(purchaserId)
  // True as soon as one sent piece is identified the other way, by serial number instead of trace
  // code or the reverse. Such a received piece is then covered by the comparison of counts alone.
  const hasOtherCode = (scan: Scan) => sent.some(one => Boolean(one.sourceCode) !== Boolean(scan.sourceCode))
  return (
    received.length <= sent.length &&
    received.every(scan => hasOtherCode(scan) || sent.some(one => isSamePiece(one, scan)))
  )
}

// The supplier scans out, the purchaser in. Each scan moves one piece, and deleting it moves that back.
onScan('busiDeliverId', (scan, change, call) => {
  // Scanning is open to others as well, so the role has to be checked here.
  refuseUnless(isIn(api.partsManagers, call), '只有配件管理人员可以扫码出入库')
  const isDelivery = ({ id }: { id: number }) => id === scan.targetId
  // The scan names a delivery, not an order. Searching within `ours` also keeps out stations that
  // are no party to it.
  const order = ours(call).need(one => one.deliveries.some(isDelivery))
  const part = materials.where('materialNo', scan.materialNo).at(0)!
  const line = order.deliveries.find(isDelivery)!.lines.find(one => one.materialId === part.id)
  const isOut = order.supplierId === call.org.id
  const isNew = change === 'added'
  refuseUnless(line, '该配件不在本发货单中')

  if (!isNew) {
    // Expects the deleted scan to be gone from the collection already. If the purchaser has
    // received that piece, it no longer has a counterpart and the deletion is refused.
    refuseUnless(areAllSent(order, scan), '该配件已入库，不能删除')
  } else if (isOut) {
    // A piece that this station has sent must come back before it can be sent again.
    const last = scans.where('orgId', call.org.id).findLast(one => one.orderId && isSamePiece(one, scan))
    // The station's last scan of the piece decides. If it was made as supplier, the piece is still
    // away; if as purchaser, it has come back. The test for `orderId` above skips the new scan,
    // which has none yet.
    const isAway = shopOrders.get(last?.orderId)?.supplierId === call.org.id
    refuseUnless(!isAway, '该配件已出库，请勿重复扫码')
    // The new scan is not counted here, as it has no `orderId` yet, hence less than and not equal.
    // With a quantity of 2, the second scan sees 1 and passes, the third sees 2 and is refused.
    refuseUnless(sentWith(scan.targetId, order, part.id) < line.quantity, '扫码数量不能超过发货数量')
  } else {
    // Counts the new scan among the received ones, so a piece that was not sent makes the
    // comparison fail.
    refuseUnless(areAllSent(order, scan), '该配件尚未出库，不能入库')
  }
  // Must follow the checks above, which rely on the new scan having no order. Afterwards it counts
  // in the progress of the order.
  if (isNew) scans.update(scan.id, { orderId: order.id })
  // Adding a scan takes a piece from the supplier's store or puts one into the purchaser's, and
  // deleting does the reverse. So the supplier's new scan and the purchaser's deleted one give -1,
  // the other two cases +1.
  moveStock(mainStoreOf(call.org.id), part.id, isOut === isNew ? -1 : 1)
})
