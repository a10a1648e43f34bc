/*
 * Exercises the station's records through the same API calls that its clients make, signed in as
 * different people. Outing applications, approvals, coupon invoices, customer consent, accidents,
 * trace codes, work portraits and incentives are covered, with refusals checked by their exact
 * message or a pattern. Some tests also read or change the collections directly, to find fitting
 * demo records or to bring about a state. The outing and trace code tests share one demo work
 * order.
 */
import { expect, test } from 'vitest'
import { outLogFactory } from '@/api/operationLog'
import {
  addAccidentCar,
  getAccidentCarDetail,
  getAccidentChoices,
  getAccidentOrderInfo,
  queryBusinessOrderNo,
  updateAccidentCarInfo,
} from '@/api/serviceStation/accident'
import { Addantifake, searchantiFakeQuery } from '@/api/serviceStation/antiFake'
import { bindOrderByVin, couponOrderStatus, unbindOrderByVin } from '@/api/serviceStation/activeOrder'
import { invoiceFlags } from '@/api/serviceStation/customer'
import { getServiceInvoiceDetail } from '@/api/serviceStation/invoice'
import { busiTypes, getPaymentList } from '@/api/serviceStation/payment'
import { encourageOrderList, evaluateModify, incentiveStatuses } from '@/api/serviceStation/incentive'
import * as apply from '@/api/serviceStation/serviceApply'
import { getWorkOrderShop } from '@/api/serviceStation/serviceProfile'
import { at, cast, orgs } from '@server/core/cast'
import { inDays, today } from '@server/core/clock'
import { stationStaff } from '@server/stations/cast'
import { backend, person, phoneOf, refused, todosOf } from '@server/testing'
import { demoVin } from '@server/trucks/trucks'
import { accidents } from './accidents'
import { couponOrders } from './activeOrder'
import { coupons } from './coupons'
import { demoCustomer } from './customers'
import { shopOrders } from './partStation'
import { paymentOf } from './payment'
import { serviceOrders } from './serviceOrder'
import { demoOrderId } from './serviceOrder/cast'

const [engineer, factory] = [cast.engineer, cast.headquarters].map(person)

/**
 * A rescue order that may have an outing application, in contrast to the newRescue one, which is
 * refused below as not yet dispatched.
 */
const workOrderId = demoOrderId('rescueArrived')
/**
 * Saves a draft and answers with its id. Only the mileage and the order vary, so a refusal can be
 * traced to one of these two.
 */
const saveOuting = (mileage: string, id = workOrderId) =>
  engineer(apply.newSaveApply, {
    type: 0,
    workOrderId: id,
    mileage,
    reason: '抛锚',
    workerDepartAddress: '服务站',
  })

test('an order has one outing application and no negative mileage, and a cancelled one can be made anew', async () => {
  await refused(saveOuting('-3'), '外出单程里程数不能小于0')
  await refused(saveOuting('12.5', demoOrderId('newRescue')), '该工单尚未派工')
  const id = await saveOuting('12.5')
  // Once submitted, the application blocks a second one for the same order and can't be cancelled
  // either. It has to be returned first, which is why the steps below run in this order.
  await engineer(apply.applySubmit, { id })
  await refused(saveOuting('12.5'), '该工单已有外出申请')
  await refused(engineer(apply.applyCancel, { id, reason: '' }), '该申请单当前不能取消')
  await engineer(apply.applyReturn, { id, reason: '' })
  await engineer(apply.applyCancel, { id, reason: '' })
  // A different id shows that a new application was made and the cancelled one wasn't revived.
  expect(await saveOuting('12.5')).not.toBe(id)
})

test('the log of a new application tells of its creation once', async () => {
  const log = await engineer(outLogFactory, { busiId: await saveOuting('8'), busiType: 'SERVICE_APPLY' })
  // Comparing the whole list catches a doubled entry as well as a missing one.
  expect(log.map(entry => entry.operateContent)).toEqual(['创建申请单'])
})

/**
 * The decision of an approver who agrees, which is processStatus 10. Tests override that field: 20
 * refuses the application and 30 brings in further approvers, named in claimUsers.
 */
