import dayjs from 'dayjs'
import { pick } from 'es-toolkit'
import { factory, withCode } from '@/api/audience'
import { checkStatus } from '@/api/serviceStation/checkOrder'
import * as api from '@/api/serviceStation/orderConfirmation'
import type { OrderType } from '@/api/serviceStation/serviceOrder'
import { getAllCenterStorage } from '@/api/serviceStation/stock'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { finds, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { isOneOf } from '@server/core/standing'
import { todosAbout } from '@server/office/todos'
import { chosenStation, isInRegion, stations } from '@server/stations/stations'
import { plateOf } from '@server/trucks/trucks'
import { checks, type Check } from './checkOrder/records'
import { rowOf } from './checkOrder/views'
import { allocate } from './checkOrder/dispatching'
import { serviceOrders, type Order } from './serviceOrder'

/** These kinds are service orders. The code of any other is a category of check tasks. */
const typesByCode: Record<number, OrderType | undefined> = { 3: 'TECHNOLOGY_UPGRADE', 5: 'PATROL_INSPECTION' }
const unconfirmedOrders = (typeCode: number, among = serviceOrders.all()) =>
  among.filter(one => one.type === typesByCode[typeCode] && one.status === 'NO_CONFIRM')

const orderShown = (order: Stored<Order>) => ({
  ...pick(order, ['id', 'orderNo', 'truckVin', 'submitTime', 'contactMan', 'contactPhone']),
  plate: plateOf(order.truckVin),
  title: order.techDesc,
})

function checkShown(check: Stored<Check>) {
  const task = rowOf(check)
  return {
    id: task.id,
    orderNo: task.taskCode,
    truckVin: task.vin,
    vehicleModel: task.vehicleModel,
    busiType: stationDictionaries.textOf('check_power_type', task.busiType),
    submitTime: task.createTime,
    contactMan: task.accountManager,
    contactPhone: task.accountManagerTel,
  }
}

function unconfirmed(typeCode: number, among?: Stored<Order>[]): api.UnconfirmedOrder[] {
  const type = api.confirmationKinds.find(one => one.value === typeCode)?.name ?? ''
  const found = typesByCode[typeCode]
    ? unconfirmedOrders(typeCode, among).map(orderShown)
    : checks
        .all(task => task.busiCategory === typeCode && task.status === checkStatus.toAllocate)
        .map(checkShown)
  return found.map(one => ({ ...one, type, statusName: '待确认' }))
}

// Check tasks have to-dos of their own.
todosAbout(serviceOrders, (orders, member) =>
  isOneOf(withCode(api.confirmCode), member)
    ? Object.keys(typesByCode)
        .flatMap(typeCode => unconfirmed(Number(typeCode), orders).map(order => ({ ...order, typeCode })))
        .map(({ orderNo, type, typeCode, truckVin, submitTime }) => ({
          bizNo: orderNo,
          bizTypeDesc: '工单确认',
          title: `待确认服务站：${type} ${truckVin}`,
          appUrl: `/serviceStation/orderConfirmation/index?typeCode=${typeCode}&orderNo=${orderNo}`,
          submitted: submitTime,
          due: dayjs(submitTime).add(7, 'day'),
        }))
    : [],
)

serve(api.getOrderConfirmationList, factory, ({ typeCode, keywords, ...page }) =>
  pageOf(
    unconfirmed(typeCode).filter(one => finds(keywords, one.orderNo, one.truckVin)),
    page,
  ),
)

serve(api.getStationList, factory, ({ keywords, ...page }) =>
  pageOf(
    stations.all(({ name }) => finds(keywords, name)),
    page,
    ({ id, name, type }) => ({ id, franchiseeName: name, stationType: type }),
  ),
)

serve(getAllCenterStorage, factory, ({ regionId, ...page }) =>
  pageOf(
    stations.all(station => !regionId || isInRegion(station, regionId)),
    page,
    ({ id, name }) => ({ franchiseeId: id, franchiseeName: name }),
  ),
)

serve(api.batchDistributeStation, withCode(api.confirmCode), (request, call) => {
  if (!typesByCode[request.typeCode]) return allocate(request, call)
  const { id: orgId } = chosenStation(request.customerId)
  for (const orderNo of request.taskCode) {
    const order = unconfirmedOrders(request.typeCode).find(one => one.orderNo === orderNo)
    refuseUnless(order, '该工单已确认服务站')
    serviceOrders.update(order.id, { orgId, status: 'NO_DISPATCHED', handedOver: nowText() })
  }
})
