import dayjs from 'dayjs'
import { partition, range, sum } from 'es-toolkit'
import { customerTypes } from '@/api/customerBook'
import { payStatuses } from '@/api/marketing/salesContract'
import { deliveTypes, type DeliveType } from '@/api/marketing/shippingReceipt'
import { cast } from '@server/core/cast'
import { atMostNow, inDays } from '@server/core/clock'
import { orderNumber } from '@server/core/orderNumbers'
import { isFurtherSeller } from '@server/marketing/cast'
import { truckModels } from '@server/marketing/dictionaries'
import { salesMarket } from '@server/marketing/salesCustomers'
import { demoTruck, demoVin, type Truck } from '@server/trucks/trucks'
import type { Contract, OrderStatus, SaleOrder } from './kinds'

/** A morning some days ago. For today not later than now. */
export function daysAgo(days: number) {
  const time = `${inDays(-days)} 09:30:00`
  return days ? time : atMostNow(time)
}

export const listPriceOf = (modelCode: string) =>
  520_000 + truckModels.findIndex(one => one.modelCode === modelCode) * 46_000

/** The ids of 陈立's contracts with work to do. All others are history. */
export const demoContractIds = { toPlan: 801, atGate: 802, onTheRoad: 803, fetched: 804 }

interface Plan {
  id: number
  /** The position of the customer in `buyers`. */
  buyer: number
  /** The days since the contract was signed. */
  age: number
  /** The number of trucks in each state. Without any, the contract is in review. */
  orders: Partial<Record<OrderStatus, number>>
  /** The number of trucks that aren't ordered yet. */
  more?: number
  /** Positions in `truckModels`. */
  models?: number[]
  /** The number from which `demoVin` makes the first truck's VIN. */
  firstVin?: number
  /** Days since the trucks left. */
  shipped?: number
  deliveType?: DeliveType
  isReversal?: boolean
}

const buyers = () => salesMarket.customers.all(one => one.type === customerTypes.A)

/**
 * The latest contracts of a further seller's buyer: a repeated purchase, a first one, or one after a purchase from a
 * rival.
 */
function recentPlans(buyer: number): Plan[] {
  const age = 6 + (buyer % 10)
  const latest = {
    id: 400 + buyer,
    buyer,
    age,
    orders: { 已完成: 2 + (buyer % 4) },
    more: 2,
    shipped: age - 4,
  }
  if (buyer % 3) return [{ ...latest, isReversal: buyer % 3 === 2 }]
  const earlier = range(4).map(nth => ({
    id: 500 + buyer * 4 + nth,
    buyer,
    age: 40 + nth * 80 + ((buyer * 7) % 80),
    orders: { 已完成: 2 + nth },
  }))
  return [...earlier, latest]
}

function plans(): Plan[] {
  const { toPlan, atGate, onTheRoad, fetched } = demoContractIds
  const ofChen = buyers().flatMap(({ accountId }, buyer) =>
    accountId === cast.salesperson.memberId ? buyer : [],
  )
  /** The position of one of 陈立's buyers, or of any buyer if he has fewer. */
  const buyerOfChen = (nth: number) => ofChen[nth] ?? nth
  const [further, common] = partition([...buyers().entries()], ([, one]) => isFurtherSeller(one.accountId))
  const ofLastYear = common.flatMap(([buyer]) =>
    range(ofChen.includes(buyer) ? 4 : 2).map(nth => ({
      id: 500 + buyer * 4 + nth,
      buyer,
      age: 36 + ((buyer * 23 + nth * 87) % 330),
      orders: { 已完成: 2 + ((buyer + nth) % 3) },
    })),
  )
  return [
    // The VINs of these trucks are numbered from 1 on, three for each buyer.
    ...common.map(([buyer]) => ({
      id: 400 + buyer,
      buyer,
      age: 90 + buyer * 6,
      orders: { 已完成: 3 },
      more: 2,
      models: [0],
      firstVin: buyer * 3 + 1,
    })),
    ...ofLastYear,
    ...further.flatMap(([buyer]) => recentPlans(buyer)),
    {
      id: toPlan,
      buyer: buyerOfChen(0),
      age: 4,
      orders: { 生产中: 1, 待付款: 1, 已付定金: 10 },
      more: 2,
      models: [1, 3],
    },
    { id: atGate, buyer: buyerOfChen(1), age: 24, orders: { 待发货: 12, 生产中: 2 } },
    { id: onTheRoad, buyer: buyerOfChen(2), age: 28, orders: { 待签收: 5 }, shipped: 1 },
    {
      id: fetched,
      buyer: buyerOfChen(3),
      age: 31,
      orders: { 待签收: 3 },
      shipped: 3,
      deliveType: deliveTypes.fetched,
    },
    { id: 800, buyer: buyerOfChen(3), age: 200, orders: { 已完成: 2 } },
    { id: 805, buyer: buyerOfChen(1), age: 1, orders: {}, more: 8 },
    { id: 806, buyer: buyerOfChen(2), age: 2, orders: {}, more: 6, models: [2, 4] },
  ]
}

