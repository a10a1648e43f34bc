import dayjs from 'dayjs'
import { isEqual, pick } from 'es-toolkit'
import { deliveryStaff } from '@/api/marketing/deliveryOperation'
import * as api from '@/api/marketing/outScanCode'
import { deliveTypes } from '@/api/marketing/shippingReceipt'
import { pictureLimitText } from '@/api/uploads'
import { cast } from '@server/core/cast'
import { now, nowText } from '@server/core/clock'
import { collection } from '@server/core/database'
import { dmsDictionaries } from '@server/core/dictionaries'
import { demoPhoto, requireFile } from '@server/core/files'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { demoCodes } from '@server/core/samples'
import { serve } from '@server/core/serve'
import { responsibleNameOf } from '@server/marketing/contracts/contracts'
import { daysAgo } from '@server/marketing/contracts/demo'
import { contractOf, orderWithVin, saleOrders, shipOrder } from '@server/marketing/contracts/orders'
import { typeNamed } from '@server/svcdesk/problemTypes'
import { takeReport } from '@server/svcdesk/workOrders'
import { demoTruck, demoTrucks, demoVin, trucks, truckWithVin, vinsMeant } from '@server/trucks/trucks'
import {
  ambiguousVin,
  deliveries,
  deliveryOf,
  demoOrdersAtGate,
  newDelivery,
  preparationOf,
  shippedOrders,
} from './records'
import { holdReasonOf, tellSeller } from './releases'

/** The codes of what a truck leaves for. For a sold truck it is its order's `deliveType`. */
const dispatchTypes = { sale: deliveTypes.delivered, fetched: deliveTypes.fetched, trial: 3, fair: 4 }
dmsDictionaries.add({
  truck_dispatch_type: {
    [dispatchTypes.sale]: '销售发车',
    [dispatchTypes.fetched]: '客户自提',
    [dispatchTypes.trial]: '试验用车',
    [dispatchTypes.fair]: '展会用车',
  },
})
const typeText = (type?: number) => dmsDictionaries.textOf('truck_dispatch_type', type)

/** A truck's way out through the gate. `vin` is the scanned code, which may be no VIN at all. */
interface Dispatch {
  vin: string
  type: number
  dispatchTime: string
  dispatchOperator: string
  imgList: string[]
  /** The reason why the shipment isn't posted, or "". */
  failure: string
}

const orderMissing = '未找到该车架号的销售订单'

export const dispatches = collection<Dispatch>('dispatches', () => {
  const common = { dispatchOperator: cast.factoryClerk.name, imgList: [demoPhoto('车辆铭牌')], failure: '' }
  return [
    ...shippedOrders().map(one => ({
      ...common,
      vin: one.vin!,
      type: one.deliveType,
      dispatchTime: one.shippedAt!,
    })),
    {
      ...common,
      vin: demoVin(119),
      type: dispatchTypes.trial,
      dispatchTime: daysAgo(2),
      failure: orderMissing,
    },
  ]
})
const dispatchOf = (vin: string) => dispatches.where('vin', vin).at(-1)

/** Whether a truck is only lent, and comes back. */
const isLoan = (type?: number) => type === dispatchTypes.trial || type === dispatchTypes.fair

/**
 * The truck's last dispatch, unless the truck is back. A lent truck that its buyer waits for counts as back after an hour.
 */
function currentDispatchOf(vin: string) {
  const dispatch = dispatchOf(vin)
  const isBack =
    dispatch &&
    isLoan(dispatch.type) &&
    dayjs(now()).diff(dispatch.dispatchTime, 'hour') >= 1 &&
    orderWithVin(vin)?.status === '待发货'
  return isBack ? undefined : dispatch
}

// This truck's VIN ends like that of the last truck at the gate, to try a search with two results.
demoTrucks('gate', () => [demoTruck(2700, { vin: `LKVTR8E42${demoOrdersAtGate().at(-1)!.vin!.slice(-8)}` })])

demoCodes('主机出门', () => ({
  ...Object.fromEntries(
    saleOrders
      .all(one => one.status === '待发货')
      .slice(0, 3)
      .map((one, nth) => [`待发货车辆${nth + 1}`, one.vin!]),
  ),
  已出门车辆: shippedOrders()[0].vin!,
  不是车架号: 'KORVEL-GATE-PASS-0000-0000-0001',
}))

/** The VIN that a text stands for, if the gate knows the truck. */
function vinOf(text: string, exactQuery = 1) {
  if (exactQuery) return (truckWithVin(text) ?? dispatchOf(text))?.vin
  const meant = vinsMeant(
    text,
    [...trucks.all(), ...dispatches.all()].map(one => one.vin),
  )
  refuseUnless(meant.length < 2, ambiguousVin)
  return meant.at(0)
}