const agreeTo = (assessId: number): apply.ApplyDecision => ({
  assessId,
  processStatus: 10,
  remark: '',
  processRemark: 1,
  rejectNode: null,
  rejectNodeAcceptJumpBack: false,
  claimUsers: [],
  delegateUser: null,
})

test('a refused application waits for its applicant until it is handed in again', async () => {
  const id = await saveOuting('8')
  await engineer(apply.applySubmit, { id })
  const waits = async () => {
    const list = await todosOf(engineer, '外出申请')
    return list.some(one => one.appUrl?.includes(`applyOrderId=${id}&`))
  }
  // While the approver has it, nothing waits for the applicant. The refusal below turns that
  // round, and handing it in again turns it back.
  expect(await waits()).toBe(false)
  await factory(apply.applyApproval, { ...agreeTo(id), processStatus: 20, remark: '请核对里程' })
  expect(await waits()).toBe(true)
  await engineer(apply.applySubmit, { id })
  expect(await waits()).toBe(false)
})

test('all who were added to an approval have to agree', async () => {
  const id = await saveOuting('8')
  await engineer(apply.applySubmit, { id })
  const added = [cast.factoryClerk, cast.salesAssistant]
  const agree = agreeTo(id)
  // Read anew on each call, as the status is expected to change between the approvals.
  const status = async () =>
    (await engineer(apply.applyDetailFranchisees, { applyOrderId: id, workOrderId })).baseInfo.orderStatus
  await factory(apply.applyApproval, {
    ...agree,
    processStatus: 30,
    claimUsers: added.map(({ userId, name }) => ({ userId, userName: name })),
  })
  // The status is checked before each approval, so the second round proves that one colleague's
  // consent isn't enough. Only after the last does 730 become 750.
  for (const colleague of added) {
    expect(await status()).toBe(730)
    await person(colleague)(apply.applyApproval, agree)
  }
  expect(await status()).toBe(750)
})

test('an invoice is offered, and its form opens, only when there is something to invoice: coupons once they are used', async () => {
  const sale = couponOrders.only({ orgId: orgs.dealer.id, status: couponOrderStatus.paid })
  const { id } = paymentOf(busiTypes.coupons, sale.id)!
  // Wrapped in a function because the same request is made twice, first to be refused and later to
  // succeed.
  const open = () => engineer(getServiceInvoiceDetail, { id })
  const flag = async () =>
    (await engineer(getPaymentList, { linkBusiNo: sale.orderNo, pageNum: 1, pageSize: 1 })).list[0]
      .invoiceFlag
  await refused(open(), `订单 ${sale.orderNo} 暂无可开票金额`)
  expect(await flag()).toBe(invoiceFlags.unwanted)
  // Giving a coupon a linkNo makes it count as used. That is the only change between the refused
  // form and the one that opens, so the flag must follow from it.
  coupons.update(coupons.where('couponOrderId', sale.id)[0].id, { linkNo: 'WO1' })
  await open()
  expect(await flag()).toBe(invoiceFlags.wanted)
})

test('a customer consents only to the trucks that he was shown, and whoever has asked him hears of it', async () => {
  const order = couponOrders.only({ orgId: orgs.dealer.id, status: couponOrderStatus.toConfirm })
  // Built from the stored secret at each call, so it follows a change of secret, while the
  // constant below keeps the link as the customer first got it.
  const linkOf = () => `/share/web/coupon/${couponOrders.get(order.id)!.secret}`
  const shown = linkOf()
  const { id, issueCode } = coupons.where('couponOrderId', order.id)[0]
  // Swapping the truck changes what the customer would agree to, so the link he was sent before
  // must stop working.
  await engineer(unbindOrderByVin, { id })
  await engineer(bindOrderByVin, { issueCode, vin: demoVin(9100) })
  // Answers with the stored status and not the response, so a consent that had no effect shows as
  // an unchanged status.
  const consent = async (link: string) => {
    await backend.request(link, { method: 'POST' })
    return couponOrders.get(order.id)!.status
  }
  // The old link leaves the order waiting and its page says that it has expired; only the current
  // link moves the order on to payment.
  expect(await consent(shown)).toBe(couponOrderStatus.toConfirm)
  expect(await (await backend.request(shown)).text()).toContain('<p>链接已失效，请打开最新短信中的链接</p>')
  // Fetched before the valid consent, so that the push which it sets off can be seen arriving.
  const pushes = await phoneOf(engineer)
  expect(await consent(linkOf())).toBe(couponOrderStatus.toPay)
  // The push may come after the response, so the last entry is polled instead of read once.
  await expect.poll(() => pushes.at(-1)).toBe(`${order.orderNo} ${order.customer.customerName} 已确认`)
})