export const demoContracts = (): (Contract & { id: number })[] =>
  plans().map(({ id, buyer, age, orders, more = 0, models = [id % truckModels.length] }) => {
    const customer = buyers()[buyer]
    const ordered = sum(Object.values(orders))
    return {
      id,
      contractNumber: `HT${dayjs(daysAgo(age)).format('YYYYMM')}${id}`,
      customerId: customer.id,
      buyer: customer.name,
      actualBuyer: customer.name,
      ownerId: customer.accountId,
      createTime: daysAgo(age),
      signDate: ordered ? daysAgo(age).slice(0, 10) : undefined,
      destination: customer.fullAddress ?? '',
      cityCode: String(customer.city),
      products: models.map(model => ({
        ...truckModels[model],
        unitPrice: listPriceOf(truckModels[model].modelCode),
        quantity: (ordered + more) / models.length,
      })),
    }
  })

/** The states of an order, in their sequence. */
const statuses: OrderStatus[] = ['待付款', '已付定金', '生产中', '待发货', '待签收', '已完成']
const { unpaid, deposit, part, full } = payStatuses
/** The payment that belongs to each state. */
const payments = [unpaid, deposit, part, full, full, full]

export const demoOrders = (contracts: (Contract & { id: number })[]): SaleOrder[] =>
  plans().flatMap(plan => {
    const {
      id,
      age,
      orders,
      firstVin = 600_000 + id * 20,
      shipped = age - 30,
      deliveType = deliveTypes.delivered,
    } = plan
    const products = contracts.find(one => one.id === id)?.products
    if (!products) return []
    const states = Object.entries(orders).flatMap(([status, count]) => Array<string>(count).fill(status))
    return (states as OrderStatus[]).map((status, nth) => {
      const { modelCode, modelName } = products[nth % products.length]
      /** The value for orders that have reached this state. */
      const from = (first: OrderStatus, value: string) =>
        statuses.indexOf(status) >= statuses.indexOf(first) ? value : undefined
      return {
        orderNo: orderNumber('SO', daysAgo(age - 1)),
        contractId: id,
        modelCode,
        modelName,
        status,
        payStatus: payments[statuses.indexOf(status)],
        deliveType,
        createTime: daysAgo(age - 1),
        vin: from('生产中', demoVin(firstVin + nth)),
        producedAt: from('待发货', daysAgo(Math.max(age - 18, shipped))),
        shippedAt: from('待签收', daysAgo(shipped)),
        isReversal: plan.isReversal,
        signedAt: from('已完成', daysAgo(shipped - 2)),
      }
    })
  })

const plateRegions: Record<string, string> = { 33: '浙', 32: '苏', 13: '冀', 44: '粤', 45: '桂' }

export const demoPlate = (vin: string, { cityCode }: Contract) => {
  const number = Number(vin.slice(-6))
  const digits = number < 1000 ? 10_000 + number * 137 : number - 550_000
  return `${plateRegions[cityCode.slice(0, 2)]}A${digits}D`
}

export function demoTruckOf({ vin, modelCode, producedAt, signedAt }: SaleOrder, contract: Contract): Truck {
  const number = Number(vin!.slice(-6))
  return demoTruck(number, {
    modelCode,
    ...(producedAt && { producedOn: producedAt.slice(0, 10) }),
    ...(signedAt && {
      stage: 'delivered',
      deliveredOn: signedAt.slice(0, 10),
      mileage: 18_000 + (number % 100) * 730,
      plate: demoPlate(vin!, contract),
      customerId: contract.customerId,
      ownerName: contract.buyer,
    }),
  })
}
