/*
 * Exercises service orders, their costs, coupons and payments with random requests, and states
 * what must hold in the stored data whatever the order of those requests. A step draws a record in
 * a fitting state from the tables, acts as somebody who deals with it (the station's manager, the
 * crew's leader or headquarters) and sends the request through the API, so the tables change only
 * by way of the handlers. The rules then read the same tables and compare statuses, sums and links
 * across them. The last section ties a to-do, by its order number, to a request or to the status
 * that the order should have.
 */
import { sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import * as tickets from '@/api/serviceStation/activeOrder'
import * as costs from '@/api/serviceStation/cost'
import { asCustomInfo, getCustomerCodeByUserInfo } from '@/api/serviceStation/customer'
import { batchDistributeStation, confirmationKinds } from '@/api/serviceStation/orderConfirmation'
import { invoiceStatuses } from '@/api/serviceStation/invoice'
import { busiTypes, paymentStatuses, payWays } from '@/api/serviceStation/payment'
import * as api from '@/api/serviceStation/serviceOrder'
import { transWorkOrder } from '@/api/serviceStation/station'
import { cast } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { members } from '@server/core/people'
import { expectEqual, ways, type Dice, type RandomWork } from '@server/randomWork'
import { backend, person } from '@server/testing'
import { couponOrders, totalOf } from '../activeOrder'
import { borrowOrders } from '../borrowOrder'
import { toYuan } from '../cents'
import { couponPackages, coupons } from '../coupons'
import { demoCustomer } from '../customers'
import { paymentOf, paymentOrders } from '../payment'
import { invoices } from '../payment/invoicing'
import { mainStoreOf } from '../stock'
import { managerOf, managers, partBody, someParts } from '../testing'
import { serviceOrders } from '.'
import { feeLines, feesOf, partLines, partsOf } from './costLines'
import { takesCosts } from './costs'
import type { Order } from './kinds'
import { photoKinds } from './photoKinds'
import { step } from './work'

/**
 * The statuses are numbers, hence the computed keys in the ways of coupon orders below.
 */
const { binding, toConfirm, toPay, paid, cancelled } = tickets.couponOrderStatus

const hq = person(cast.headquarters)
/**
 * A user can be a member of several organisations, so the leader acts as the member at the order's
 * own station. The order needs a leader who is a member there: otherwise `find` gives undefined
 * and reading `id` throws.
 */
const leaderOf = ({ leaderId, orgId }: Order) =>
  person({ memberId: members.where('userId', leaderId).find(one => one.orgId === orgId)!.id })

/**
 * An order that still waits for a station (NO_CONFIRM) isn't open, nor is one whose request to
 * give up is undecided.
 */
const isOpen = ({ status }: Order) => status === 'DISPATCHED' || status === 'NO_DISPATCHED'
/** One of the oldest open orders, so that much happens to each. */
const someOrder = ({ oneOf }: Dice, matches: (order: Stored<Order>) => boolean = isOpen) =>
  oneOf(serviceOrders.all(matches).slice(0, 8))

/** The code under which orders of this type wait for a station, if they do. */
const typeCodeOf = (type: Order['type']) => confirmationKinds.find(one => one.orderType === type)?.value

const departure = {
  workerDepartAddress: '服务站',
  workerDepartLongitude: 120.08,
  workerDepartLatitude: 30.32,
}
const arrival = { workerArriveLongitude: 120.08, workerArriveLatitude: 30.32 }

/** The leader's next step, by how far the crew is. */
const work: ((order: Stored<Order>, dice: Dice) => Promise<unknown>)[] = [
  async (order, dice) => {
    const who = leaderOf(order)
    const trackers = await who(api.getGPSList)
    // The tracker is drawn from the station's whole list, whatever its state, so the request may
    // also name one that is offline, asleep or in use.
    return who(api.startOff, {
      userId: order.leaderId!,
      ...departure,
      workOrderId: order.id,
      actualMileage: dice.upTo(40),
      gpsId: dice.isLucky() ? dice.oneOf(trackers).id : undefined,
    })
  },
  order => leaderOf(order)(api.arriveOff, { userId: order.leaderId!, ...arrival, workOrderId: order.id }),
  order => leaderOf(order)(api.startRepair, { ...arrival, workOrderId: order.id }),
  async (order, dice) => {
    const who = leaderOf(order)
    // The mark of the start tells which half of fetching parts is due: without it the crew sets
    // off for the parts, with it the crew arrives. The repair status isn't looked at here, since
    // this detour belongs to the last entry of `work`.
    if (order.type === 'OUT_REPAIR' && dice.isLucky(0.2))
      return order.marks.pickupStart
        ? who(api.secondaryPickuparrive, { ...arrival, workOrderId: order.id })
        : who(api.secondaryPickupstartOff, { ...departure, workOrderId: order.id, remark: '取件' })
    const offered = await who(tickets.getVinCouponByVin, { vin: order.truckVin, workOrderId: order.id })
    // The offers hold their coupons in groups. They are flattened because the completion names a
    // single coupon by its own id.
    const usable = offered.flatMap(one => one.issueList)
    // Sends one photo of each kind, the optional ones too, for the type that the order is worked
    // as. The coupon fields come from a conditional spread: with no usable coupon it spreads 0,
    // without luck false, and both add nothing, so `issueId` and `vehicleType` are sent together
    // or not at all.
    return who(api.outRepairCompleted, {
      id: order.id,
      busiAttachDTOList: photoKinds(api.photoCodeOf(api.workedAs(order))).map(({ dicCode, dicValue }) => ({
        attachCode: dicCode,
        attachUrlList: [demoPhoto(dicValue)],
      })),
      workerSceneFinishAddress: '',
      faultPartFirstLevel: '2',
      faultPartSecondLevel: '21',
      shutDownFlag: 0,
      ...(usable.length && dice.isLucky(0.8) && { issueId: dice.oneOf(usable).id, vehicleType: 'TRACTOR' }),
    })
  },
]

/**
 * Takes one of the last six matches, where `someOrder` takes one of the first eight. A coupon
 * order thus leaves the choice as soon as six later ones are in the wanted states.
 */
const someCouponOrder = ({ oneOf }: Dice, ...states: number[]) =>
  oneOf(couponOrders.all(one => states.includes(one.status)).slice(-6))
const couponsOf = ({ id }: { id: number }) => coupons.where('couponOrderId', id)
/**
 * The filter ignores the package and only asks the dice, so the result is a random subset of the
 * packages and can be empty.
 */
const someLines = ({ upTo, isLucky }: Dice): tickets.CouponLine[] =>
  couponPackages
    .all(() => isLucky(0.7))
    .map(({ id }) => ({
      couponConfigId: id,
      vehicleType: isLucky() ? 'TRACTOR' : 'MIXER',
      quantity: upTo(2),
    }))

export const randomWork: RandomWork = {
  steps: {
    async 'send a crew to a truck'(dice) {
      const { id: workOrderId, orgId, status } = someOrder(dice)
      const who = managerOf(orgId)
      const { list } = await who(api.canOutUser, { groupId: 0 })
      // An order that has a crew gets another one, an order without gets its first. The two
      // workers are drawn independently, so both places may hold the same person.
      return who(api.submitOutUser, {
        workOrderId,
        pictureType: status === 'DISPATCHED' ? 'reassignWorker' : 'dispatchWorker',
        workArray: [dice.oneOf(list), dice.oneOf(list)],
      })
    },
    'find a station for a service order'(dice) {
      // The second condition matters for the request below: `typeCodeOf` gives undefined for a
      // type that isn't among the confirmation kinds, and the `!` there relies on such orders
      // being left out here.
      const waits = ({ status, type }: Order) => status === 'NO_CONFIRM' && typeCodeOf(type) !== undefined
      const { orderNo, type } = dice.oneOf(serviceOrders.all(waits))
      // `customerId` carries the organisation of the chosen station, not a customer.
      return hq(batchDistributeStation, {
        taskCode: [orderNo],
        typeCode: typeCodeOf(type)!,
        stationType: '',
        agencyName: '',
        customerId: dice.oneOf(managers).member.orgId,
      })
    },
    'pass a service order to another station'(dice) {
      const { id: workOrderId, orgId, type } = someOrder(dice)
      // The target is drawn from all managers without leaving out the present station, so an order
      // may be passed to the station that has it.
      const { orgId: serviceStationId } = dice.oneOf(managers).member
      return managerOf(orgId)(transWorkOrder, {
        workOrderId,
        serviceStationId,
        type,
        changeReason: '距离较近',
      })
    },
    'go on with a service order'(dice) {
      const order = someOrder(dice, one => one.status === 'DISPATCHED')
      // The repair status is the index into `work`: 0 departs, 1 arrives, 2 starts the repair, 3
      // fetches parts or completes. A dispatched order must have a status from 0 to 3, because
      // another value finds no function to call. A new stage needs its entry at the matching
      // place.
      return work[order.repairStatusCode!](order, dice)
    },
    'change the destination, or save some of the completion'(dice) {
      const order = someOrder(dice, one => one.status === 'DISPATCHED')
      const who = leaderOf(order)
      // One id under two names, as the requests below don't agree on what to call it.
      const { id, id: workOrderId } = order
      const photos = [demoPhoto('现场')]
      // With status 0 or 1 the crew hasn't arrived yet, so the destination is changed. From 2 on,
      // the step saves a part of the completion instead: either the shutdown flag or some photos.
      if (order.repairStatusCode! < 2)
        return who(api.updateDestination, { workOrderId, longitude: 120.2, latitude: 30.2, address: '码头' })
      return dice.isLucky()
        ? who(api.outRepairCompletedStop, { id, shutDownFlag: 1 })
        : who(api.cachePhotosInfo, { id, urlImg: [{ dicCode: '1', avatar: photos, trueAvatar: photos }] })
    },
    'correct the distance to a truck'(dice) {
      // Takes orders of any status, the finished ones included, and sends the correction as
      // headquarters rather than as the station.
      const { id: workOrderId } = dice.oneOf(serviceOrders.all(one => one.type === 'OUT_REPAIR'))
      return hq(api.updateOutRepairMiles, { workOrderId, actualMileage: dice.upTo(80) })
    },
    'correct the truck of a service order'(dice) {
      const { id: workOrderId, orgId } = someOrder(dice)
      // The VIN comes from any service order, which may be the same one. If the order already uses
      // a coupon, the rule on coupons below still demands that the coupon's VIN equals the order's
      // after this change.
      const { truckVin } = dice.oneOf(serviceOrders.all())
      return managerOf(orgId)(api.updateServiceOrderVin, { workOrderId, truckVin })
    },
    'enter a fee of a repair, or delete it'(dice) {
      const order = someOrder(dice, takesCosts)
      const who = managerOf(order.orgId)
      // Only the first fee is ever deleted or changed. An order without fees skips both and gets a
      // new one.
      const [fee] = feesOf(order)
      if (fee && dice.isLucky(0.3)) return who(costs.getDeleteWorkOrderCost, { id: fee.id })
      const yuan = dice.upTo(300)
      // With a `costId` the request names the existing fee, with undefined it enters another. One
      // is taken off the draw for `applyAmount`, to stay below the original amount: for 120 yuan,
      // a draw of 120 applies for 119.
      return who(costs.postAddWorkOrderCost, {
        workOrderId: order.id,
        costId: fee && dice.isLucky(0.3) ? fee.id : undefined,
        costTypeId: dice.oneOf([costs.feeTypes.labour, costs.feeTypes.towing]),
        feeItem: '拖车',
        originalAmount: yuan,
        applyAmount: String(dice.upTo(yuan) - 1),
        warrantyType: dice.isLucky(0.7) ? 'OUT_WARRANTY' : 'IN_WARRANTY',
        responsibleParty: costs.nobodysFault,
        remark: '',
        entrustFlag: 0,
      })
    },
    'enter a part of a repair'(dice) {
      const { id: workOrderId, orgId } = dice.oneOf(serviceOrders.all(takesCosts))
      const who = managerOf(orgId)
      const { materialId, sellPrice, quantity } = someParts(dice)
      // The source decides which of the fields below are filled: STORE names the station's main
      // store, the borrowed source names one borrow order, and TERMINAL_SELL leaves both empty.
      const source = dice.oneOf(['STORE', 'TERMINAL_SELL', costs.borrowedSource])
      // Borrow orders belong to a member, so only those of the manager who sends the request are
      // offered.
      const isBorrowed = (one: { memberId: number }) => one.memberId === who.member.id
      return who(
        costs.getresetStorehouse,
        partBody({
          workOrderId,
          materialId,
          materialSourceType: source,
          materialStorehouseId: source === 'STORE' ? mainStoreOf(orgId) : '',
          materialActualPrice: sellPrice,
          maintainQuality: quantity,
          borrowIds: source === costs.borrowedSource ? [dice.oneOf(borrowOrders.all(isBorrowed)).id] : [],
        }),
      )
    },
    'settle a fee of a repair'(dice) {
      // The line holds cents but the request takes yuan: a draw of 12345 cents is sent as 123.45.
      // The warranty type is sent back as it was.
      const { id: costId, workOrderId, cents, warrantyType } = dice.oneOf(feeLines.all())
      return managerOf(serviceOrders.get(workOrderId)!.orgId)(costs.postEditWorkOrderSettle, {
        costId,
        applyAmount: String(toYuan(dice.upTo(cents))),
        responsibleParty: costs.nobodysFault,
        warrantyType,
        remark: '',
        entrustFlag: 0,
      })
    },
    'remove a part of a repair'(dice) {
      const { id: maintenanceItemId, workOrderId } = dice.oneOf(partLines.all())
      // A part line knows its order but not its station, so the manager is found through the
      // order.
      return managerOf(serviceOrders.get(workOrderId)!.orgId)(costs.postDeleteRepair, { maintenanceItemId })
    },
    async 'charge a repair'(dice) {
      // The condition on parts leaves out orders that have nothing but fees.
      const { id: workOrderId, orgId } = dice.oneOf(
        serviceOrders.all(one => step.pay.isPossible(one) && partsOf(one).length > 0),
      )
      const who = managerOf(orgId)
      const customer = asCustomInfo(demoCustomer(orgId, 'regular'))
      // This has to come before the receipt, which names the customer by the number that this call
      // returns.
      const crmNo = await who(getCustomerCodeByUserInfo, { ...customer, invoiceFlag: 0, workOrderId })
      return who(costs.costComfirmReceipt, {
        workOrderId,
        crmNo,
        payWay: payWays.byCode,
        orgType: 'ENTERPRISE',
      })
    },
    'give up a repair'(dice) {
      const { id: workOrderId, orgId } = dice.oneOf(
        serviceOrders.all(one => one.status === 'DISPATCHED' && partsOf(one).length > 0),
      )
      return managerOf(orgId)(api.submitAbnorm, { workOrderId, abnormalOption: '1', abnormalDesc: '' })
    },

    'sell coupons'(dice) {
      const who = dice.oneOf(managers)
      // Only orders of the manager's own station that are still in `binding` are candidates for a
      // change. Without an id the request sells a new order.
      const own = couponOrders.all(one => one.orgId === who.member.orgId && one.status === binding)
      return who(tickets.addActiveOrder, {
        id: dice.isLucky(0.4) ? dice.oneOf(own).id : undefined,
        crmInfo: asCustomInfo(demoCustomer(who.member.orgId, dice.oneOf(['person', 'regular', 'station']))),
        address: '物流园路1号',
        remark: '',
        itemList: someLines(dice),
      })
    },
    'bind a coupon to a truck, or take it off'(dice) {
      const order = someCouponOrder(dice, binding, binding, toConfirm)
      const who = managerOf(order.orgId)
      const { id, issueCode, refVin } = dice.oneOf(couponsOf(order))
      // A VIN on the coupon decides between the two actions. In `toConfirm` every coupon has a
      // VIN, as a rule below demands, so there the step takes one off; that is the way from
      // `toConfirm` back to `binding`.
      if (refVin) return who(tickets.unbindOrderByVin, { id })
      const { truckVin: vin } = dice.oneOf(serviceOrders.all(one => one.type === 'IN_MAINTENANCE'))
      return who(tickets.bindOrderByVin, { vin, issueCode })
    },
    'consent to coupons': dice =>
      backend.request(`/share/web/coupon/${someCouponOrder(dice, toConfirm).secret}`, { method: 'POST' }),
    async 'pay for coupons'(dice) {
      const { id: couponOrderId, orgId, customer } = someCouponOrder(dice, toPay)
      const who = managerOf(orgId)
      // An earlier run may have asked for the payment without completing it. That payment is used
      // again then, instead of asking twice.
      if (!paymentOf(busiTypes.coupons, couponOrderId))
        await who(tickets.confirmPayActiveOrder, {
          couponOrderId,
          crmNo: customer.crmNo,
          payWay: dice.oneOf(Object.values(payWays)),
        })
      // Read again after the request, because the payment may have come into being only just now.
      const { tradeNo } = paymentOf(busiTypes.coupons, couponOrderId)!
      // Paying goes through the shared link, without a signed-in person. Without luck the order
      // stays in `toPay` with its payment open, for a later run to find.
      if (dice.isLucky()) return backend.request(`/share/web/pay/${tradeNo}`, { method: 'POST' })
    },
    'give up an order of coupons'(dice) {
      // Draws from all statuses, so it also tries to cancel paid orders. The ways below have no
      // path out of `paid`, so such a request must leave the order as it is.
      const { id, orgId } = dice.oneOf(couponOrders.all())
      return managerOf(orgId)(tickets.submitCancelActiveOrder, { id, remark: '客户取消' })
    },
  },

  rules: {
    'a service order goes its way': ways(serviceOrders, 'status', {
      NO_CONFIRM: ['NO_DISPATCHED', 'REFUSED'],
      NO_DISPATCHED: ['DISPATCHED'],
      DISPATCHED: ['FINISHED_IN_STATION', 'ABNORMAL_FINISH_AUDIT'],
      ABNORMAL_FINISH_AUDIT: ['ABNORMAL_FINISH', 'DISPATCHED'],
      FINISHED_IN_STATION: ['FINISHED'],
    }),
    'a tracker is with one crew': () => () => {
      const isOut = ({ status }: Order) => status === 'DISPATCHED' || status === 'ABNORMAL_FINISH_AUDIT'
      // Orders without a tracker add nothing to the list. Two orders with the same tracker shrink
      // the set: 11, 12, 11 gives a size of 2 against a length of 3.
      const carried = serviceOrders.all(isOut).flatMap(one => one.gpsId ?? [])
      expect(new Set(carried).size).toBe(carried.length)
    },

    'an order of coupons goes its way': ways(couponOrders, 'status', {
      [binding]: [toConfirm, cancelled],
      [toConfirm]: [toPay, binding, cancelled],
      [toPay]: [paid, cancelled],
    }),
    'an order has the coupons that it charges, and those that are paid can be used': () => () => {
      for (const order of couponOrders.all()) {
        const own = couponsOf(order)
        expectEqual(
          sumBy(own, one => couponPackages.get(one.couponConfigId)!.cents),
          totalOf(order),
          order.orderNo,
        )
        // Compares strictly, so `isUnpaid` must be exactly true until the order is paid and
        // exactly false from then on.
        expect(own.filter(one => one.isUnpaid !== (order.status !== paid))).toEqual([])
        const payment = paymentOf(busiTypes.coupons, order.id)
        // Works in both directions: a paid payment needs a paid order, and a paid order needs a
        // payment that is paid. Without a payment the left side is false.
        expectEqual(payment?.status === paymentStatuses.paid, order.status === paid, order.orderNo)
        // A payment found for an order that is still being bound, awaits consent or is cancelled
        // breaks the rule.
        if (payment) expect([toPay, paid], order.orderNo).toContain(order.status)
        // From `toConfirm` on, no coupon may be without a truck.
        if (order.status !== binding && order.status !== cancelled)
          expect(own.filter(one => !one.refVin)).toEqual([])
      }
    },
    'a coupon serves one order, of its truck': () => () => {
      const used = coupons.all(one => Boolean(one.workOrderId))
      // Equal sizes mean that no service order uses two coupons.
      expect(new Set(used.map(one => one.workOrderId)).size).toBe(used.length)
      for (const { issueCode, workOrderId, linkNo, refVin, isUnpaid } of used) {
        const order = serviceOrders.get(workOrderId)!
        // A missing `linkNo` is replaced by the expected number and so passes here. Whether it may
        // be missing is checked next.
        expectEqual(
          [refVin, Boolean(isUnpaid), linkNo ?? order.orderNo],
          [order.truckVin, false, order.orderNo],
          issueCode,
        )
        // `linkNo` must be missing while the order is open or its request to give up is undecided,
        // and must be present in the other statuses.
        expectEqual(isOpen(order) || order.status === 'ABNORMAL_FINISH_AUDIT', !linkNo, issueCode)
      }
    },
    'nothing stands in two invoices, nor for more than was charged': () => () => {
      // Failed invoices are left out, so their items may stand in a later invoice.
      const items = invoices.all(one => one.status !== invoiceStatuses.failed).flatMap(one => one.items)
      // The space keeps the two ids apart: payment 1 with item 23 differs from payment 12 with
      // item 3.
      expect(new Set(items.map(one => `${one.paymentId} ${one.id}`)).size).toBe(items.length)
      for (const { id, cents, orderNo } of paymentOrders.all())
        expect(
          sumBy(
            items.filter(one => one.paymentId === id),
            one => one.cents,
          ),
          orderNo,
        ).toBeLessThanOrEqual(cents)
    },
  },

  todos: {
    工单确认({ bizNo }, who) {
      const { type } = serviceOrders.only({ orderNo: bizNo })
      // Sent by the person who has the to-do, and always to the first manager's station, so
      // nothing is left to chance here.
      return who(batchDistributeStation, {
        taskCode: [bizNo],
        typeCode: typeCodeOf(type)!,
        stationType: '',
        agencyName: '',
        customerId: managers[0].member.orgId,
      })
    },
    // These two send nothing. They tell whether the order's status is the one that fits the to-do:
    // waiting for a crew, or with one.
    工单派工: ({ bizNo }) => serviceOrders.only({ orderNo: bizNo }).status === 'NO_DISPATCHED',
    服务工单: ({ bizNo }) => serviceOrders.only({ orderNo: bizNo }).status === 'DISPATCHED',
  },
}
