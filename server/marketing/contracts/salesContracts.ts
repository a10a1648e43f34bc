/*
 * Answers the sales force's calls about contracts and their orders, and takes stock plans for
 * orders. Contract statuses and counts are worked out from the orders on each call instead of
 * being stored with the contract. Reading an order goes through `seenOrders`, which follows the
 * right to read its contract, while planning goes through `chosenOrders`, which looks only in the
 * user's own contracts. The `marketingAdd` handler writes `stockPlans`, and `planOf` reads them,
 * both to show the reason in an order's row and to refuse a second plan.
 */
import { pick, uniq, uniqBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import * as api from '@/api/marketing/salesContract'
import { payStatuses } from '@/api/marketing/salesContract'
import { deliveTypes } from '@/api/marketing/shippingReceipt'
import { inDays, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { holdReasonOf, statusWithHold } from '@server/marketing/delivery/releases'
import {
  branchOf,
  newestFirst,
  ownContracts,
  responsibleNameOf,
  quantityOf,
  seenContracts,
  valueOf,
} from './contracts'
import type { Contract, SaleOrder } from './kinds'
import { contractOf, ordersOf, readsContractOf, saleOrders, standardOptions } from './orders'

/**
 * A plan covers one or more orders of a single contract and names them by order number, so
 * `planOf` narrows by contract before it looks for the number.
 */
export const stockPlans = collection<{
  contractId: number
  saleOrderNos: string[]
  reason: string
  createTime: string
}>('stockPlans')

const { inReview, open, completed } = api.contractStatuses

/**
 * Without a sign date the contract is in review, whatever its orders say. After that, signed
 * orders are counted against `quantityOf`, not against the orders created so far: with a quantity
 * of 3 and two orders, both signed, 2 < 3 keeps it open.
 */
function statusOf(contract: Stored<Contract>) {
  if (!contract.signDate) return inReview
  return ordersOf(contract).filter(order => order.signedAt).length < quantityOf(contract) ? open : completed
}

const progressOf = (orders: SaleOrder[]) => ({
  createOrderNum: orders.length,
  shippedOrderNum: orders.filter(order => order.shippedAt).length,
})

/**
 * The orders are fetched once, counted for the whole contract and then again per product by
 * `modelCode`, so both levels follow the same rule in `progressOf`.
 */
function contractRow(contract: Stored<Contract>): api.SalesContract {
  const { id, contractNumber, createTime, buyer, actualBuyer, products } = contract
  const orders = ordersOf(contract)
  return {
    contractId: id,
    contractNumber,
    contractStatusName: statusOf(contract),
    createTime: createTime.slice(0, 10),
    buyer,
    actualBuyer,
    bigCustomerManagerName: responsibleNameOf(contract),
    totalContractValue: valueOf(contract),
    ...progressOf(orders),
    productList: products.map(({ modelCode, modelName, unitPrice, quantity }) => ({
      vehicleModel: modelName,
      unitPrice,
      quantity,
      ...progressOf(orders.filter(order => order.modelCode === modelCode)),
    })),
  }
}

// The status isn't stored, so a tab is matched by working it out for each contract. Without a tab
// that step is skipped.
serve(api.electricContractList, salesForce, ({ tabStatus, keyword, ...page }, call) => {
  const found = seenContracts(call).all(
    one =>
      (!tabStatus || statusOf(one) === api.contractTabs[tabStatus]) &&
      finds(keyword, one.contractNumber, one.buyer, one.actualBuyer),
  )
  return pageOf(newestFirst(found), page, contractRow)
})

const payments = {
  [payStatuses.unpaid]: '未付款',
  [payStatuses.deposit]: '已付定金',
  [payStatuses.part]: '部分付款',
  [payStatuses.full]: '已付全款',
}

/**
 * Gives undefined for an order without a plan, which `marketingAdd` takes as leave to plan it.
 */
const planOf = ({ contractId, orderNo }: SaleOrder) =>
  stockPlans.where('contractId', contractId).find(plan => plan.saleOrderNos.includes(orderNo))

const orderRow = (order: Stored<SaleOrder>) => ({
  ...pick(order, ['id', 'orderNo', 'createTime', 'vin', 'payStatus']),
  orderStatusName: statusWithHold(order),
  holdReason: holdReasonOf(order),
  payStatusName: payments[order.payStatus],
  planReason: planOf(order)?.reason,
})

serve(api.relatedOrderList, salesForce, ({ contractId, keyword, ...page }, call) => {
  const contract = seenContracts(call).need(contractId ?? undefined)
  const found = ordersOf(contract).filter(({ orderNo, vin }) => finds(keyword, orderNo, vin))
  return pageOf(found, page, orderRow)
})

/**
 * An order has no rights of its own: whoever may read its contract may read it.
 */
const seenOrders = visible(saleOrders, '订单', readsContractOf)

const headOf = ({ modelName, modelCode, vin }: SaleOrder) => ({
  productName: modelName,
  productCode: modelCode,
  matchedTypeName: '标准配置',
  vin,
})

serve(api.visualizationBasicCharacter, salesForce, ({ orderId }, call) => {
  const order = seenOrders(call).need(orderId)
  return {
    ...headOf(order),
    characterList: Object.entries(standardOptions).map(([name, value]) => ({ name, value })),
  }
})

serve(api.visualizationBasicProgress, salesForce, ({ orderId }, call) => {
  const order = seenOrders(call).need(orderId)
  const { createTime, producedAt, shippedAt, signedAt, vin, deliveType } = order
  // A phase without a time is left out as undefined, which also lets `??` fall back to an earlier
  // phase.
  const phase = (time: string | undefined, description: string) => (time ? { time, description } : undefined)
  // A truck that has a VIN but no production time shows as scheduled, dated with the order's
  // creation, since scheduling has no time of its own.
  return {
    ...headOf(order),
    saleOrderProcess: phase(createTime, `订单已创建，${payments[order.payStatus]}`),
    produceProcess: phase(producedAt, '车辆已下线入库') ?? phase(vin && createTime, '车辆已排产'),
    deliverProcess: phase(
      shippedAt,
      deliveType === deliveTypes.fetched ? '客户自提' : `发往${contractOf(order).destination}`,
    ),
    signProcess: phase(signedAt, '客户已签收'),
  }
})

/** The chosen orders of one of the user's contracts, in the order given. */
function chosenOrders(contractNumber: string, orderNos: string[], call: Call) {
  const contract = ownContracts(call).need(one => one.contractNumber === contractNumber)
  refuseUnless(orderNos.length, '请先选择订单')
  // A number sent twice counts once: A, A, B gives two orders. Otherwise the quantities and the
  // stored plan would hold the order twice.
  const orders = uniq(orderNos).map(orderNo => {
    const order = ordersOf(contract).find(one => one.orderNo === orderNo)
    refuseUnless(order, `订单${orderNo}不属于该合同`)
    return order
  })
  return { contract, orders }
}

// Orders that have a plan are loaded, too, since the page of a new plan may load again after it was sent.
serve(api.getSaleOrdersByOrderNos, salesForce, ({ contractNumber, orderNos }, call) => {
  // Splitting an empty text gives one empty number. The filter drops it, so the user is told to
  // choose orders, not that a nameless order is foreign.
  const { contract, orders } = chosenOrders(contractNumber, orderNos.split(',').filter(Boolean), call)
  const planDate = inDays(20)
  // The creation status looks at all orders of the contract, but the quantities count only the
  // chosen ones: two of one model and one of another give two products, with 2 and 1.
  return {
    contractNumber,
    marketingManagerName: responsibleNameOf(contract),
    branchCompany: branchOf(contract),
    createOrderStatusName: ordersOf(contract).length < quantityOf(contract) ? '部分创单' : '全部创单',
    productList: uniqBy(orders, order => order.modelCode).map(({ modelName, modelCode }) => ({
      productName: modelName,
      productCode: modelCode,
      truckAccessoryType: 3, // electric
      quantity: orders.filter(order => order.modelCode === modelCode).length,
    })),
    stockOrderVO: orders.map(({ orderNo, modelName }) => ({ orderNo, productName: modelName, planDate })),
  }
})

serve(api.marketingAdd, salesForce, ({ contractNumber, saleOrderNos, reason }, call) => {
  const { contract, orders } = chosenOrders(contractNumber, saleOrderNos, call)
  // All orders are checked before the insert, so one that can't be planned keeps the whole plan
  // from being stored.
  for (const order of orders) {
    refuseUnless(!planOf(order), `订单${order.orderNo}已有备货计划`)
    refuseUnless(api.canBePlanned(order), `订单${order.orderNo}不能新建备货计划`)
  }
  refuseUnless(reason.trim(), '请输入排产原因')
  stockPlans.insert({
    contractId: contract.id,
    saleOrderNos: orders.map(order => order.orderNo),
    reason,
    createTime: nowText(),
  })
})
