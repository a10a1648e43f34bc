/*
 * Keeps the part and fee lines of service orders and works out from them what the customer owes.
 * Each line points to its order by `workOrderId`, and `partsOf` and `feesOf` collect the lines
 * when they are needed, so no total is stored. Parts are charged once their warranty is over,
 * unless a terminal sale takes the payment, and the coupon is then deducted piece by piece. Demo
 * lines for both stations fill the two collections at first.
 */
import dayjs from 'dayjs'
import { range, sum, sumBy } from 'es-toolkit'
import {
  feeTypes,
  nobodysFault,
  pseudoSources,
  warrantyDays,
  type CostItem,
  type MaintainItem,
} from '@/api/serviceStation/cost'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { toCents } from '../cents'
import { coveredParts } from '../coupons'
import { deliveryOf, serviceOrders } from '.'
import { materials } from '../catalogue'
import { mainStoreOf } from '../stock'
import { demoOrderId, demoStations, type DemoJob } from './cast'
import type { Order } from './kinds'

stationDictionaries.add({
  work_order_cost_type: {
    [feeTypes.labour]: '工时费',
    [feeTypes.outing]: '外出服务费',
    [feeTypes.towing]: '拖车吊装费',
    [feeTypes.supplies]: '辅料费',
    [feeTypes.partsHandling]: '配件管理费',
    [feeTypes.subsidy]: '厂家补贴',
  },
  entrust_franchisee: { 1: '岚川恒力汽车电器维修部', 2: '北岭钣金喷涂中心', 3: '港城道路救援有限公司' },
})

type Common = 'responsibleParty' | 'entrustFlag' | 'entrustFranchiseeId'

/**
 * `materialStorehouseId` holds the id of a real store or one of `pseudoSources`, so it has to be
 * read together with `materialSourceType`. `borrowIds` is empty unless the part comes from borrow
 * orders.
 */
export interface PartLine extends Pick<
  MaintainItem,
  | Common
  | 'materialId'
  | 'materialQuantity'
  | 'materialStorehouseId'
  | 'materialSourceType'
  | 'repairType'
  | 'faultPart'
  | 'faultFeature'
  | 'qualityProblemFlag'
  | 'borrowIds'
  | 'sourceCode'
  | 'sn'
> {
  workOrderId: number
  /** The price of one piece. */
  cents: number
  /** How many repairs of the last seven days the user was warned of. */
  sevenDayUserNum?: number
}

export interface FeeLine extends Pick<
  CostItem,
  Common | 'type' | 'item' | 'warrantyType' | 'remark' | 'shopEditAble'
> {
  workOrderId: number
  /**
   * The amount of the whole fee, as a fee line has no quantity to multiply it by.
   */
  cents: number
  /** The cents that are claimed from the maker, or conceded. */
  applyCents: number
}

/**
 * Repeats every row for each demo station and adds the fields that all demo lines share. The
 * result of `lineOf` is spread last, so it could override those defaults.
 */
const inBothStations = <Row extends [DemoJob, ...unknown[]], Line>(
  rows: Row[],
  lineOf: (row: Row, orgId: number) => Line,
) =>
  demoStations.flatMap(orgId =>
    rows.map(row => ({
      workOrderId: demoOrderId(row[0], orgId),
      responsibleParty: nobodysFault,
      entrustFlag: 0 as const,
      ...lineOf(row, orgId),
    })),
  )

export const partLines = collection<PartLine>('orderParts', () =>
  inBothStations<[DemoJob, materialId: number], Omit<PartLine, Common | 'workOrderId'>>(
    [
      ['completed', 4],
      ['unpaid', 6],
      ['unpaid', 3],
      ['paid', 1],
      ['toEvaluate', 3],
    ],
    ([, materialId], orgId) => ({
      materialId,
      materialQuantity: 1,
      cents: materials.get(materialId)!.cents,
      materialStorehouseId: mainStoreOf(orgId),
      materialSourceType: 'STORE',
      repairType: 'REPLACE',
      faultPart: materials.get(materialId)!.materialName,
      faultFeature: '磨损',
      qualityProblemFlag: 0,
      borrowIds: [],
      sourceCode: '',
      sn: '',
    }),
  ),
)

