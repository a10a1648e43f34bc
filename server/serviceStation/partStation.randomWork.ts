/*
 * Drives parts orders through their endpoints with dice, and works off the to-dos of such orders.
 * The random steps create deliveries, scan pieces and delete scans as a manager of one of the
 * stations involved. The to-do handler looks at the scans made so far and takes one further step
 * for the station whose turn it is.
 */
import { Addantifake, Deleteantifake } from '@/api/serviceStation/antiFake'
import * as shipping from '@/api/serviceStation/partStation'
import type { RandomWork } from '@server/randomWork'
import { scans, traceCode, type Scan } from './antiFake'
import { shopOrders } from './partStation'
import { materials } from './catalogue'
import { managerOf } from './testing'

const firstPage = { pageNum: 1, pageSize: 20 }

export const randomWork: RandomWork = {
  steps: {
    'create a delivery'(dice) {
      // Any order will do, even one whose parts are all in deliveries, so the refusals of the
      // endpoint come into play too.
      const { id: busiOrderId, supplierId, lines } = dice.oneOf(shopOrders.all())
      const { materialId } = dice.oneOf(lines)
      const { materialNo } = materials.get(materialId)!
      return managerOf(supplierId)(shipping.saveDeliverList, {
        deliverType: 0,
        operateType: 'ADD',
        busiOrderId,
        itemReqList: [{ materialId, materialNo, origianlQuantity: dice.upTo(2) }],
      })
    },
    'scan a part of a delivery'(dice) {
      const { supplierId, purchaserId, deliveries } = dice.oneOf(
        shopOrders.all(one => one.deliveries.length > 0),
      )
      const { id: busiDeliverId, lines } = dice.oneOf(deliveries)
      // The serial comes from a small range tied to the delivery: id 2045 gives 45 * 3 = 135 plus
      // the roll. Codes therefore repeat, which gives the purchaser a chance to scan what the
      // supplier has sent.
      const code = traceCode(
        materials.get(dice.oneOf(lines).materialId)!,
        (busiDeliverId % 1000) * 3 + dice.upTo(3),
      )
      // The supplier fills two of the three places, so scans out are drawn more often than scans
      // in.
      return managerOf(dice.oneOf([supplierId, supplierId, purchaserId]))(Addantifake, {
        busiDeliverId,
        code,
        sn: '',
        deviceId: '',
      })
    },
    'delete a scan of a delivery'(dice) {
      // Scans without an `orderId` are left out. The deletion is made by a manager of the station
      // that scanned.
      const { id, orgId } = dice.oneOf(scans.all(one => Boolean(one.orderId)))
      return managerOf(orgId)(Deleteantifake, { ids: [id] })
    },
  },

  todos: {
    async 配件订单({ bizNo: orderNo }, who) {
      const { id, supplierId, deliveries } = shopOrders.only({ orderNo })
      const isOut = supplierId === who.member.orgId
      const scan = (busiDeliverId: number, code: string) =>
        who(Addantifake, { busiDeliverId, code, sn: '', deviceId: '' })
      const pieces = scans.where('orderId', id)
      if (!isOut) {
        const isHere = ({ sourceCode }: Scan) =>
          pieces.some(one => one.orgId !== supplierId && one.sourceCode === sourceCode)
        // Relies on the to-do being open: fewer pieces received than sent means that one of the
        // supplier's scans has no counterpart yet.
        const { targetId, sourceCode } = pieces.find(one => one.orgId === supplierId && !isHere(one))!
        return scan(targetId, sourceCode)
      }
      for (const delivery of deliveries)
        for (const { materialId, quantity } of delivery.lines) {
          const part = materials.get(materialId)!
          const isOfLine = (one: Scan) =>
            one.targetId === delivery.id && one.orgId === supplierId && one.materialNo === part.materialNo
          // Counts what has already left with this delivery and stops at the first line that still
          // lacks a piece.
          if (pieces.filter(isOfLine).length < quantity) return scan(delivery.id, traceCode(part, 9999))
        }
      // Reached when the existing deliveries are fully scanned out. The answer tells whether parts
      // without a delivery remain, whatever the stock.
      return (await who(shipping.getPickItemList, { orderId: id, materialNo: '', ...firstPage })).total > 0
    },
  },
}
