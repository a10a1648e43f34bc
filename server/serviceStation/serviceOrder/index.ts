import dayjs from 'dayjs'
import { compact } from 'es-toolkit'
import { maker } from '@/api/audience'
import { orderStatuses, orderTypes } from '@/api/serviceStation/serviceOrder'
import { collection } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { visible } from '@server/core/records'
import { isIn } from '@server/core/serve'
import { siteOf, stations } from '@server/stations/stations'
import { truckWithVin } from '@server/trucks/trucks'
import { demoOrders } from './demo'
import type { Order } from './kinds'

export const serviceOrders = collection<Order>('serviceOrders', demoOrders)

/** The orders that the caller may see: the maker all, and a station its own. */
export const seenOrders = visible(
  serviceOrders,
  '服务工单',
  (order, call) => order.orgId === call.org.id || isIn(maker, call),
)

/**
 * The place of the truck: the station, or for a rescue the road. A repair that became a rescue when it was handed on
 * has no place yet.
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

/** The names and codes under which the app knows an order's type and status. */
export function codesOf({ type, status }: Order) {
  const [typeName, typeCode] = orderTypes[type]
  const [statusName, statusCode] = orderStatuses[status]
  return { typeCode, typeName, statusCode, statusName }
}

const namesOf = (table: typeof orderTypes | typeof orderStatuses) =>
  Object.fromEntries(Object.values(table).map(([name, code]) => [code, name]))

const faultSubClasses = (main: number, ...names: string[]) =>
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
    ...faultSubClasses(1, '动力电池', '驱动电机', '冷却系统'),
    ...faultSubClasses(2, '制动系统', '传动系统', '转向系统'),
    ...faultSubClasses(3, '驾驶室', '灯具与仪表'),
  ],
})
