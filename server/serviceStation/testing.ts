import { groupBy, isEqual, mapValues, pick, pickBy, range, sum, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import * as repairing from '@/api/serviceStation/accident'
import * as rewards from '@/api/serviceStation/bonus'
import * as borrowing from '@/api/serviceStation/borrowOrder'
import { checkStatus } from '@/api/serviceStation/checkOrder'
import * as costs from '@/api/serviceStation/cost'
import { asCustomInfo, getCustomerCodeByUserInfo } from '@/api/serviceStation/customer'
import * as wishes from '@/api/serviceStation/intention'
import * as invoicing from '@/api/serviceStation/invoice'
import * as shipping from '@/api/serviceStation/partStation'
import * as paying from '@/api/serviceStation/payment'
import { Addantifake, Deleteantifake } from '@/api/serviceStation/antiFake'
import { saveReceiptVoucher } from '@/api/serviceStation/receiptVoucher'
import { submitAbnorm } from '@/api/serviceStation/serviceOrder'
import * as selling from '@/api/serviceStation/terminalSales'
import { openTasks } from '@server/core/approvalFlow'
import { decide, waitingApprovals, withdraw } from '@server/core/approvals'
import { at, cast, demoPassword, orgs } from '@server/core/cast'
import { timeAgo } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { members } from '@server/core/people'
import { trades, wallets } from '@server/office/wallet'
import { ways, type Dice, type RandomWork } from '@server/randomWork'
import { backend, lastPin, person } from '@server/testing'
import { password } from '@/utils/encrypt'
import { accidents } from './accidents'
import { couponOrders, totalOf } from './activeOrder'
import { scans, traceCode } from './antiFake'
import { bonuses } from './bonus'
import { borrowOrders, figuresOf, holdingsOf, returnOrders } from './borrowOrder'
import { checks } from './checkOrder/records'
import { customerWith, demoCustomer } from './customers'
import { actionsOn, intentions } from './intentions'
import { shopOrders } from './partStation'
import { buyerOf, owed, paymentOf, paymentOrders } from './payment'
import { bankFlows, leftOf, settlements } from './payment/flows'
import { invoices } from './payment/invoicing'
import { serviceOrders } from './serviceOrder'
import { owedCents, partLines, partsOf, type PartLine } from './serviceOrder/costLines'
import { centralStoreId, materials, stock, storehouses, type Hold } from './stock'
import { demoSaleId } from './terminalSales/cast'
import { contracts, executableOf } from './terminalSales/contracts'
import { returnOf, returns } from './terminalSales/returns'
import { isPaid, keptOf, payableOf, sales, stands } from './terminalSales/sales'

const { saved, voided } = selling.saleStatus
const { busiTypes, paymentStatuses, payWays } = paying
const { toManager, toEngineer, toShip } = wishes.intentionStatuses

/** The parts of a terminal sale by a station's manager, who sells them to a person, unless something else is said. */
export const saleRequest = (orgId: number, changes: Partial<selling.SaleRequest>): selling.SaleRequest => ({
  ...sales.get(demoSaleId('saved', orgId))!.terms,
  crmInfo: asCustomInfo(demoCustomer(orgId, 'person')),
  orgType: 'INDIVIDUAL',
  materialList: [],
  attachUrlList: [],
  ...changes,
})

/** A part that a repair takes from the station's store, unless something else is said. */
export const partBody = (changes: Partial<costs.PartBody> & { workOrderId: number }): costs.PartBody => ({
  materialId: 1,
  materialStorehouseId: 111,
  materialSourceType: 'STORE',
  materialActualPrice: 45,
  maintainQuality: 2,
  repairType: 'REPLACE',
  faultPart: '滤清器',
  faultPhenomenon: '渗漏',
  qualityProblemFlag: 0,
  responsibleParty: '不定责',
  borrowIds: [],
  productCode: '',
  sn: '',
  entrustFlag: 0,
  ...changes,
})

export const managers = [cast.stationManager, at(cast.stationManager, orgs.socialStation)].map(person)
type Manager = (typeof managers)[number]
export const managerOf = (orgId: number) => managers.find(one => one.member.orgId === orgId)!
const isManagers = ({ memberId }: { memberId: number }) => managers.some(one => one.member.id === memberId)
const firstPage = { pageNum: 1, pageSize: 20 }
const mainStoreOf = (orgId: number) => storehouses.find(store => store.orgId === orgId)!.id

const lineOf = (materialId: number, cents: number, quantity: number) => ({
  ...pick(materials.get(materialId)!, ['materialNo', 'materialName']),
  materialId,
  sellPrice: cents / 100,
  quantity,
})
/** Of the first few, so that they run short. */
function someParts({ upTo }: Dice) {
  const { id, cents } = materials.get(upTo(8))!
  return lineOf(id, cents, upTo(4))
}

/** What a manager sells, to whom and from where. */
const origins: ((dice: Dice, who: Manager) => Partial<selling.SaleRequest>)[] = [
  dice => ({ materialList: [someParts(dice)] }),
  dice => ({ materialList: [someParts(dice)], discount: 0.8 }),
  dice => ({
    materialList: [someParts(dice)],
    intentionOrderId: dice.oneOf(intentions.all(one => one.status === toManager || one.status === toEngineer))
      .id,
  }),
  (dice, { member }) => ({
    materialList: [someParts(dice)],
    personalBorrowFlag: true,
    borrowIds: [dice.oneOf(borrowOrders.all(one => one.memberId === member.id)).id],
  }),
  (dice, { member }) => {
    const isOurs = ({ orgId }: { orgId: number }) => orgId === member.orgId
    const contract = dice.oneOf(contracts.all(isOurs).filter(one => one.items.length))
    const { materialId, cents } = dice.oneOf(contract.items)
    return {
      ...pick(contract, ['requirementType', 'contractNo']),
      contractId: contract.id,
      contractUrlList: [demoPhoto('合同')],
      accidentId: accidents.find(isOurs)!.id,
      crmInfo: asCustomInfo(customerWith(contract.crmNo)),
      materialList: [lineOf(materialId, cents, dice.upTo(3))],
    }
  },
  dice => {
    const isForSale = (one: PartLine) => one.materialStorehouseId === costs.pseudoSources.TERMINAL_SELL
    const { workOrderId, materialId, cents, materialQuantity } = dice.oneOf(partLines.all(isForSale))
    return { workOrderId, materialList: [lineOf(materialId, cents, materialQuantity)] }
  },
]

const openPayment = ({ oneOf }: Dice) =>
  oneOf(paymentOrders.all(one => one.status === paymentStatuses.unpaid))
const atTheTill = (tradeNo: string, form: Record<string, string> = {}) =>
  backend.request(`/share/web/pay/${tradeNo}`, { method: 'POST', body: new URLSearchParams(form) })
const proof = { voucherFileUrl: demoPhoto('凭证'), thirdFileUrl: demoPhoto('付款函'), remark: '' }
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
    .all(one => one.type === borrowing.returnTypes.givenBack && Boolean(one.settleTime))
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

/** Checks that the answer stays what it is now. */
const same = (read: () => unknown) => () => {
  const before = read()
  return () => expect(read()).toEqual(before)
}

export const randomWork: RandomWork = {
  steps: {
    'save a sale'(dice) {
      const who = dice.oneOf(managers)
      return who(
        selling.saveTerminalOrder,
        saleRequest(who.member.orgId, {
          crmInfo: asCustomInfo(demoCustomer(who.member.orgId, dice.oneOf(['person', 'regular', 'station']))),
          ...dice.oneOf(origins)(dice, who),
        }),
      )
    },
    async 'sell at the till'(dice) {
      const who = dice.oneOf(managers)
      const { orgId } = who.member
      const request = saleRequest(orgId, dice.oneOf(origins)(dice, who))
      const orderId = await who(selling.saveTerminalOrder, request)
      await who(selling.submitTerminalOrder, {
        orderId,
        invoiceFlag: 0,
        invoiceId: 0,
        payWay: payWays.byCode,
      })
      return atTheTill(paymentOf(busiTypes.sale, orderId)!.tradeNo)
    },
    'submit a sale'(dice) {
      const { id: orderId, orgId } = dice.oneOf(sales.all(one => one.status === saved))
      const payWay = dice.oneOf(Object.values(payWays))
      return managerOf(orgId)(selling.submitTerminalOrder, { orderId, invoiceFlag: 0, invoiceId: 0, payWay })
    },
    'void a sale'(dice) {
      const { id: orderId, orgId } = dice.oneOf(sales.all(one => one.status < voided))
      return managerOf(orgId)(selling.cancelTerminalOrder, { orderId, cancelReason: '客户取消' })
    },
    'sign for a sale'(dice) {
      const { id: orderId, orgId } = dice.oneOf(sales.all(isPaid))
      return managerOf(orgId)(selling.terminalOrderSign, { orderId, signImages: [demoPhoto('签字')] })
    },
    'return parts of a sale'(dice) {
      const latest = sales.all(one => isPaid(one) && !returnOf(one.id)).slice(-6)
      const { id: busiPurchaseOrderId, orgId, lines } = dice.oneOf(latest)
      const returned = dice.isLucky() ? lines : [dice.oneOf(lines)]
      const returnItemPhotos = { attachCode: '', attachName: '', attachUrlList: [demoPhoto('配件')] }
      return managerOf(orgId)(selling.saveReturnBusiOrder, {
        busiPurchaseOrderId,
        retReasonOption: '配件销售错误',
        retReason: '型号不符',
        operateType: 'COMMIT',
        materialList: returned.map(({ materialId, quantity }) => ({
          materialId,
          materialName: materials.get(materialId)!.materialName,
          quantity: dice.isLucky() ? quantity : dice.upTo(quantity),
          returnItemPhotos,
        })),
      })
    },

    'pay by code': dice => atTheTill(openPayment(dice).tradeNo),
    'transfer money': dice => {
      const { tradeNo, customer } = openPayment(dice)
      return atTheTill(tradeNo, { payer: customer.customerName, amount: String(dice.upTo(400)) })
    },
    'confirm a payment'(dice) {
      const { orgId, linkBusiId: busiId, busiType } = openPayment(dice)
      return managerOf(orgId)(paying.submitPayInfo, { busiId, busiType })
    },
    'settle a payment'(dice) {
      const { id: paymentOrderId, orgId } = openPayment(dice)
      const { statementCode } = dice.oneOf(bankFlows.all(one => one.orgId === orgId && leftOf(one) > 0))
      return managerOf(orgId)(saveReceiptVoucher, { ...proof, paymentOrderId, statementCode })
    },
    async 'pay on credit'(dice) {
      const payment = dice.oneOf(
        paymentOrders.all(one => one.status === paymentStatuses.unpaid && one.payWay === payWays.onCredit),
      )
      const buyer = managerOf(buyerOf(payment)!)
      const { linkBusiId: busiId, busiType } = payment
      const attempt = {
        busiSn: await buyer(paying.getBusinessNo, { busiId, busiType }),
        payChannel: 'CREDIT' as const,
      }
      const tradeDataWithSign = await buyer(paying.getPayInfoBySerial, attempt)
      const { data: phone = '' } = await buyer(paying.getPayChannelMobile, attempt)
      await buyer(paying.getVerificationCode, attempt)
      return buyer(paying.confirmCreditPay, {
        ...attempt,
        tradeDataWithSign,
        smsCode: await lastPin(phone),
        password: await password.MD5(demoPassword),
      })
    },
    'cancel a payment'(dice) {
      const { id, orgId } = openPayment(dice)
      return managerOf(orgId)(paying.submitCancelPayment, { id })
    },
    async 'ask for an invoice'(dice) {
      const { id, orgId, payWay } = dice.oneOf(
        paymentOrders.all(one => one.status === paymentStatuses.paid || one.payWay === payWays.offline),
      )
      const who = managerOf(orgId)
      if (!payWay) await who(invoicing.putOffLineVoice, { id })
      const form = await who(invoicing.getServiceInvoiceDetail, { id })
      const contact = { address: '物流园路1号', bank: '岚川银行', bankAccount: '62', email: 'a@b.cn' }
      return who(invoicing.createServiceInvoice, { ...form, ...contact, orderId: id })
    },
    'issue an invoice again'(dice) {
      const { id: batchRecordId, orgId } = dice.oneOf(
        invoices.all(one => one.status === invoicing.invoiceStatuses.failed),
      )
      return managerOf(orgId)(invoicing.recreateInvoice, { batchRecordId })
    },

    'decide a request': dice => {
      const request = ourRequest(dice)
      const { account } = dice.oneOf(openTasks(request))
      return decide(request.id, account, dice.isLucky(0.7) ? 'completion' : 'reject')
    },
    'withdraw a request': dice => {
      const { id, applicantId } = ourRequest(dice)
      return withdraw(id, members.get(applicantId)!)
    },

    'enter a part of a repair'(dice) {
      const isOpen = ({ status }: { status: string }) =>
        ['DISPATCHED', 'FINISHED_IN_STATION'].includes(status)
      const { id: workOrderId, orgId } = dice.oneOf(serviceOrders.all(isOpen))
      const who = managerOf(orgId)
      const { materialId, sellPrice, quantity } = someParts(dice)
      const source = dice.oneOf(['STORE', 'TERMINAL_SELL', costs.borrowedSource])
      const isBorrowed = (one: { memberId: number }) => one.memberId === who.member.id
      return who(
        costs.getresetStorehouse,
        partBody({
          workOrderId,
          materialId,
          materialSourceType: source,
          materialStorehouseId: source === 'STORE' ? mainStoreOf(orgId) : '',
          materialActualPrice: sellPrice,
          maintainQuality: quantity,
          borrowIds: source === costs.borrowedSource ? [dice.oneOf(borrowOrders.all(isBorrowed)).id] : [],
        }),
      )
    },
    'remove a part of a repair'(dice) {
      const { id: maintenanceItemId, workOrderId } = dice.oneOf(partLines.all())
      return managerOf(serviceOrders.get(workOrderId)!.orgId)(costs.postDeleteRepair, { maintenanceItemId })
    },
    async 'charge a repair'(dice) {
      const { id: workOrderId, orgId } = dice.oneOf(
        serviceOrders.all(one => one.status === 'FINISHED_IN_STATION' && partsOf(one).length > 0),
      )
      const [who, customer] = [managerOf(orgId), asCustomInfo(demoCustomer(orgId, 'regular'))]
      const crmNo = await who(getCustomerCodeByUserInfo, { ...customer, invoiceFlag: 0, workOrderId })
      return who(costs.costComfirmReceipt, {
        workOrderId,
        crmNo,
        payWay: payWays.byCode,
        orgType: 'ENTERPRISE',
      })
    },
    'give up a repair'(dice) {
      const { id: workOrderId, orgId } = dice.oneOf(
        serviceOrders.all(one => one.status === 'DISPATCHED' && partsOf(one).length > 0),
      )
      return managerOf(orgId)(submitAbnorm, { workOrderId, abnormalOption: '1', abnormalDesc: '' })
    },

    async 'borrow parts'(dice) {
      const who = dice.oneOf(managers)
      const [example] = borrowOrders.all(one => one.memberId === who.member.id)
      const { data: id } = await who(borrowing.saveOrEditBorrowOrder, {
        ...pick(example, ['province', 'city', 'district', 'address', 'contactPhone', 'remark']),
        supplierWarehouseId: centralStoreId,
        materialItems: [someParts(dice)],
      })
      return who(borrowing.submitBorrowOrderApproval, { id })
    },
    async 'give borrowed parts back'(dice) {
      const who = dice.oneOf(managers)
      const { id: borrowId, lines } = dice.oneOf(borrowOrders.all(one => one.memberId === who.member.id))
      const { materialNo } = materials.get(dice.oneOf(lines).materialId)!
      const { data: id } = await who(borrowing.saveOrEditReturnOrder, {
        borrowId,
        type: String(borrowing.returnTypes.givenBack),
        remark: '',
        busiAttachDTOList: [],
        materialItems: [{ materialNo, quantity: dice.upTo(3), busiAttachDTOList: [] }],
      })
      return who(borrowing.submitReturnOrder, { id })
    },

    'move an intention order on'(dice) {
      const order = dice.oneOf(intentions.all())
      const { id, orgId } = order
      const who = managerOf(orgId)
      const person = { intentionOrderId: id, account: who.member.id, accountName: '', accountPhone: '' }
      const acts: Partial<Record<wishes.IntentionAction, () => Promise<unknown>>> = {
        CANCEL: () => who(wishes.cancelIntenionOrder, { id }),
        TO_SERVICE_PERSON: () => who(wishes.intentionToServicePerson, person),
        DELIVERY: () => who(wishes.intentionDelivery, { intentionOrderId: id, deliveryMethod: 1 }),
        CONFIRM_RECEIPT: () => who(wishes.intentionConfirmReceipt, { intentionOrderId: id }),
      }
      return dice.oneOf(actionsOn(order).flatMap(action => acts[action] ?? []))()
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
    async 'read the bonuses'(dice) {
      const who = dice.oneOf(managers)
      const months = { commitMonthStart: '200001', commitMonthEnd: '209912' }
      const listed = async () =>
        (await who(rewards.getPartBonusList, { ...firstPage, pageSize: 10_000 })).list
      const before = await listed()
      const totals = (await who(rewards.getPartBonusStatistics, months))!
      const list = await listed()
      if (!isEqual(list, before)) return // a colleague has been faster
      const cents = (...yuan: (number | undefined)[]) => sumBy(yuan, one => Math.round(100 * one!))
      expect(cents(totals.waitConfirmAmount, totals.nextMonthBonus, totals.totalPaidBonus)).toBe(
        cents(...list.map(one => one.bonusAmount)),
      )
      expect(cents(totals.currMonthSale, totals.otherMonthSale)).toBe(
        cents(...list.map(one => one.orderAmount)),
      )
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

  rules: {
    'stock is what came less what went': same(() => pickBy(sums([...stock.all(), ...goneFrom()]), Boolean)),
    'no stock is promised twice': () => () => {
      const promised = sums(promisedFrom())
      for (const { storeId, materialId, quantity } of stock.all())
        expect(quantity, `part ${materialId} in ${storeId}`).toBeGreaterThanOrEqual(
          Math.max(0, promised[`${storeId} ${materialId}`] ?? 0),
        )
      for (const holding of holdingsOf(borrowOrders.all(isManagers)))
        expect(figuresOf(holding).available, holding.order.orderNo).toBeGreaterThanOrEqual(0)
    },
    'paid and owed make up what is charged': () => () => {
      for (const payment of paymentOrders.all(one => one.status !== paymentStatuses.cancelled)) {
        const { id, busiType, linkBusiId, cents, paidCents, heldCents = 0, status } = payment
        const settled = (state: string) =>
          sumBy(
            settlements.all(one => one.paymentOrderId === id && one.state === state),
            one => one.cents,
          )
        const charged = {
          [busiTypes.costs]: () => owedCents(serviceOrders.get(linkBusiId)!),
          [busiTypes.sale]: () => payableOf(sales.get(linkBusiId)!),
          [busiTypes.coupons]: () => totalOf(couponOrders.get(linkBusiId)!),
        }
        expect(charged[busiType](), payment.linkBusiNo).toBe(cents)
        expect(heldCents).toBe(settled('waiting'))
        expect(paidCents).toBeGreaterThanOrEqual(settled('booked'))
        expect(owed(payment)).toBeGreaterThanOrEqual(0)
        expect(status === paymentStatuses.unpaid).toBe(paidCents < cents)
      }
      for (const flow of bankFlows.all()) expect(leftOf(flow)).toBeGreaterThanOrEqual(0)
    },
    'a contract has left what was neither sold nor kept': () => () => {
      for (const contract of contracts.all())
        for (const { materialId, quantity } of contract.items) {
          const made = sales.all(one => one.terms.contractId === contract.id && one.status !== voided)
          const count = (lines: { materialId: number; quantity: number }[]) =>
            sumBy(lines, line => (line.materialId === materialId ? line.quantity : 0))
          const back = returns.all(
            one => one.status === selling.returnStatus.done && made.some(({ id }) => id === one.saleId),
          )
          const left = quantity - sumBy(made, one => count(one.lines)) + sumBy(back, one => count(one.lines))
          expect(executableOf(contract, materialId)).toBe(left)
          expect(left).toBeGreaterThanOrEqual(0)
        }
    },
    'credit follows its trades': same(() =>
      wallets.all().map(({ orgId, balances }) =>
        Math.round(
          100 * (balances.CREDIT ?? 0) -
            100 *
              sumBy(
                trades.all(one => one.orgId === orgId && one.accountType === 'CREDIT'),
                one => one.payAmount,
              ),
        ),
      ),
    ),
    'what is paid on credit stands in the wallet, less what was refunded': () => () => {
      for (const { linkBusiNo, creditCents = 0, refundedCents = 0 } of paymentOrders.all(one =>
        Boolean(one.creditCents),
      )) {
        const drawn = trades.all(one => one.remark.endsWith(linkBusiNo)).map(one => -100 * one.payAmount)
        expect(Math.round(sum(drawn)), linkBusiNo).toBe(creditCents - Math.min(creditCents, refundedCents))
      }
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
          expect(times.length, linkBusiNo).toBe(processStatus / 10)
          expect(times, linkBusiNo).toEqual(times.toSorted())
          const sold = linked[repairing.linkedKinds.sold]
          expect(
            sold.filter(one => !stands(sales.get(one.id)!)),
            linkBusiNo,
          ).toEqual([])
        }
      }
    },
    'a bonus is reckoned on what a sale has brought': () => () => {
      for (const { linkBusiNo, cents, refundedCents = 0 } of paymentOrders.all(
        one => one.busiType === busiTypes.sale && Boolean(one.payTime),
      ))
        expect(
          sumBy(
            bonuses.all(one => one.orderNo === linkBusiNo),
            one => one.cents,
          ),
          linkBusiNo,
        ).toBe(cents - refundedCents)
    },
  },

  todos: {
    配件意向单({ bizNo }) {
      const order = intentions.only({ orderNo: bizNo })
      const sale = sales.get(order.terminalSellOrderId)
      return sale && order.status < toShip ? sale.status === saved : actionsOn(order).length > 1
    },
    工单派工: ({ bizNo }) => serviceOrders.only({ orderNo: bizNo }).status === 'NO_DISPATCHED',
    服务工单: ({ bizNo }) => serviceOrders.only({ orderNo: bizNo }).status === 'DISPATCHED',
  },
}
