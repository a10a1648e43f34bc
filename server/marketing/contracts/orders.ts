import { groupBy } from 'es-toolkit'
import { customerTypes } from '@/api/customerBook'
import { nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { steps } from '@server/core/records'
import type { Call } from '@server/core/serve'
import { countSale } from '@server/marketing/leads/leads'
import { salesMarket } from '@server/marketing/salesCustomers'
import { demoTrucks, trucks, truckWithVin } from '@server/trucks/trucks'
import { contracts, mayChange, readsContract } from './contracts'
import { demoOrders, demoTruckOf } from './demo'
import type { SaleOrder } from './kinds'

/** The options with which every truck is ordered. */
export const standardOptions = {
  驾驶室: '高顶双卧',
  车身颜色: '珍珠白',
  驱动形式: '6×4',
  轮胎: '12R22.5 低滚阻',
}

export const saleOrders = collection<SaleOrder>('saleOrders', () => demoOrders(contracts.demo()))

demoTrucks('contracts', () =>
  saleOrders.all(order => Boolean(order.vin)).map(order => demoTruckOf(order, contractOf(order))),
)

export const contractOf = ({ contractId }: { contractId: number }) => contracts.get(contractId)!

/** Whether the caller may read a record that belongs to a contract: whoever reads the contract may. */
export const readsContractOf = (record: { contractId: number }, call: Call) =>
  readsContract(contractOf(record), call)

/** For `refusalsIn`: a refused request goes to the member who looks after the contract. */
export const looksAfterContract = (member: Stored<Member>, record: { contractId: number }) =>
  mayChange(contractOf(record), { member })

export const ordersOf = ({ id }: { id: number }) => saleOrders.where('contractId', id)
/** The price of an ordered truck, in yuan. */
export const priceOf = (order: SaleOrder) =>
  contractOf(order).products.find(one => one.modelCode === order.modelCode)?.unitPrice ?? 0
export const orderWithVin = (vin: string) => saleOrders.where('vin', vin).at(0)

/** Groups orders into shipments: the trucks of a contract that left on the same day in the same way. */
export const shipmentsOf = (orders: Stored<SaleOrder>[]) =>
  Object.values(
    groupBy(
      orders.filter(order => order.shippedAt),
      order => `${order.contractId} ${order.shippedAt!.slice(0, 10)} ${order.deliveType}`,
    ),
  )

const step = steps(saleOrders, 'status', {
  ship: [['待发货'], '待签收', '订单不是待发货状态'],
  sign: [['待签收', '已完成'], '已完成', '订单不是待签收状态'],
})

/**
 * Stores that a truck has left the plant, with the way in which it was handed over. The buyer is of class A from now on.
 */
export function shipOrder(order: Stored<SaleOrder>, deliveType = order.deliveType) {
  const buyer = salesMarket.customers.get(contractOf(order).customerId)!
  const shipped = step.ship(order, {
    deliveType,
    shippedAt: nowText(),
    isReversal: Number(buyer.type) === customerTypes.V,
  })
  salesMarket.customers.update(buyer.id, { type: customerTypes.A })
  countSale(buyer.id)
  return shipped
}

/** Stores that the buyer has taken the truck, or corrects the time of that. */
export function signOrder(order: Stored<SaleOrder>, signedAt = nowText()) {
  const { id } = truckWithVin(order.vin)!
  const isFirst = !order.signedAt
  const signed = step.sign(order, { signedAt })
  const { customerId, buyer } = contractOf(order)
  trucks.update(id, { deliveredOn: signedAt.slice(0, 10) })
  if (isFirst) trucks.update(id, { stage: 'delivered', customerId, ownerName: buyer })
  return signed
}