function infoOf(vin: string, dispatch?: Dispatch): api.TruckDispatchInfo {
  const order = orderWithVin(vin)
  const contract = order && contractOf(order)
  const type = dispatch?.type ?? preparationOf(vin)?.dispatchType
  return {
    vin,
    hasDispatch: Boolean(dispatch),
    truckDispatchType: type,
    truckDispatchTypeDesc: typeText(type),
    goodsName: truckWithVin(vin)?.modelName,
    ...(contract && {
      customerName: contract.buyer,
      actualBuyer: contract.actualBuyer,
      contractNumber: contract.contractNumber,
      customerManagerName: responsibleNameOf(contract),
      holdReason: holdReasonOf(order),
      ...(!isLoan(type) && {
        destination: contract.destination,
        deliveryTypeDesc: order.deliveType === deliveTypes.delivered ? '板车配送' : '客户自提',
      }),
    }),
    truckDispatchRecord: dispatch && {
      dispatchTime: dispatch.dispatchTime,
      dispatchOperator: dispatch.dispatchOperator,
      hasCheckoutSuccess: !dispatch.failure,
      checkoutFailureReason: dispatch.failure,
      imgList: dispatch.imgList,
    },
  }
}

const unknownVin = '未查询到该车架号的相关信息'

serve(api.getCarShipOutInfo, deliveryStaff, ({ vin: text, exactQuery }) => {
  const vin = vinOf(text, exactQuery)
  refuseUnless(vin, unknownVin, 404)
  // The history asks without the flag, and also shows a loan whose truck is back.
  return infoOf(vin, exactQuery === undefined ? dispatchOf(vin) : currentDispatchOf(vin))
})

/** Posts a truck's shipment if it isn't posted yet. Returns the reason why it can't be, or "". */
function postShipment(vin: string, type: number, operator: string) {
  const order = orderWithVin(vin)
  if (!order) return orderMissing
  if (deliveryOf(vin)) return ''
  if (isLoan(type)) return `${typeText(type)}，不做发货过账`
  if (order.status !== '待发货') return `订单${order.status}，不能发货过账`
  const shipped = shipOrder(order, type === dispatchTypes.fetched ? deliveTypes.fetched : undefined)
  deliveries.insert(newDelivery(shipped, shipped.shippedAt!, operator))
  return ''
}

function checkDispatch(type: number, imgList: string[]) {
  refuseUnless(typeText(type), '请选择出门车辆类型')
  refuseUnless(imgList.length <= api.mostGatePictures, pictureLimitText(api.mostGatePictures))
  imgList.forEach(requireFile)
}

serve(
  api.confirmCarShipOut,
  deliveryStaff,
  ({ vin: text, exactQuery, truckDispatchType, imgList }, { member }) => {
    refuseUnless(text.trim(), '车架号不能为空')
    const vin = vinOf(text, exactQuery) ?? (exactQuery ? text : '')
    refuseUnless(vin, unknownVin, 404)
    const former = currentDispatchOf(vin)
    const type = (!former && preparationOf(vin)?.dispatchType) || truckDispatchType
    checkDispatch(type, imgList)
    // "重新出门" sends the stored data again. Other data would be a second dispatch.
    const isStored = type === former?.type && isEqual(imgList, former.imgList)
    if (former && !isStored) {
      const { dispatchOperator, dispatchTime } = former
      throw new Refusal(`${dispatchOperator}已于${dispatchTime}确认该车出门（${typeText(former.type)}）`, 409)
    }
    const order = orderWithVin(vin)
    const wasHeld = order && holdReasonOf(order) !== undefined
    const dispatch = {
      vin,
      type,
      imgList,
      dispatchTime: nowText(),
      dispatchOperator: member.name,
      failure: postShipment(vin, type, member.name),
    }
    dispatches.upsert(former, dispatch)
    if (wasHeld && !dispatch.failure) tellSeller(order, '已发车')
  },
)

serve(api.getCarShioHistoryList, deliveryStaff, ({ vin: keyword, ...page }) => {
  const found = dispatches.all(one => finds(keyword, one.vin)).sort(latestBy('dispatchTime'))
  return pageOf(found, page, dispatch => ({
    ...pick(infoOf(dispatch.vin, dispatch), [
      'vin',
      'truckDispatchTypeDesc',
      'destination',
      'deliveryTypeDesc',
    ]),
    ...pick(dispatch, ['dispatchTime', 'dispatchOperator']),
  }))
})

serve(api.reportDispatchException, deliveryStaff, ({ type, imgList }, call) => {
  checkDispatch(type, imgList)
  takeReport(call, {
    content: `主机出门异常：${typeText(type)}`,
    issueTypeId: typeNamed('数据不正确')!,
    images: imgList,
  })
})