/**
 * The last column decides the warranty: without it a fee is in warranty and claimed in full. A 0
 * is different from a missing value: the outing fee of 160 is out of warranty with nothing
 * conceded, so the customer pays all of it, while 480 with 80 conceded leaves 400.
 */
export const feeLines = collection<FeeLine>('orderFees', () =>
  inBothStations<
    [DemoJob, type: number, item: string, yuan: number, conceded?: number],
    Omit<FeeLine, Common | 'workOrderId'>
  >(
    [
      ['completed', feeTypes.labour, '干燥器更换工时', 120],
      ['completed', feeTypes.partsHandling, '配件管理费', 8],
      ['unpaid', feeTypes.labour, '离合器更换工时', 480, 80],
      ['unpaid', feeTypes.outing, '外出服务费', 160, 0],
      ['paid', feeTypes.labour, '保养工时', 240, 40],
    ],
    ([, type, item, yuan, conceded]) => ({
      type,
      item,
      cents: toCents(yuan),
      applyCents: toCents(conceded ?? yuan),
      warrantyType: conceded === undefined ? 'IN_WARRANTY' : 'OUT_WARRANTY',
      remark: '',
      shopEditAble: 0,
    }),
  ),
)

/**
 * Needs no more than the id, so callers can pass any object that carries an order's id.
 */
export const partsOf = ({ id }: { id: number }) => partLines.where('workOrderId', id)
export const feesOf = ({ id }: { id: number }) => feeLines.where('workOrderId', id)

/** Whether the part's warranty had ended on the day of the order. Before the truck's delivery, it can't have. */
export function isPastWarranty({ materialId, workOrderId }: PartLine) {
  const order = serviceOrders.get(workOrderId)!
  const delivered = deliveryOf(order)
  const days = warrantyDays(materials.get(materialId)!.warrantyPeriod, delivered)
  // The last day still counts as covered: with 365 days of warranty, an order on day 365 is inside
  // it and one on day 366 is past it. The day of submission decides, so a slow repair doesn't make
  // a part chargeable.
  return delivered !== undefined && dayjs(order.submitTime).diff(delivered, 'day') > days
}

/** Whether a part is left to a terminal sale, where it is paid. */
export const isForSale = (part: PartLine) => part.materialStorehouseId === pseudoSources.TERMINAL_SELL

/**
 * Parts for terminal sale are left out because they would otherwise be paid twice.
 */
const chargedParts = (order: Stored<Order>) =>
  partsOf(order).filter(part => isPastWarranty(part) && !isForSale(part))
/**
 * Lists one price for each piece: three pieces at 500 cents give 500, 500, 500. The coupon can
 * then cover part of a line by cutting this list at its quantity.
 */
const pricesOf = (parts: PartLine[]) =>
  parts.flatMap(part => range(part.materialQuantity).map(() => part.cents))

/** The cents that the order's coupon pays, which covers only its own parts. */
export const coveredCents = (order: Stored<Order>) =>
  sum(
    coveredParts(order).flatMap(([materialId, quantity]) =>
      pricesOf(chargedParts(order).filter(part => part.materialId === materialId)).slice(0, quantity),
    ),
  )

/** The cents that the customer has to pay. */
export function owedCents(order: Stored<Order>) {
  // Fees in warranty cost the customer nothing. For a fee of 48000 cents with 8000 conceded and
  // one charged part of 30000 that the coupon covers, the sum is 40000 + 30000 - 30000 = 40000.
  const fees = feesOf(order).filter(fee => fee.warrantyType === 'OUT_WARRANTY')
  return (
    sumBy(fees, fee => fee.cents - fee.applyCents) + sum(pricesOf(chargedParts(order))) - coveredCents(order)
  )
}