test('a station without engineers can take in a truck after an accident', async () => {
  const head = person(stationStaff.wenzhou.head)
  // Both choices are offered without a keyword, and the first of each is used for the new record.
  const { engineers, customers } = await head(getAccidentChoices, {})
  const id = await head(addAccidentCar, {
    vin: accidents.get(1)!.vin,
    faultTime: accidents.get(1)!.faultTime,
    faultType: 1,
    faultLevel: 1,
    dutyWorkerNo: String(engineers[0].dicCode),
    customerName: customers[0].dicValue,
    faultReason: '追尾',
    faultDesc: '保险杠损坏',
  })
  // The first worker offered turns out to be the head himself, so someone can be put in charge
  // even where there are no engineers.
  expect((await head(getAccidentCarDetail, { id })).dutyWorkerName).toBe(stationStaff.wenzhou.head.name)
})

test('whoever has bought a used truck and is known to the station can be named after an accident', async () => {
  const { customerName: keyword } = demoCustomer(orgs.dealer.id, 'person')
  const { customers } = await engineer(getAccidentChoices, { keyword })
  // Exactly one entry is expected, so a customer listed twice would fail too.
  expect(customers.map(one => one.dicValue)).toEqual([keyword])
})

test("an accident's stage is finished once, and only its own station reads its log", async () => {
  const { id, faultTime } = await engineer(getAccidentCarDetail, { id: 1 })
  // By default the seconds change from 00 to 30, which puts the finish just after the fault: late
  // enough to be accepted and not in the future.
  const finish = (processFinishTime = faultTime.replace(/00$/, '30')) =>
    engineer(updateAccidentCarInfo, {
      id,
      processFinishTime,
      faultProgress: '资料齐全',
      materialOrderNoList: [],
      sellOrderNoList: [],
      busiAttachDTOList: [],
    })
  // A pattern is used because the message goes on after this beginning.
  await refused(finish(inDays(300)), /^完成时间不能晚于当前时间/)
  await finish()
  // The same time is sent again. It equals the finish of the stage before and isn't later, so the
  // second attempt is refused.
  await refused(finish(), '完成时间必须晚于上一阶段的完成时间')
  const log = { busiId: id, busiType: 'FAULT_CAR_PROGRESS' }
  expect((await engineer(outLogFactory, log)).at(-1)!.operateContent).toBe('信息收集已完成：资料齐全')
  // For an engineer of another station the record doesn't seem to exist, and the refusal doesn't
  // tell him otherwise.
  await refused(person(cast.socialEngineer)(outLogFactory, log), '事故车记录不存在')
})

test('an accident is linked to parts that its station has bought, not to those it has supplied', async () => {
  const { orgId } = cast.engineer
  // Sends an empty finish time, so the test is about the linked order and not about finishing a
  // stage.
  const link = (orderNo: string) =>
    engineer(updateAccidentCarInfo, {
      id: 1,
      processFinishTime: '',
      faultProgress: '配件已订',
      materialOrderNoList: [orderNo],
      sellOrderNoList: [],
      busiAttachDTOList: [],
    })
  // An order in which the engineer's station is the supplier. It exists, yet linking it must fail
  // as if it were unknown.
  const supplied = shopOrders.find(order => order.supplierId === orgId)!.orderNo
  await refused(link(supplied), `未查询到订单 ${supplied}`)
  const { list } = await engineer(queryBusinessOrderNo, { faultId: 1, busiType: 1, pageNum: 1, pageSize: 20 })
  await link(list[0].orderNo)
  const { materialOrderList } = await engineer(getAccidentOrderInfo, { faultId: 1 })
  // Follows the linked id back to the stored order to make sure that the station is its purchaser.
  expect(shopOrders.get(materialOrderList[0].id)).toMatchObject({
    purchaserId: orgId,
    orderNo: list[0].orderNo,
  })
})

