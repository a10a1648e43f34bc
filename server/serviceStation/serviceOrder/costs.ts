/*
 * Serves the costs of a service order: what its fees and parts come to, who pays for them, and the
 * payment that charges him. Amounts are kept in cents and become yuan in the answers. The two
 * handlers that write first call `needOrderWithOpenCosts`, so costs stay fixed while a payment
 * exists. Naming the payer stores him with the order, confirming the costs opens the payment, and
 * its `paid` hook takes the order on.
 */
import { sumBy } from 'es-toolkit'
import { anyOf, homeStations, maker } from '@/api/audience'
import * as api from '@/api/serviceStation/cost'
import { blankCustomer, getCustomerCodeByUserInfo, invoiceFlags } from '@/api/serviceStation/customer'
import { busiTypes, discountTypes, payWays, type PayWay } from '@/api/serviceStation/payment'
import { isWithCrew } from '@/api/serviceStation/serviceOrder'
import { times } from '@/utils/money'
import type { Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { organisations } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import {
  demoCustomer,
  invoiceCustomer,
  keepCustomer,
  ourCustomers,
  stationCustomers,
  type Customer,
} from '../customers'
import { toYuan } from '../cents'
import { newPayment, openPayment, paidAt, paymentKind, paymentOf } from '../payment'
import { codesOf, seenOrders, serviceOrders } from '.'
import { materials } from '../catalogue'
import { stockAt, storehouses } from '../stock'
import { leftToSell, partsToSell, salesOfCosts } from '../terminalSales/sales'
import { demoOrderId, demoStations } from './cast'
import {
  coveredCents,
  feesOf,
  isForSale,
  isPastWarranty,
  owedCents,
  partsOf,
  type FeeLine,
  type PartLine,
} from './costLines'
import type { Order } from './kinds'
import { step } from './work'

/** Whether costs can be entered: while the crew works, and until the customer is charged. */
export const takesCosts = (order: Stored<Order>) => isWithCrew(order) || step.pay.isPossible(order)

/** An order whose costs can still change. */
export function needOrderWithOpenCosts(id: number | undefined, call: Call) {
  // The order of the checks decides what the user reads: an order out of his sight, then an
  // existing payment, and last the state of the work.
  const order = seenOrders(call).need(id)
  refuseUnless(!paymentOf(busiTypes.costs, order.id), '已生成支付单，不能修改费用')
  refuseUnless(takesCosts(order), '该工单当前不能修改费用')
  return order
}

/**
 * Parts from these sources come from no store of the station. `shownPart` looks here first and
 * searches for a storehouse just when the source is missing here.
 */
export const sourceNames: Record<string, string> = {
  BUYING: '外购件',
  TERMINAL_SELL: '终端销售',
  [api.borrowedSource]: '个人借件',
}

const outsourcingOf = ({ entrustFlag, entrustFranchiseeId }: PartLine | FeeLine) => ({
  entrustFlagName: entrustFlag ? '是' : '否',
  entrustFranchiseeName: stationDictionaries.textOf('entrust_franchisee', entrustFranchiseeId),
})

/**
 * Joins a stored line with its material, its operation and the stock of the order's station. The
 * material must be in the catalogue and offer the line's `repairType`, or this throws. Work hours
 * are those of one piece times the quantity, and the inventory is the sum over the station's
 * stores.
 */
export function shownPart(line: Stored<PartLine>): api.MaintainItem {
  const { cents, ...fields } = line
  const { materialNo, materialName, unit, operations } = materials.get(line.materialId)!
  const operation = operations.find(one => one.code === line.repairType)!
  // Stays `undefined` for parts that are not for sale, so that 0 can mean that everything has been
  // sold.
  const quantityToSell = isForSale(line) ? leftToSell(line) : undefined
  return {
    ...fields,
    ...outsourcingOf(line),
    maintenanceItemId: line.id,
    materialNo,
    materialName,
    materialActualPrice: toYuan(cents),
    materialStorehouseId: quantityToSell === 0 ? 0 : line.materialStorehouseId,
    quantityToSell,
    materialInventoryUnit: unit,
    supplierStorehouseInventory: sumBy(
      stockAt(serviceOrders.get(line.workOrderId)!.orgId, line.materialId),
      row => row.quantity,
    ),
    materialStorehouseName:
      sourceNames[line.materialSourceType] ?? storehouses.get(line.materialStorehouseId)!.name,
    repairTypeName: operation.name,
    workHours: times(operation.workHours, line.materialQuantity),
    warrantyType: isPastWarranty(line) ? 'OUT_WARRANTY' : 'IN_WARRANTY',
  }
}

/**
 * A fee counts as one piece, so its price and its original amount are the same: 10030 cents read
 * as 100.3 in both. The amount audited is the amount applied for.
 */
export function shownFee(line: Stored<FeeLine>): api.CostItem {
  const { cents, applyCents, ...fields } = line
  return {
    ...fields,
    ...outsourcingOf(line),
    typeName: stationDictionaries.textOf('work_order_cost_type', line.type)!,
    quantity: 1,
    applyPrice: toYuan(cents),
    originalAmount: toYuan(cents),
    applyAmount: toYuan(applyCents),
    auditAmount: toYuan(applyCents),
  }
}

/** Whether a fee's `applyCents` are conceded to the customer, and not claimed from the maker. */
export const isConcession = (warrantyType: api.WarrantyType, order: Order) =>
  api.isConcession(warrantyType, order, organisations.get(order.orgId)!.fictitionFlag)

serve(api.getIsDirectType, homeStations, (_, { org }) => org.orgExtType === 'FRANCHISEE')

// Once there is a payment, its amount and customer come before those worked out from the order, so
// the answer matches what was charged. Before that the sum is calculated anew at each call, and
// `id` and `status` are absent.
serve(api.getCostOrderDetail, anyOf(homeStations, maker), ({ id }, call) => {
  const order = seenOrders(call).need(id)
  const payment = paymentOf(busiTypes.costs, order.id)
  // The payer is unknown until somebody names him, so what is read from him below may be missing.
  const payer = stationCustomers.get(order.payerId)
  return {
    ...(payment && { id: payment.id, status: payment.status }),
    actualAmount: toYuan(payment?.cents ?? owedCents(order)),
    // By default the buyer of some of the parts pays for the rest, too.
    crmNo: (payment?.customer ?? payer ?? salesOfCosts(order.id).at(-1)?.customer)?.crmNo,
    invoiceFlag: order.invoiceFlag,
    newTerminalSellFlag: partsToSell(order.id).length > 0,
    contactMan: order.contactMan,
    contactPhone: order.contactPhone,
    customerName: payer?.customerName,
    remark: order.techDesc,
    costAndMaintainDto: {
      maintainList: partsOf(order).map(shownPart),
      workOrderCost: { costItemList: feesOf(order).map(shownFee) },
    },
  }
})

serve(getCustomerCodeByUserInfo, homeStations, ({ workOrderId, invoiceFlag, ...info }, call) => {
  const order = needOrderWithOpenCosts(workOrderId, call)
  // Without an invoice just an individual can pay, and he is made up from the contact of the
  // order. The details he sent are then not used, apart from his `orgType`.
  const wantsInvoice = invoiceFlag === invoiceFlags.wanted
  refuseUnless(wantsInvoice || info.orgType === 'INDIVIDUAL', '企业客户需要开票')
  // `info` is spread after the blank customer, so missing fields become blank while those that
  // were sent win.
  const { id: payerId, crmNo } = keepCustomer(
    order.orgId,
    wantsInvoice
      ? invoiceCustomer({ ...blankCustomer(), ...info })
      : {
          orgType: info.orgType,
          customerName: order.contactMan,
          phone: order.contactPhone,
          idNo: '',
          taxNo: '',
        },
  )
  // The order refers to the payer by id. Naming another one moves this reference, and other orders
  // keep theirs.
  serviceOrders.update(order.id, { payerId, invoiceFlag })
  return crmNo
})

/**
 * The amount is worked out here and goes into the payment as a number, so a bill has to be made
 * after the last change to the costs.
 */
const billFor = (order: Stored<Order>, customer: Customer, payWay: PayWay) => ({
  orgId: order.orgId,
  busiType: busiTypes.costs,
  linkBusiId: order.id,
  linkBusiNo: order.orderNo,
  customer,
  payWay,
  cents: owedCents(order),
})

serve(api.costComfirmReceipt, homeStations, ({ workOrderId, crmNo, payWay }, call) => {
  const order = needOrderWithOpenCosts(workOrderId, call)
  // An order that is wholly under warranty or covered owes 0, and no payment is opened for it.
  refuseUnless(owedCents(order), '保外应收总费用为0')
  // Costs may be entered while the crew is still working, so passing `needOrderWithOpenCosts` does
  // not yet mean that the order can be paid.
  refuseUnless(step.pay.isPossible(order), '请先完成现场完工')
  const customer = ourCustomers(call).need(one => one.crmNo === crmNo)
  openPayment({ ...billFor(order, customer, payWay), collectorId: call.member.id })
})

// Tells the payment module what is particular to costs: how the bill describes the order, what
// happens when it is paid, and which demo payments exist.
paymentKind(busiTypes.costs, {
  describe(id) {
    const order = serviceOrders.get(id)!
    const { contactMan, contactPhone, invoiceFlag, submitTime: createTime, techDesc: remark } = order
    const { typeName, statusName } = codesOf(order)
    // When no coupon covers anything this is 0, and spreading 0 below adds no fields, so the bill
    // has no discount. With 45 yuan owed and 45 covered, it shows 90 before the discount.
    const covered = coveredCents(order)
    // Parts for sale are left out because the terminal sale charges them. Parts under warranty
    // stay on the list at price 0, so that the customer sees what was fitted.
    const materialList = partsOf(order)
      .filter(part => !isForSale(part))
      .map(shownPart)
      .map(part => ({
        materialId: part.materialId,
        materialNo: part.materialNo,
        materialName: part.materialName,
        unit: part.materialInventoryUnit!,
        sellPrice: part.warrantyType === 'OUT_WARRANTY' ? part.materialActualPrice : 0,
        sellQuantity: part.materialQuantity,
      }))
    return {
      typeName,
      statusName,
      contactMan,
      contactPhone,
      creatorName: contactMan,
      createTime,
      invoiceFlag,
      remark,
      materialList,
      ...(covered && {
        orderAmount: toYuan(owedCents(order) + covered),
        busiOrderDiscountDto: { discountType: discountTypes.byAmount, reduceAmount: toYuan(covered) },
      }),
    }
  },
  paid: ({ linkBusiId }) => void step.pay(serviceOrders.get(linkBusiId)!),
  // Each demo station gets one open payment and two paid ones, dated by the finish of their
  // orders. These three demo jobs must therefore have a finish mark, and the station at least one
  // customer.
  demo: () =>
    demoStations.flatMap(orgId => {
      const customer = stationCustomers.where('orgId', orgId).at(0)!
      const [unpaid, paid, onCredit] = (['unpaid', 'paid', 'toEvaluate'] as const).map(job =>
        serviceOrders.get(demoOrderId(job, orgId))!,
      )
      return [
        newPayment(billFor(unpaid, customer, payWays.transfer), unpaid.marks.finish!.time),
        paidAt(paid.marks.finish!.time, billFor(paid, customer, payWays.byCode)),
        paidAt(
          onCredit.marks.finish!.time,
          billFor(onCredit, demoCustomer(orgId, 'station'), payWays.onCredit),
        ),
      ]
    }),
})
