import { groupBy, mapValues, pickBy, range, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import * as repairing from '@/api/serviceStation/accident'
import { Addantifake, Deleteantifake } from '@/api/serviceStation/antiFake'
import * as rewards from '@/api/serviceStation/bonus'
import { returnTypes } from '@/api/serviceStation/borrowOrder'
import { checkStatus } from '@/api/serviceStation/checkOrder'
import { encourageOrderList, evaluateModify, inspire } from '@/api/serviceStation/incentive'
import * as wishes from '@/api/serviceStation/intention'
import * as invoicing from '@/api/serviceStation/invoice'
import * as shipping from '@/api/serviceStation/partStation'
import { busiTypes } from '@/api/serviceStation/payment'
import { saleStatus } from '@/api/serviceStation/terminalSales'
import { waitingApprovals, withdraw } from '@server/core/approvals'
import { timeAgo } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { members } from '@server/core/people'
import { agree, decideRandomly, same, ways, type Dice, type RandomWork } from '@server/randomWork'
import { accidents } from './accidents'
import { scans, traceCode, type Scan } from './antiFake'
import { bonuses } from './bonus'
import { borrowOrders, returnOrders } from './borrowOrder'
import { checks } from './checkOrder/records'
import { actionsOn, intentions } from './intentions'
import { shopOrders } from './partStation'
import { paymentOrders } from './payment'
import { partLines } from './serviceOrder/costLines'
import { receiverAddresses } from './receiverAddresses'
import { mainStoreOf, materials, stock, type Hold } from './stock'
import { isPaid, keptOf, sales, stands } from './terminalSales/sales'
import { managerOf, managers, someParts } from './testing'

const { saved, voided } = saleStatus

const firstPage = { pageNum: 1, pageSize: 20 }
const ours = (title: string) => /终端销售|三方付款|借件单|核销单|申请 |异常完工/.test(title)
const ourRequest = ({ oneOf }: Dice) => oneOf(waitingApprovals().filter(one => ours(one.title)))
type Quantity = { storeId: number; materialId: number; quantity: number }

const inStores = (holds: Hold[]) =>
  holds.flatMap(({ storeId, ...one }) => (storeId ? { ...one, storeId } : []))

/** What the records say has left a store, less what has come back. */
const goneFrom = (): Quantity[] => [
  ...sales
    .all(isPaid)
    .flatMap(({ terms, lines }) =>
      lines
        .filter(line => !line.shares)
        .map(line => ({ ...line, storeId: Number(terms.toStorehouseId), quantity: keptOf(line) })),
    ),
  ...partLines
    .all(line => line.materialSourceType === 'STORE')
    .map(line => ({ ...line, storeId: Number(line.materialStorehouseId), quantity: line.materialQuantity })),
  ...borrowOrders
    .all(one => Boolean(one.deliverTime))
    .flatMap(({ storeId, lines }) => lines.map(line => ({ ...line, storeId }))),
  ...checks.all(one => one.status === checkStatus.done).flatMap(({ holds = [] }) => inStores(holds)),
  ...returnOrders
    .all(one => one.type === returnTypes.givenBack && Boolean(one.settleTime))
    .flatMap(({ borrowId, lines }) =>
      lines.map(line => ({
        ...line,
        storeId: borrowOrders.get(borrowId)!.storeId,
        quantity: -line.quantity,
      })),
    ),
  ...scans
    .all(one => Boolean(one.orderId))
    .map(({ orgId, orderId, materialNo }) => ({
      storeId: mainStoreOf(orgId),
      materialId: materials.only({ materialNo }).id,
      quantity: shopOrders.get(orderId)!.supplierId === orgId ? 1 : -1,
    })),
]

/** What a store still has to give to unpaid sales and to deliveries. */
const promisedFrom = (): Quantity[] => [
  ...sales
    .all(one => one.status !== voided && !isPaid(one))
    .flatMap(({ terms, lines }) =>
      lines.filter(line => !line.shares).map(line => ({ ...line, storeId: Number(terms.toStorehouseId) })),
    ),
  ...checks.all(one => one.status === checkStatus.inApproval).flatMap(({ holds = [] }) => inStores(holds)),
  ...shopOrders.all().flatMap(({ supplierId, deliveries }) =>
    deliveries.flatMap(({ id, lines }) =>
      lines.map(({ materialId, quantity }) => {
        const { materialNo } = materials.get(materialId)!
        const sent = scans.all(
          one => one.targetId === id && one.orgId === supplierId && one.materialNo === materialNo,
        )
        return { storeId: mainStoreOf(supplierId), materialId, quantity: quantity - sent.length }
      }),
    ),
  ),
]

const sums = (rows: Quantity[]) =>
  mapValues(
    groupBy(rows, row => `${row.storeId} ${row.materialId}`),
    some => sumBy(some, row => row.quantity),
  )

export const randomWork: RandomWork = {
  steps: {
    'decide a request': dice => decideRandomly(ourRequest(dice), dice),
    'withdraw a request': dice => {
      const { id, applicantId } = ourRequest(dice)
      return withdraw(id, members.get(applicantId)!)
    },
    'order parts for a customer'(dice) {
      const who = dice.oneOf(managers)
      const { userName, userPhone, nationCode, receiverAddressVO, carInfoList } = intentions.all()[0]
      return who(wishes.intentionProxyCustomerCreate, {
        userName,
        userPhone,
        nationCode,
        carInfoList,
        selfPickupFlag: 0,
        receiverAddress: receiverAddressVO,
        storehouseId: mainStoreOf(who.member.orgId),
        materialList: [someParts(dice)],
      })
    },
    'move an intention order on'(dice) {
      const order = dice.oneOf(intentions.all())
      const { id, orgId } = order
      const who = managerOf(orgId)
      const person = { intentionOrderId: id, account: who.member.id, accountName: '', accountPhone: '' }
      const acts: Partial<Record<wishes.IntentionAction, () => Promise<unknown>>> = {
        CANCEL: () => who(wishes.cancelIntenionOrder, { id }),
        TO_PARTS_MANAGER: () => who(wishes.intentionDispatchToPartsManager, person),
        CHANGE_PARTS_MANAGER: () => who(wishes.intentionChangePartsManager, person),
        TO_SERVICE_PERSON: () => who(wishes.intentionToServicePerson, person),
        CHANGE_SERVICE_PERSON: () => who(wishes.intentionChangeServicePerson, person),
        DELIVERY: () => who(wishes.intentionDelivery, { intentionOrderId: id, deliveryMethod: 1 }),
        CONFIRM_RECEIPT: () => who(wishes.intentionConfirmReceipt, { intentionOrderId: id }),
      }
      return dice.oneOf(actionsOn(order).flatMap(action => acts[action] ?? []))()
    },

    async 'keep an address or the title of an invoice'(dice) {
      const who = dice.oneOf(managers)
      const known = await who(wishes.intentionReceiverAddressList)
      const title = (await who(invoicing.historyInvoiceList, { invoiceName: '', orgType: '', ...firstPage }))
        .list
      return dice.oneOf([
        () => who(wishes.intentionAddOrUpdateAddress, { ...dice.oneOf(known), isDefault: dice.upTo(2) - 1 }),
        () => who(wishes.intentionAddOrUpdateAddress, { ...dice.oneOf(known), id: undefined as never }),
        () => who(wishes.intentionDeleteAddress, { id: Number(dice.oneOf(known).id) }),
        () => who(invoicing.historyInvoiceAdd, dice.oneOf(title ?? [])),
        () => who(invoicing.historyInvoiceUpdate, dice.oneOf(title ?? [])),
        () => who(invoicing.historyInvoiceDelete, { id: dice.oneOf(title ?? []).id! }),
      ])()
    },

    async 'report an accident'(dice) {
      const who = dice.oneOf(managers)
      const { engineers } = await who(repairing.getAccidentChoices, {})
      return who(repairing.addAccidentCar, {
        vin: dice.oneOf(accidents.all()).vin,
        faultTime: timeAgo(dice.upTo(40), 'hour'),
        faultType: dice.upTo(4),
        faultLevel: dice.upTo(3),
        dutyWorkerNo: String(dice.oneOf(engineers).dicCode),
        customerName: '恒远物流有限公司',
        faultReason: '雨天路滑',
        faultDesc: '前保险杠损坏',
      })
    },
    async 'go on with the repair of an accident'(dice) {
      const { id, orgId, linked, processStatus } = dice.oneOf(accidents.all().slice(-8))
      const who = managerOf(orgId)
      const ordersOf = async (busiType: repairing.LinkedKind) => {
        const { list } = await who(repairing.queryBusinessOrderNo, { faultId: id, busiType, ...firstPage })
        const added = dice.isLucky(0.3) && list.length ? [dice.oneOf(list)] : []
        return [...linked[busiType], ...added].map(one => one.orderNo)
      }
      return who(repairing.updateAccidentCarInfo, {
        id,
        processFinishTime: dice.isLucky() ? timeAgo(dice.upTo(3) - 1, 'hour') : '',
        faultProgress: '已完成',
        materialOrderNoList: await ordersOf(repairing.linkedKinds.bought),
        sellOrderNoList: await ordersOf(repairing.linkedKinds.sold),
        busiAttachDTOList: ['scene', 'repaired'].map(attachCode => ({
          attachCode,
          attachUrlList: processStatus === repairing.stages.delivery ? [demoPhoto(attachCode)] : [],
        })),
      })
    },
    async 'say whether an incentive has arrived'(dice) {
      const who = dice.oneOf(managers)
      const inspireStatus = dice.oneOf([inspire.received, inspire.notReceived])
      const { list } = await who(encourageOrderList, { workOrderNo: '', inspireStatus: '', ...firstPage })
      return who(evaluateModify, { ...dice.oneOf(list), inspireStatus })
    },
    'promise a delivery'(dice) {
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
      const code = traceCode(
        materials.get(dice.oneOf(lines).materialId)!,
        (busiDeliverId % 1000) * 3 + dice.upTo(3),
      )
      return managerOf(dice.oneOf([supplierId, supplierId, purchaserId]))(Addantifake, {
        busiDeliverId,
        code,
        sn: '',
        deviceId: '',
      })
    },
    'take a scan back'(dice) {
      const { id, orgId } = dice.oneOf(scans.all(one => Boolean(one.orderId)))
      return managerOf(orgId)(Deleteantifake, { ids: [id] })
    },
  },

  reads: {
    async 'read the bonuses'(dice) {
      const who = dice.oneOf(managers)
      const months = { commitMonthStart: '200001', commitMonthEnd: '209912' }
      const { list } = await who(rewards.getPartBonusList, { ...firstPage, pageSize: 10_000 })
      const totals = (await who(rewards.getPartBonusStatistics, months))!
      const cents = (...yuan: (number | undefined)[]) => sumBy(yuan, one => Math.round(100 * one!))
      expect(cents(totals.waitConfirmAmount, totals.nextMonthBonus, totals.totalPaidBonus)).toBe(
        cents(...list.map(one => one.bonusAmount)),
      )
      expect(cents(totals.currMonthSale, totals.otherMonthSale)).toBe(
        cents(...list.map(one => one.orderAmount)),
      )
    },
  },

  rules: {
    'a wish for parts and its sale name each other as long as that stands': () => () => {
      for (const { id, orderNo, terminalSellOrderId } of intentions.all())
        if (terminalSellOrderId && sales.get(terminalSellOrderId))
          agree(Number(sales.get(terminalSellOrderId)!.terms.intentionOrderId), id, orderNo)
      for (const { id, orderNo, status, terms } of sales.all())
        if (terms.intentionOrderId && status !== voided)
          agree(intentions.get(terms.intentionOrderId)?.terminalSellOrderId, id, orderNo)
    },
    'stock is what came less what went': same(() => pickBy(sums([...stock.all(), ...goneFrom()]), Boolean)),
    'a station has one default address at most': () => () => {
      const defaults = receiverAddresses.all(one => Boolean(one.isDefault)).map(one => one.orgId)
      expect(new Set(defaults).size).toBe(defaults.length)
    },
    'no stock is promised twice': () => () => {
      const promised = sums(promisedFrom())
      for (const { storeId, materialId, quantity } of stock.all())
        expect(quantity, `part ${materialId} in ${storeId}`).toBeGreaterThanOrEqual(
          Math.max(0, promised[`${storeId} ${materialId}`] ?? 0),
        )
    },
    'an accident goes its way, stage by stage, and names orders that stand': () => {
      const { stages } = repairing
      const check = ways(
        accidents,
        'processStatus',
        Object.fromEntries(range(stages.first, stages.completed, 10).map(stage => [stage, [stage + 10]])),
      )()
      return () => {
        check()
        for (const { linkBusiNo, processStatus, progressList, linked } of accidents.all()) {
          const times = progressList.map(one => one.finishTime)
          agree(times.length, processStatus / 10, linkBusiNo)
          agree(times, times.toSorted(), linkBusiNo)
          const sold = linked[repairing.linkedKinds.sold]
          agree(
            sold.filter(one => !stands(sales.get(one.id)!)),
            [],
            linkBusiNo,
          )
        }
      }
    },
    'a bonus is reckoned on what a sale has brought': () => () => {
      for (const { linkBusiNo, cents, refundedCents = 0 } of paymentOrders.all(
        one => one.busiType === busiTypes.sale && Boolean(one.payTime),
      ))
        agree(
          sumBy(
            bonuses.all(one => one.orderNo === linkBusiNo),
            one => one.cents,
          ),
          cents - refundedCents,
          linkBusiNo,
        )
    },
  },

  todos: {
    async 评价激励({ bizNo: workOrderNo }, who) {
      const paid = { workOrderNo, inspireStatus: inspire.paid, ...firstPage }
      const { list } = await who(encourageOrderList, paid)
      return who(evaluateModify, { ...list[0], inspireStatus: inspire.received })
    },
    async 配件订单({ bizNo: orderNo }, who) {
      const { id, supplierId, deliveries } = shopOrders.only({ orderNo })
      const isOut = supplierId === who.member.orgId
      const scan = (busiDeliverId: number, code: string) =>
        who(Addantifake, { busiDeliverId, code, sn: '', deviceId: '' })
      const pieces = scans.where('orderId', id)
      if (!isOut) {
        const isHere = ({ sourceCode }: Scan) =>
          pieces.some(one => one.orgId !== supplierId && one.sourceCode === sourceCode)
        const { targetId, sourceCode } = pieces.find(one => one.orgId === supplierId && !isHere(one))!
        return scan(targetId, sourceCode)
      }
      for (const delivery of deliveries)
        for (const { materialId, quantity } of delivery.lines) {
          const part = materials.get(materialId)!
          const isOfLine = (one: Scan) =>
            one.targetId === delivery.id && one.orgId === supplierId && one.materialNo === part.materialNo
          if (pieces.filter(isOfLine).length < quantity) return scan(delivery.id, traceCode(part, 9999))
        }
      return (await who(shipping.getPickItemList, { orderId: id, materialNo: '', ...firstPage })).total > 0
    },
    配件意向单({ bizNo }) {
      const order = intentions.only({ orderNo: bizNo })
      const sale = sales.get(order.terminalSellOrderId)
      return sale && order.status < wishes.intentionStatuses.toShip
        ? sale.status === saved
        : actionsOn(order).length > 1
    },
  },
}
