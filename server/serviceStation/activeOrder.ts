/*
 * Sells packages of maintenance coupons: a station draws up an order, binds its coupons to trucks,
 * has the customer consent and then takes payment. Orders and coupons are separate collections
 * joined by `couponOrderId`, and changes of an order's status go through `step`. Once no coupon is
 * unbound, `askIfAllBound` texts the customer a link; the page behind it records the consent,
 * which opens the way to payment. The payment module then reports back through the functions given
 * to `paymentKind`, which complete the order and mark its coupons as paid.
 */
import { pick, pull, range, sumBy, uniqBy } from 'es-toolkit'
import { homeStations } from '@/api/audience'
import * as api from '@/api/serviceStation/activeOrder'
import { customerChecks } from '@/api/serviceStation/customer'
import { busiTypes, payWays, type PayWay } from '@/api/serviceStation/payment'
import { asCode } from '@/utils/asCode'
import { fixed } from '@/utils/money'
import { nowText, timeAgo } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { html, htmlPage } from '@server/core/html'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { sendText } from '@server/core/outbox'
import { push } from '@server/core/push'
import { steps, visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { newSecret } from '@server/core/secret'
import { route, serve, type Call } from '@server/core/serve'
import { demoVin, truckWithVin } from '@server/trucks/trucks'
import { couponPackages, coupons, type Coupon } from './coupons'
import { demoCustomer, invoiceCustomer, keepCustomer, type Customer } from './customers'
import { toYuan } from './cents'
import { cancelPayment, newPayment, openPayment, paidAt, paymentKind, paymentOf, type Bill } from './payment'
import { demoStations } from './serviceOrder/cast'
import { materials } from './catalogue'

/**
 * The demo data compare these numbers by size, so `toConfirm` must stay above `binding` and not
 * above `toPay` or `paid`.
 */
const { cancelled, binding, toConfirm, toPay, paid } = api.couponOrderStatus
const { textOf } = stationDictionaries
const { unbound, bound } = api.couponStatus

stationDictionaries.add({
  coupon_order_status: [
    [binding, '待绑定'],
    [toConfirm, '已绑定-待客户确认'],
    [toPay, '待支付'],
    [paid, '已完成'],
    [cancelled, '已取消'],
  ],
})

interface Order extends Pick<
  api.CouponOrder,
  'orderNo' | 'status' | 'address' | 'remark' | 'createTime' | 'cancelReason'
> {
  orgId: number
  customer: Customer
  lines: api.CouponLine[]
  /** The secret in the address of the page on which the customer consents. */
  secret: string
  /** The member who has asked the customer to consent, and is told the outcome. */
  askerId?: number
}

/**
 * Issues a single coupon with its own code; a line of quantity 2 needs two calls. `more` is spread
 * last, so it can replace the unbound and unpaid defaults.
 */
const issueCoupon = (
  couponOrderId: number,
  { couponConfigId, vehicleType }: api.CouponLine,
  more?: Partial<Coupon>,
) =>
  coupons.insert({
    couponOrderId,
    couponConfigId,
    vehicleType,
    issueCode: orderNumber('DB'),
    status: unbound,
    isUnpaid: true,
    ...more,
  })

/** The pay ways of the demo orders that have a payment, by the last digit of their id. */
const demoPayWays: Record<number, PayWay> = { 0: payWays.byCode, 2: payWays.transfer }

export const couponOrders = collection<Order>('couponOrders', () =>
  demoStations.flatMap((orgId, side) =>
    [paid, cancelled, toPay, toPay, binding, toConfirm].map((status, index) => {
      // The last digit is the position in the list of statuses: 912 is the second station's first
      // order to be paid. `demoPayWays` relies on this.
      const id = 900 + side * 10 + index
      // Creation times rise with the ids, from five days ago to today.
      const createTime = timeAgo(5 - index, 'day')
      const line = { couponConfigId: 1 + (index % 2), vehicleType: 'TRACTOR', quantity: 2 }
      // Making the demo orders also issues their coupons. Each takes another truck, such as 9104
      // and 9105 for index 2, because a truck may hold a package just once per order.
      for (const place of range(line.quantity))
        issueCoupon(
          id,
          line,
          status >= toConfirm
            ? { status: bound, refVin: demoVin(9100 + index * 2 + place), isUnpaid: status !== paid }
            : {},
        )
      return {
        id,
        orgId,
        orderNo: orderNumber('HD', createTime),
        status,
        customer: demoCustomer(orgId, index % 2 ? 'regular' : 'fleet'),
        address: '物流园路12号',
        remark: '冬季保养活动',
        createTime,
        lines: [line],
        secret: newSecret(),
      }
    }),
  ),
)

const ours = visible(couponOrders, '活动订单', (order, { org }) => order.orgId === org.id)
/**
 * Each step lists the statuses it may start from, then the one it leads to, and in some cases the
 * text of the refusal. `edit` stays in the same status, so it also serves as a check that the
 * order is still open.
 */
const step = steps(couponOrders, 'status', {
  edit: [[binding], binding, '该订单已不能修改'],
  finishBinding: [[binding], toConfirm],
  unbind: [[binding, toConfirm], binding, '客户确认后不能解绑'],
  consent: [[toConfirm], toPay],
  pay: [[toPay], paid],
  cancel: [[binding, toConfirm, toPay], cancelled, '该订单已不能取消'],
})

const couponsOf = (id: number) => coupons.where('couponOrderId', id)
/**
 * Package and model together identify a line, which is why an order may not contain the same pair
 * twice.
 */
const belongsTo = (line: api.CouponLine) => (one: Coupon) =>
  one.couponConfigId === line.couponConfigId && one.vehicleType === line.vehicleType
/**
 * Takes a line or a coupon, as both carry `couponConfigId`. `addActiveOrder` refuses unknown
 * packages, so the lookup is expected to succeed.
 */
const packageOf = ({ couponConfigId }: { couponConfigId: number }) => couponPackages.get(couponConfigId)!
/**
 * The sum, in cents, is worked out from the packages at each call and not stored with the order,
 * so a changed package price also changes the total of existing orders.
 */
export const totalOf = ({ lines }: Order) => sumBy(lines, line => packageOf(line).cents * line.quantity)

/**
 * The order of the tests matters: cancellation hides everything else, and a used coupon is still
 * bound, so use must be tested before binding.
 */
function couponStatusText({ linkNo, status }: Coupon, order: Order) {
  if (order.status === cancelled) return '已取消'
  if (linkNo) return '已使用'
  return status === bound ? '已绑定' : '未绑定'
}

/**
 * Builds the answer from the order, its coupons and its payment. The payment fields stay empty
 * until a payment has been submitted, and cents become yuan here.
 */
function answerOf(order: Stored<Order>): api.CouponOrder {
  const { customer } = order
  const payment = paymentOf(busiTypes.coupons, order.id)
  return {
    ...pick(order, ['id', 'orderNo', 'status', 'address', 'remark', 'createTime', 'cancelReason']),
    statusStr: textOf('coupon_order_status', order.status)!,
    userName: customer.customerName,
    userPhone: customer.phone,
    customerNo: customer.crmNo,
    payWay: payment?.payWay,
    payWayStr: textOf('pay_tools', payment?.payWay),
    payTime: payment?.payTime,
    orderAmount: toYuan(totalOf(order)),
    couponOrderItemDTOList: order.lines.map(line => ({
      couponName: packageOf(line).couponName,
      quantity: line.quantity,
      couponIssueDTOList: couponsOf(order.id)
        .filter(belongsTo(line))
        .map(one => ({
          ...pick(one, ['id', 'issueCode', 'status', 'refVin', 'vehicleType', 'linkNo']),
          statusStr: couponStatusText(one, order),
        })),
    })),
  }
}

serve(api.getActiveOrderList, homeStations, ({ orderNo, status, ...page }, call) => {
  // Empty text alone turns the status filter off; a status of 0 would still be compared.
  const found = ours(call).all(one => (status === '' || one.status === status) && finds(orderNo, one.orderNo))
  return pageOf(found.toReversed(), page, answerOf)
})
serve(api.getActiveOrderDetail, homeStations, ({ id }, call) => answerOf(ours(call).need(id)))

// The content joins the parts of a package into one text, such as 机油×2、滤芯×1.
serve(api.getActiveOrderCouponList, homeStations, () =>
  couponPackages.all().map(({ id, couponName, cents, parts }) => ({
    couponConfigId: id,
    couponName,
    price: toYuan(cents),
    content: parts
      .map(([materialId, quantity]) => `${materials.get(materialId)!.materialName}×${quantity}`)
      .join('、'),
  })),
)

/** Asks the customer to consent if all coupons are bound to a truck. */
function askIfAllBound(order: Stored<Order>, call: Call) {
  // An order without coupons would pass this test, but `addActiveOrder` demands at least one line
  // of at least one piece.
  if (couponsOf(order.id).some(one => one.status === unbound)) return
  const secret = newSecret() // so an older page can't be used to consent
  // The new secret is stored before the link is sent. The member whose action completed the
  // binding becomes the one to be told.
  step.finishBinding(order, { secret, askerId: call.member.id })
  const link = call.address(`share/web/coupon/${secret}`)
  sendText(order.customer.phone, `【Korvel】请确认您的保养券订单 ${order.orderNo}：${link}`)
}

/**
 * Makes an order's coupons fit its lines. A coupon that is already bound to a truck is kept if a line has its package,
 * even for another model.
 */
function updateCoupons({ id, lines }: Stored<Order>) {
  // Puts the higher status first, so that bound coupons are claimed before unbound ones. If a line
  // shrinks from 2 to 1 and one coupon is bound, the unbound one is dropped.
  const left = couponsOf(id).sort((a, b) => b.status - a.status)
  const hasLine = (coupon: Coupon) => lines.some(line => belongsTo(line)(coupon))
  // Repeats each line by its quantity, so every pass of the loop stands for one coupon.
  for (const line of lines.flatMap(line => Array<typeof line>(line.quantity).fill(line))) {
    const { couponConfigId, vehicleType } = line
    // An exact match comes first. Otherwise a coupon of the same package is taken over, but not if
    // its model still has a line of its own. With one line changed from TRACTOR to another model,
    // the bound coupon switches model and keeps its truck.
    const coupon =
      left.find(belongsTo(line)) ?? left.find(one => one.couponConfigId === couponConfigId && !hasLine(one))
    if (coupon) coupons.update(coupon.id, { vehicleType })
    else issueCoupon(id, line)
    // Takes the claimed coupon out of `left`, or the next pass would claim it again. A newly
    // issued one was never in there, and pulling `undefined` changes nothing.
    pull(left, [coupon])
  }
  for (const unneeded of left) coupons.remove(unneeded.id)
}

// Creates an order, or changes one if an id is given. That id is looked up among the station's own
// orders.
serve(api.addActiveOrder, homeStations, ({ id, crmInfo, itemList: lines, ...texts }, call) => {
  const before = id ? ours(call).need(id) : undefined
  const customer = keepCustomer(
    call.org.id,
    invoiceCustomer(crmInfo, customerChecks(crmInfo, false)),
    before?.customer,
  )
  refuseUnless(lines.length, '请至少选择一个商品')
  refuseUnless(
    uniqBy(lines, line => `${line.couponConfigId} ${line.vehicleType}`).length === lines.length,
    '商品不能重复',
  )
  for (const { couponConfigId, vehicleType, quantity } of lines) {
    refuseUnless(couponPackages.get(couponConfigId), '商品不存在')
    refuseUnless(textOf('coupon_vehicle_type', vehicleType), '请选择型号')
    // `updateCoupons` uses the quantity as an array length, so it has to be a whole number within
    // bounds.
    refuseUnless(Number.isInteger(quantity) && quantity > 0 && quantity <= 99, '数量须在1到99之间')
  }
  const fields = { ...texts, customer, lines }
  const order = before
    ? step.edit(before, fields)
    : couponOrders.insert({
        ...fields,
        orgId: call.org.id,
        orderNo: orderNumber('HD'),
        status: binding,
        createTime: nowText(),
        secret: newSecret(),
      })
  // The coupons must fit the new lines before the question is asked. An edit that drops the last
  // unbound coupon completes the binding and sends the text, while a new order has unbound coupons
  // and sends none.
  updateCoupons(order)
  askIfAllBound(order, call)
  return order.id
})

serve(api.bindOrderByVin, homeStations, ({ vin, issueCode }, call) => {
  // The search covers the coupons of the station's own orders, so a code from another station
  // counts as not found.
  const own = ours(call)
    .all()
    .flatMap(({ id }) => couponsOf(id))
  const coupon = own.find(one => one.issueCode === issueCode)
  const refVin = asCode(vin)
  refuseUnless(coupon, '优惠券不存在')
  refuseUnless(coupon.status === unbound, '该优惠券已绑定')
  refuseUnless(truckWithVin(refVin), '未查询到该车架号的车辆')
  // Called without changes, this refuses the binding unless the order is still in the `binding`
  // status.
  const order = step.edit(couponOrders.get(coupon.couponOrderId)!)
  // One truck can take different packages of an order, but the same package just once.
  const isBound = couponsOf(order.id).some(
    one => one.refVin === refVin && one.couponConfigId === coupon.couponConfigId,
  )
  refuseUnless(!isBound, '该车辆已绑定本订单的同款优惠券')
  coupons.update(coupon.id, { status: bound, refVin })
  askIfAllBound(order, call)
  return true
})

serve(api.unbindOrderByVin, homeStations, ({ id }, call) => {
  // If the coupon doesn't exist, its order id is `undefined` and matches no order.
  const order = ours(call).need(one => one.id === coupons.get(id)?.couponOrderId)
  // Comes before the coupon is touched, so nothing is unbound after consent. An order waiting for
  // consent falls back to `binding`, where its page can't be used to consent.
  step.unbind(order)
  coupons.update(id, { status: unbound, refVin: undefined })
})

serve(api.submitCancelActiveOrder, homeStations, ({ id, remark }, call) => {
  refuseUnless(remark.trim(), '请输入取消原因')
  step.cancel(ours(call).need(id), { cancelReason: remark })
  const payment = paymentOf(busiTypes.coupons, id)
  if (payment) cancelPayment(payment)
  return true
})

const billFor = (order: Stored<Order>, payWay: PayWay): Bill => ({
  orgId: order.orgId,
  busiType: busiTypes.coupons,
  linkBusiId: order.id,
  linkBusiNo: order.orderNo,
  customer: order.customer,
  payWay,
  cents: totalOf(order),
})

serve(api.confirmPayActiveOrder, homeStations, ({ couponOrderId, payWay }, call) => {
  const order = ours(call).need(couponOrderId)
  // The status stays `toPay` until the payment reports success, so a submitted payment has to be
  // looked for separately to stop a second one.
  refuseUnless(order.status === toPay, '该订单当前不能支付')
  refuseUnless(!paymentOf(busiTypes.coupons, order.id), '该订单已提交支付')
  return Boolean(openPayment({ ...billFor(order, payWay), collectorId: call.member.id }))
})

paymentKind(busiTypes.coupons, {
  describe(id) {
    const { userName, userPhone, statusStr, address, remark, createTime } = answerOf(couponOrders.get(id)!)
    return {
      typeName: '活动订单',
      statusName: statusStr,
      contactMan: userName,
      contactPhone: userPhone,
      receiveAddr: address,
      remark,
      createTime,
    }
  },
  // Runs when the money has arrived. The step goes first, so an order that isn't waiting for
  // payment is refused before its coupons are marked as paid.
  paid({ linkBusiId }) {
    step.pay(couponOrders.get(linkBusiId)!)
    for (const { id } of couponsOf(linkBusiId)) coupons.update(id, { isUnpaid: false })
  },
  // Coupons become invoiceable one by one as they are used, each at the price of its package.
  invoiceable: ({ linkBusiId }) =>
    couponsOf(linkBusiId)
      .filter(one => one.linkNo)
      .map(one => ({ id: one.id, cents: packageOf(one).cents })),
  demo: () =>
    couponOrders
      .all(({ id }) => id < 1000 && id % 10 in demoPayWays)
      .map(order => {
        // The ids end in 0 or 2 here: the paid order gets a finished payment, the other one that
        // is still open.
        const bill = billFor(order, demoPayWays[order.id % 10])
        return order.status === paid ? paidAt(order.createTime, bill) : newPayment(bill, order.createTime)
      }),
})

/**
 * Returns the order after the step, so the page can show the new status at once. Demo orders have
 * no asker, so nobody is notified for them.
 */
function consent(order: Stored<Order>) {
  const { id, orderNo, customer, askerId } = order
  const message = `${orderNo} ${customer.customerName} 已确认`
  if (askerId) push(askerId, '活动订单', message, `/serviceStation/activeOrder/detail?id=${id}`)
  return step.consent(order)
}

// Plays the page that the customer opens from the text message.
const customersPage = (body: unknown) => htmlPage('保养券订单', body)
for (const method of ['get', 'post'] as const)
  route(method, 'share/web/coupon/{secret}', http => {
    // A new text message replaces the secret, so links from earlier messages end in the 404 page.
    const found = couponOrders.find(one => one.secret === http.req.param('secret'))
    if (!found) return http.html(customersPage(html`<p>链接已失效，请打开最新短信中的链接</p>`), 404)
    // Opening the page never consents; that takes a post while the order awaits it. Sending the
    // form again later just shows the current status.
    const order = answerOf(method === 'post' && step.consent.isPossible(found) ? consent(found) : found)
    const lines = order.couponOrderItemDTOList.flatMap(({ couponName, couponIssueDTOList }) =>
      couponIssueDTOList.map(
        ({ refVin }) => html`<article>${couponName}<br /><small>${refVin}</small></article>`,
      ),
    )
    // The button appears in one status alone. After consent the same page shows 待支付 in its place.
    const action =
      order.status === toConfirm
        ? html`<form method="post"><button>确认订单</button></form>`
        : html`<p>${order.statusStr}</p>`
    return http.html(
      customersPage(
        html`<p>${order.orderNo} · ￥${fixed(order.orderAmount)}</p>
          ${lines}${action}`,
      ),
    )
  })
