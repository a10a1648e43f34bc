import dayjs from 'dayjs'
import { compact } from 'es-toolkit'
import { maker } from '@/api/audience'
import type { InvoiceFlag } from '@/api/serviceStation/customer'
import {
  orderStatuses,
  orderTypes,
  type BusiAttach,
  type OrderInfo,
  type PhotoDraft,
} from '@/api/serviceStation/serviceOrder'
import type { Point } from '@/device/location'
import { collection } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { visible } from '@server/core/records'
import { isIn } from '@server/core/serve'
import { siteOf, stations } from '@server/stations/stations'
import { truckWithVin } from '@server/trucks/trucks'
import { demoOrders } from './demo'

/** The place and time of a step of the crew. `reason` is that of a second pickup. */
export type Mark = Partial<Point> & { address: string; time: string; reason?: string }
export type MarkName = 'depart' | 'arrive' | 'start' | 'pickupStart' | 'pickupEnd' | 'finish'

/** The fields that pages show as they are stored. */
export const shownAsStored = [
  'orderNo',
  'type',
  'powerExchangeFlag',
  'copyType',
  'status',
  'repairStatusCode',
  'contactMan',
  'contactPhone',
  'truckVin',
  'submitTime',
  'techDesc',
  'leaderId',
  'workerIdList',
  'gpsId',
  'actualMileage',
  'isFirstMaintain',
  'shutDownFlag',
  'supplierRepairFlag',
  'abnormalDesc',
] as const

export interface Order extends Pick<OrderInfo, (typeof shownAsStored)[number]> {
  orgId: number
  /** The place of a truck that doesn't come to the station, in GCJ-02 like all places here. */
  truckLocation?: Point & { address: string }
  /** All dispatches, of which the last one counts. The crew are users, the dispatcher is a member. */
  dispatches: { workerIdList: number[]; dispatcherId: number; time: string }[]
  marks: Partial<Record<MarkName, Mark>>
  /** The reason why another station has handed the order on. */
  changeReason?: string
  /** The time at which the station got it from another one. */
  handedOn?: string
  photoDraft?: PhotoDraft[]
  photos: BusiAttach[]
  faultPartFirstLevel?: string
  faultPartSecondLevel?: string
  abnormalOption?: string
  payerId?: number
  invoiceFlag?: InvoiceFlag
  /** The number and the status of the warranty claim. */
  settleNo?: string
  settleStatusName?: string
}

export const serviceOrders = collection<Order>('serviceOrders', demoOrders)

/** The orders that the caller may see: the maker all, and a station its own. */
export const seenOrders = visible(
  serviceOrders,
  '服务工单',
  (order, call) => order.orgId === call.org.id || isIn(maker, call),
)

/**
 * The place of the truck: the station, or for a rescue the road. A repair that became a rescue when it was handed on has
 * no place yet.
 */
export function truckPlaceOf({ type, truckLocation, orgId }: Order) {
  const station = siteOf(stations.get(orgId)!)
  if (type !== 'OUT_REPAIR') return station
  return truckLocation ?? { ...station, address: '请联系客户确认救援地点' }
}

export const whyGivenUp = ({ abnormalOption, abnormalDesc }: Order) =>
  compact([stationDictionaries.textOf('work_order_abnormal_reason', abnormalOption), abnormalDesc]).join('，')

/** The truck's delivery, from which warranties run, in milliseconds. */
export function deliveryOf({ truckVin }: Order) {
  const day = truckWithVin(truckVin)?.deliveredOn
  return day ? dayjs(day).valueOf() : undefined
}

export function codesOf({ type, status }: Order) {
  const [typeName, typeCode] = orderTypes[type]
  const [statusName, statusCode] = orderStatuses[status]
  return { typeCode, typeName, statusCode, statusName }
}

const namesOf = (table: typeof orderTypes | typeof orderStatuses) =>
  Object.fromEntries(Object.values(table).map(([name, code]) => [code, name]))

const partsOf = (main: number, ...names: string[]) =>
  names.map((name, index): [number, string, { parent: [string, number] }] => [
    main * 10 + index + 1,
    name,
    { parent: ['fault_part_first_level', main] },
  ])

stationDictionaries.add({
  work_order_type: namesOf(orderTypes),
  work_order_status: namesOf(orderStatuses),
  work_order_abnormal_reason: { 1: '客户取消服务', 2: '无法联系客户', 3: '配件缺货', 4: '其他' },
  fault_part_first_level: { 1: '三电系统', 2: '底盘', 3: '车身' },
  fault_part_second_level: [
    ...partsOf(1, '动力电池', '驱动电机', '冷却系统'),
    ...partsOf(2, '制动系统', '传动系统', '转向系统'),
    ...partsOf(3, '驾驶室', '灯具与仪表'),
  ],
})
