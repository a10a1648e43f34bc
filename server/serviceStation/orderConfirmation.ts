/*
 * Lets the factory see the orders whose station is still to be confirmed and assign a station to
 * them. One type code selects either service orders of a type or, if its kind has no order type,
 * check tasks, and both are brought into the same row shape for one list. Assigning follows the
 * same split: service orders are updated here, check tasks are passed on to `allocate`. An
 * assigned service order changes its status and thereby leaves both the list and the to-dos.
 */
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
import type { Check } from './checkOrder/kinds'
import { checks } from './checkOrder/records'
import { rowOf } from './checkOrder/views'
import { allocate } from './checkOrder/dispatching'
import { serviceOrders } from './serviceOrder'
import type { Order } from './serviceOrder/kinds'

/**
 * Gives undefined for a code that is not among the kinds, so callers must allow for that.
 */
const kindWith = (typeCode: number) => api.confirmationKinds.find(one => one.value === typeCode)
/**
 * The default is read anew on each call, which lets the assigning loop see its own updates. The
 * to-dos pass in the orders they were given instead.
 */
const unconfirmedOrders = (type: OrderType, among = serviceOrders.all()) =>
  among.filter(one => one.type === type && one.status === 'NO_CONFIRM')

const orderShown = (order: Stored<Order>) => ({
  ...pick(order, ['id', 'orderNo', 'truckVin', 'submitTime', 'contactMan', 'contactPhone']),
  plate: plateOf(order.truckVin),
  title: order.techDesc,
})

/**
 * Renames the fields of a check row to those of a service order. `taskCode` becomes `orderNo`, so
 * the list can be searched by one key whichever kind it shows.
 */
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

/**
 * An unknown code ends up in the branch of the check tasks with an empty type name. There
 * `busiCategory` is compared with the code itself, so such a code finds tasks just if some carry
 * it as their category.
 */
function unconfirmedRows(typeCode: number): api.UnconfirmedOrder[] {
  const { name: type = '', orderType } = kindWith(typeCode) ?? {}
  const found = orderType
    ? unconfirmedOrders(orderType).map(orderShown)
    : checks
        .all(task => task.busiCategory === typeCode && task.status === checkStatus.toAllocate)
        .map(checkShown)
  return found.map(one => ({ ...one, type, statusName: '待确认' }))
}

// The page also lists check tasks, but these have to-dos of their own.
todosAbout(serviceOrders, (orders, member) =>
  isOneOf(withCode(api.confirmCode), member)
    ? api.confirmationKinds.flatMap(({ name, value, orderType }) =>
        orderType
          ? unconfirmedOrders(orderType, orders).map(({ orderNo, truckVin, submitTime }) => ({
              bizNo: orderNo,
              bizTypeDesc: '工单确认',
              title: `待确认服务站：${name} ${truckVin}`,
              appUrl: `/serviceStation/orderConfirmation/index?typeCode=${value}&orderNo=${orderNo}`,
              submitted: submitTime,
              due: dayjs(submitTime).add(7, 'day'),
            }))
          : [],
      )
    : [],
)

// The search runs over the order number and the VIN before the page is cut, so pages are made of
// matching rows.
serve(api.getOrderConfirmationList, factory, ({ typeCode, keywords, ...page }) =>
  pageOf(
    unconfirmedRows(typeCode).filter(one => finds(keywords, one.orderNo, one.truckVin)),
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

// The stations by which the factory filters its list of checks.
serve(getAllCenterStorage, factory, ({ regionId, ...page }) =>
  pageOf(
    stations.all(station => !regionId || isInRegion(station, regionId)),
    page,
    ({ id, name }) => ({ franchiseeId: id, franchiseeName: name }),
  ),
)

// Viewing is open to `factory`, but assigning asks for the confirm code, the same one that brings
// the to-dos.
serve(api.batchDistributeStation, withCode(api.confirmCode), (request, call) => {
  const orderType = kindWith(request.typeCode)?.orderType
  // Without an order type the codes belong to check tasks, and the whole request goes on
  // unchanged.
  if (!orderType) return allocate(request, call)
  // The station is resolved once, before any order is touched. `customerId` carries the id of the
  // station here.
  const { id: orgId } = chosenStation(request.customerId)
  for (const orderNo of request.taskCode) {
    // Each number is sought among the orders that are still unconfirmed and of the requested type.
    // An order that somebody else has assigned meanwhile is refused, and so is a number that
    // stands twice in the request, because its first turn has already changed the status.
    const order = unconfirmedOrders(orderType).find(one => one.orderNo === orderNo)
    refuseUnless(order, '该工单已确认服务站')
    // The three values belong together: the station that gets the order, the status that takes it
    // off this list, and the time at which it was handed on.
    serviceOrders.update(order.id, { orgId, status: 'NO_DISPATCHED', handedOn: nowText() })
  }
})