test('a trace code is known, and counts once for an order that takes scans', async () => {
  const scan = (code: string, id = workOrderId) =>
    engineer(Addantifake, { code, sn: '', deviceId: '', workOrderId: id })
  // The refusals come one by one: an unknown code, an order that takes no scans yet, and an
  // engineer of another station. None of them may use up the code, as the next scan has to
  // succeed.
  await refused(scan('TKV1-0001'), '溯源码无效，请核对后重试')
  await refused(scan('TKV100200-0001', demoOrderId('newRepair')), '该工单当前不能换件扫码')
  await refused(
    person(cast.socialEngineer)(Addantifake, { code: 'TKV100200-0001', sn: '', deviceId: '', workOrderId }),
    '服务工单不存在',
  )
  await scan('TKV100200-0001')
  await refused(scan('TKV100200-0001'), '该配件已录入，请勿重复添加')
  // The scan just stored for the work order must not turn up in this query.
  expect((await engineer(searchantiFakeQuery, { pageNum: 1, pageSize: 10 })).total).toBe(0)

  // Leaves out the id and the order number, so the copy is a second order in the same state, which
  // takes scans as well.
  const { id: first, orderNo, ...order } = serviceOrders.get(workOrderId)!
  const { id: next } = serviceOrders.insert({ ...order, orderNo: 'FW1' })
  await refused(scan('TKV100200-0001', next), `该配件已用于工单${orderNo}，请核对溯源码。如无误，请改录S/N`)
  // Cancelling the first order frees its code, and the same scan that was refused above now goes
  // through for the other.
  serviceOrders.update(first, { status: 'CANCELED' })
  await scan('TKV100200-0001', next)
})

test("whoever works at two stations sees each one's orders in his portrait there", async () => {
  const { memberId, userId } = cast.stationManager
  // The order names the worker by userId, which doesn't say at which station he works; the
  // portrait has to tell the stations apart by other means.
  const { orderNo } = serviceOrders.update(workOrderId, { workerIdList: [userId], submitTime: today() })
  const portrait = async (who: { memberId: number }) => {
    // The first seven characters of the day leave the year and month.
    const orders = await person(who)(getWorkOrderShop, { month: today().slice(0, 7) })
    return orders.map(one => one.orderNo)
  }
  expect(await portrait({ memberId })).toContain(orderNo)
  expect(await portrait(at(cast.stationManager, orgs.socialStation))).not.toContain(orderNo)
})

test('whether an incentive has arrived says whoever it was paid to, or who runs the station', async () => {
  const manager = person(cast.stationManager)
  const query = { workOrderNo: '', inspireStatus: incentiveStatuses.paid, pageNum: 1, pageSize: 100 }
  const [own, all] = await Promise.all(
    [engineer, manager].map(async who => (await who(encourageOrderList, query)).list),
  )
  // The set folds repeated names into one. An empty list would fail as well, so the engineer must
  // have at least one paid incentive.
  expect([...new Set(own.map(one => one.workerName))]).toEqual([cast.engineer.name])
  // The id alone has to identify the incentive, as the workOrderId sent is 0.
  const received = (id: number) => ({ id, workOrderId: 0, inspireStatus: incentiveStatuses.received })
  // Picked from the manager's list because the engineer can't see it: he is told that it doesn't
  // exist, while the manager may confirm it.
  const { id } = all.find(one => one.workerName !== cast.engineer.name)!
  await refused(engineer(evaluateModify, received(id)), '评价激励不存在')
  await manager(evaluateModify, received(id))
})
