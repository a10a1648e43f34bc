/*
 * Keeps the parts orders that stations take for customers, seeds demo ones and moves them through
 * their statuses. The list, the detail and `takeAction` read through `seenIntentions`, which
 * limits a caller to his own organisation, and `answerOf` turns a stored order into the API's
 * answer. `actionsOn` derives the permitted actions from the status, the assignment and the sale;
 * the same result fills the buttons and decides in `takeAction` whether a request may change the
 * order. Orders without a handler go to the dispatchers' to-dos, the others to their handler's.
 */
import dayjs from 'dayjs'
import { omit } from 'es-toolkit'
import { maker, serviceStaff, withCode } from '@/api/audience'
import * as api from '@/api/serviceStation/intention'
import { busiTypes } from '@/api/serviceStation/payment'
import { orderCodes } from '@/api/serviceStation/serviceOrder'
import { saleStatus } from '@/api/serviceStation/terminalSales'
import { at, cast } from '@server/core/cast'
import { now, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { isWorking, members, nameOf, users } from '@server/core/people'
import { visible } from '@server/core/records'
import { statusChanged, refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { isOneOf } from '@server/core/standing'
import { todosAbout, type Todo } from '@server/office/todos'
import { engineersOf, stations } from '@server/stations/stations'
import { demoTruck, demoTrucks, demoVin, truckWithVin } from '@server/trucks/trucks'
import { toYuan } from './cents'
import { paymentOf, type PaymentOrder } from './payment'
import { hasToInvoice, isInvoiced } from './payment/invoicing'
import { receiverAddresses, shownAddress } from './receiverAddresses'
import { demoStations } from './serviceOrder/cast'
import { countedParts, materials } from './catalogue'
import { availableIn, priceIn, storehouses } from './stock'
import { demoIntentionId, demoIntentions, type DemoIntentionName } from './terminalSales/cast'
import { demoTime } from './demoTime'

export interface Intention extends Pick<
  api.IntentionOrder,
  | 'orderNo'
  | 'status'
  | 'userName'
  | 'userPhone'
  | 'nationCode'
  | 'selfPickupFlag'
  | 'submitTime'
  | 'receiverAddressVO'
  | 'carTeamName'
  | 'carInfoList'
  | 'toSellTime'
  | 'terminalSellOrderId'
  | 'terminalSellOrderNo'
  | 'terminalSellOrderStatus'
  | 'deliveryNo'
  | 'deliveryMethod'
> {
  orgId: number
  /** Members' ids. An order that the customer has entered has no creator. */
  creatorId?: number
  /**
   * Stays set when the order goes on to an engineer, since `handlerOf` uses it to decide who
   * ships.
   */
  partsManagerId?: number
  servicePersonId?: number
  storeId?: number
  /** The time at which the order last came to another person. */
  movedAt?: string
  /** Why the order's last sale has failed, if it has. */
  sentBack?: Todo['sentBack']
  /**
   * `cents` is the price of one unit, fixed when the order is entered, so later price changes
   * don't alter the order.
   */
  lines: { materialId: number; quantity: number; cents: number }[]
}

/**
 * Gives the fleets four consecutive truck numbers apiece without overlap: index 1 gets 9100 + 1 *
 * 4 = 9104 up to 9107.
 */
const fleets = ['恒远物流车队', '北岭砂石运输车队', '泰田冷链车队'].map((fleetName, index) => ({
  fleetId: index + 1,
  fleetName,
  truckNumbers: [0, 1, 2, 3].map(place => 9100 + index * 4 + place),
}))
demoTrucks('partsFleets', () =>
  fleets.flatMap(({ fleetName, truckNumbers }) =>
    truckNumbers.map(number =>
      demoTruck(number, {
        stage: 'delivered',
        deliveredOn: dayjs(now()).subtract(1, 'year').format('YYYY-MM-DD'),
        plate: `浙A${number}D`,
        ownerName: fleetName,
      }),
    ),
  ),
)
/**
 * Finds the trucks by the VINs of their demo numbers, so the numbers must be those registered
 * above. A VIN without a truck stays in the list with an empty plate.
 */
const trucksOf = ({ truckNumbers }: (typeof fleets)[number]) =>
  truckNumbers.map(demoVin).map(vin => ({ vin, plate: truckWithVin(vin)?.plate ?? '' }))

/**
 * The demo data compares statuses with `>=`, so their numbers have to rise in the order of
 * progress from `toEngineer` over `inApproval` and `toShip` to `toSign`.
 */
const { cancelled, toManager, toEngineer, inApproval, toPay, toShip, toSign, done } = api.intentionStatuses

/**
 * Orders that customers have asked for. While an order's sale stands, `sales.ts` writes the sale's id, number and
 * status here, and sets `status` up to `toShip`.
 */
export const intentions = collection<Intention>('partIntentions', () =>
  demoStations.flatMap(orgId =>
    (Object.keys(demoIntentions) as DemoIntentionName[]).map((name, index, all) => {
      // Computed from name and station instead of being left to the collection, because the same
      // number also goes into `terminalSellOrderId` below as the id of the sale.
      const id = demoIntentionId(name, orgId)
      const status: api.IntentionStatus = demoIntentions[name]
      const submitTime = demoTime(all.length - 1 - index)
      const address = receiverAddresses.demo(one => one.orgId === orgId)[index % 3]
      const manager = at(cast.stationManager, stations.get(orgId)!).memberId
      const fleet = fleets[index % fleets.length]
      // The status decides how much is filled in: an engineer from `toEngineer`, the sale from
      // `inApproval`, the delivery from `toSign`. Odd indexes count as entered by the manager,
      // even ones by the customer. Index 0 orders materials 1 and 9, with quantities 1 + 1 % 3 = 2
      // and 1 + 9 % 3 = 1.
      return {
        id,
        orgId,
        orderNo: orderNumber('YX', submitTime),
        status,
        userName: address.contact,
        userPhone: address.contactPhone,
        nationCode: '86',
        selfPickupFlag: index % 2,
        submitTime,
        receiverAddressVO: shownAddress(address),
        carTeamName: fleet.fleetName,
        carInfoList: trucksOf(fleet)
          .slice(0, 1)
          .map(({ vin, plate }) => ({ vin, carNo: plate })),
        creatorId: index % 2 ? manager : undefined,
        partsManagerId: name === 'unassigned' ? undefined : manager,
        servicePersonId: status >= toEngineer ? engineersOf(orgId)[0].id : undefined,
        storeId: storehouses.where('orgId', orgId).at(0)!.id,
        lines: [index + 1, index + 9].map(materialId => ({
          materialId,
          quantity: 1 + (materialId % 3),
          cents: materials.get(materialId)!.cents,
        })),
        ...(status >= inApproval && {
          toSellTime: submitTime,
          terminalSellOrderId: id,
          terminalSellOrderNo: orderNumber('XS', submitTime),
          terminalSellOrderStatus: status >= toShip ? saleStatus.paid : saleStatus.saved,
        }),
        ...(status >= toSign && { deliveryNo: orderNumber('FH', submitTime), deliveryMethod: 2 }),
      }
    }),
  ),
)

export const seenIntentions = visible(intentions, '意向单', (order, { org }) => order.orgId === org.id)

/** The statuses in which a member of the station has to move an order on. */
const toMove: api.IntentionStatus[] = [toManager, toEngineer, toShip]

/** The member who has to move an order on. If it went straight to an engineer, he also ships it. */
function handlerOf({ status, partsManagerId, servicePersonId }: Intention) {
  // With both people set, an order in `toShip` goes back to the manager. The result is undefined
  // if the person in question isn't set, which marks the order as one to dispatch.
  const isEngineers = status === toEngineer || (status === toShip && !partsManagerId)
  return isEngineers ? servicePersonId : partsManagerId
}

// Orders without such a member are to-dos of the station's dispatchers.
todosAbout(intentions, (orders, member) => {
  // Other statuses have to go first: `handlerOf` would name the manager for an order in `toPay`
  // too, although he has nothing to move there.
  const ours = orders.filter(order => order.orgId === member.orgId && toMove.includes(order.status))
  // The role is looked up only if some order lacks a handler. An order that has one shows up for
  // that person and not for the dispatchers.
  const mayDispatch = ours.some(order => !handlerOf(order)) && isOneOf(withCode(orderCodes.dispatch), member)
  return ours
    .filter(order => (handlerOf(order) ? handlerOf(order) === member.id : mayDispatch))
    .map(({ id, orderNo, status, userName, creatorId, submitTime, movedAt, sentBack }) => ({
      bizNo: orderNo,
      bizTypeDesc: '配件意向单',
      title: `${api.intentionStatusNames.text(status)}：${userName}`,
      appUrl: `/serviceStation/partOnline/${status === toShip ? `index?orderNo=${orderNo}` : `detail?id=${id}`}`, // orders are shipped from the list
      creatorId,
      submitted: movedAt ?? submitTime,
      sentBack,
    }))
})

function invoiceActionsOn(payment: Stored<PaymentOrder> | undefined): api.IntentionAction[] {
  if (!payment) return []
  if (isInvoiced(payment)) return ['VIEW_INVOICE']
  return hasToInvoice(payment) ? ['APPLY_INVOICE'] : []
}

/** The actions that an order offers in its present state. */
export function actionsOn(order: Intention): api.IntentionAction[] {
  const dispatch = order.partsManagerId ? 'CHANGE_PARTS_MANAGER' : 'TO_PARTS_MANAGER'
  const isAtStation = stations.get(order.orgId)
  // A sale blocks both a second sale and cancelling; they come back if `terminalSellOrderId` is
  // cleared while the order is in `toManager` or `toEngineer`.
  const open: api.IntentionAction[] = order.terminalSellOrderId ? [] : ['TO_TERMINAL_SELL_ORDER', 'CANCEL']
  // The whole record is built on each call, so the payment is looked up whatever the status; `??
  // 0` covers orders without a sale. The `Record` type makes the compiler demand an entry for a
  // new status.
  const byStatus: Record<api.IntentionStatus, api.IntentionAction[]> = {
    [cancelled]: [],
    [toManager]: [...(isAtStation ? ([dispatch, 'TO_SERVICE_PERSON'] as const) : []), ...open],
    [toEngineer]: ['CHANGE_SERVICE_PERSON', ...open],
    [inApproval]: [],
    [toPay]: ['TO_COLLECTION'],
    [toShip]: ['DELIVERY'],
    [toSign]: ['CONFIRM_RECEIPT'],
    [done]: invoiceActionsOn(paymentOf(busiTypes.sale, order.terminalSellOrderId ?? 0)),
  }
  return [...byStatus[order.status], 'CONTACT_HIM']
}

function answerOf(order: Stored<Intention>): api.IntentionOrder {
  const [manager, engineer] = [order.partsManagerId, order.servicePersonId].map(id => members.get(id))
  return {
    ...omit(order, [
      'orgId',
      'creatorId',
      'partsManagerId',
      'servicePersonId',
      'storeId',
      'lines',
      'movedAt',
      'sentBack',
    ]),
    statusName: api.intentionStatusNames.text(order.status),
    startTypeName: order.creatorId ? '代客下单' : '客户下单',
    creatorName: nameOf(order.creatorId),
    storehouseId: order.storeId,
    storehouseName: storehouses.get(order.storeId)?.name,
    viewTerminalSellFlag: Boolean(order.terminalSellOrderId),
    buttonList: actionsOn(order),
    partsManagerAccount: manager?.id,
    partsManagerAccountName: manager?.name,
    partsManagerAccountPhone: users.get(manager?.userId)?.phone,
    servicePersonAccount: engineer?.id,
    servicePersonAccountName: engineer?.name,
    servicePersonAccountPhone: users.get(engineer?.userId)?.phone,
    materialList: order.lines.map(({ materialId, quantity, cents }) => {
      // Assumes that a part stays in the catalogue as long as an order names it; otherwise the
      // destructuring throws.
      const { materialNo, materialName, unit: inventoryUnit } = materials.get(materialId)!
      // Stays undefined for an order without a store, which differs from a stock of 0.
      const supplierPaperInventory = order.storeId && availableIn(order.storeId, materialId)
      return {
        materialId,
        materialNo,
        materialName,
        quantity,
        sellPrice: toYuan(cents),
        inventoryUnit,
        supplierPaperInventory,
      }
    }),
  }
}

serve(api.getIntentionList, serviceStaff, ({ status = '', orderNo, ...page }, call) => {
  const found = seenIntentions(call).all(
    order => (status === '' || order.status === status) && finds(orderNo, order.orderNo),
  )
  // Reversed after filtering and before paging, so that page one starts with the last order of the
  // collection.
  return pageOf(found.toReversed(), page, answerOf)
})
serve(api.getIntentionDetail, serviceStaff, ({ id }, call) => answerOf(seenIntentions(call).need(id)))

serve(api.intentionProxyCustomerCreate, serviceStaff, (form, call) => {
  const { userName, userPhone, nationCode, selfPickupFlag, receiverAddress, carInfoList } = form
  // Searches within the caller's organisation, so the id of another one's store counts as not
  // found and is refused below. Giving no id at all is allowed.
  const store = storehouses.find(({ id, orgId }) => id === form.storehouseId && orgId === call.org.id)
  refuseWrong(api.intentionChecks(form, isIn(maker, call)))
  refuseWrong(api.addressChecks(receiverAddress!))
  refuseUnless(store || !form.storehouseId, '请选择出库网点')
  // Starts in `toManager` without a manager, which makes it a to-do for the dispatchers. Prices
  // come from `priceIn` and replace whatever the lines carry, and an unknown `carTeamId` merely
  // leaves the fleet name undefined.
  return intentions.insert({
    orgId: call.org.id,
    creatorId: call.member.id,
    orderNo: orderNumber('YX'),
    status: toManager,
    submitTime: nowText(),
    userName,
    userPhone,
    nationCode,
    selfPickupFlag,
    receiverAddressVO: receiverAddress,
    storeId: store?.id,
    carTeamName: fleets.find(fleet => fleet.fleetId === form.carTeamId)?.fleetName,
    carInfoList,
    lines: countedParts(form.materialList).map(line => ({
      ...line,
      cents: priceIn(store?.id, line.materialId),
    })),
  }).id
})

/**
 * Makes the change if the order offers the action right now, which also stops repeats: once
 * shipped, an order is in `toSign` and no longer offers `DELIVERY`. The new `movedAt` becomes the
 * submission time of the next to-do.
 */
function takeAction(action: api.IntentionAction, id: number, call: Call, changes: Partial<Intention>) {
  refuseUnless(actionsOn(seenIntentions(call).need(id)).includes(action), statusChanged)
  intentions.update(id, { ...changes, movedAt: nowText() })
  return true
}

/**
 * Leaves the status at `toManager`, so the manager can still be changed or an engineer chosen.
 */
const givenToManager = (partsManagerId: number) => ({ partsManagerId })
const givenToEngineer = (servicePersonId: number) => ({ servicePersonId, status: toEngineer })
// The first and the changing operation of a pair make the same change and differ in the action
// they need. `as const` keeps the action names as literal types for `takeAction`.
for (const [operation, action, changes] of [
  [api.intentionDispatchToPartsManager, 'TO_PARTS_MANAGER', givenToManager],
  [api.intentionChangePartsManager, 'CHANGE_PARTS_MANAGER', givenToManager],
  [api.intentionToServicePerson, 'TO_SERVICE_PERSON', givenToEngineer],
  [api.intentionChangeServicePerson, 'CHANGE_SERVICE_PERSON', givenToEngineer],
] as const) {
  serve(operation, serviceStaff, ({ intentionOrderId, account }, call) => {
    const person = members.get(account)
    // An unknown account fails here too, as its `orgId` is undefined, so `person` is defined from
    // here on.
    refuseUnless(person?.orgId === call.org.id && isWorking(person), '请选择本站的在职人员')
    return takeAction(action, intentionOrderId, call, changes(person.id))
  })
}

// Possible in `toManager` and `toEngineer` as long as there is no sale, as `actionsOn` offers
// `CANCEL` nowhere else.
serve(api.cancelIntenionOrder, serviceStaff, ({ id }, call) =>
  takeAction('CANCEL', id, call, { status: cancelled }),
)
serve(api.intentionDelivery, serviceStaff, ({ intentionOrderId, deliveryMethod }, call) => {
  refuseUnless(deliveryMethod in api.deliveryMethods, '请选择发货方式')
  return takeAction('DELIVERY', intentionOrderId, call, {
    status: toSign,
    deliveryMethod,
    deliveryNo: orderNumber('FH'),
  })
})
serve(api.intentionConfirmReceipt, serviceStaff, ({ intentionOrderId }, call) =>
  takeAction('CONFIRM_RECEIPT', intentionOrderId, call, { status: done }),
)

serve(api.getFleetList, serviceStaff, ({ fleetName: keyword, ...page }) =>
  pageOf(
    fleets.filter(fleet => finds(keyword, fleet.fleetName)),
    page,
    ({ fleetId, fleetName }) => ({ fleetId, fleetName }),
  ),
)
// An unknown fleet gives an empty page instead of a refusal.
serve(api.getFleetTrucks, serviceStaff, ({ carTeamId, ...page }) =>
  pageOf(fleets.filter(fleet => fleet.fleetId === carTeamId).flatMap(trucksOf), page),
)
