/*
 * Plays a station manager who enters fees and parts on service orders, names the payer, charges
 * him and books his transfers, mostly through the API calls under `@/api`. The helpers send
 * complete bodies with defaults, so that a test states just the fields it is about, and results
 * are read back through `costs`. Many tests work on the same completed order. The first two leave
 * it with a payment, which locks its costs, so the tests count on starting from fresh demo data
 * each time.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import * as api from '@/api/serviceStation/cost'
import {
  blankCustomer,
  customerChecks,
  getCustomerCodeByUserInfo,
  getCustomerDetail,
} from '@/api/serviceStation/customer'
import {
  addPaymentVoucher,
  busiTypes,
  changePaymentWay,
  getConfirmPayPageInfo,
  isTransferAmount,
  payWays,
  submitCancelPayment,
} from '@/api/serviceStation/payment'
import { applyList, applyStates, applySubmit, newSaveApply } from '@/api/serviceStation/serviceApply'
import { getOrderShopDetail, submitAbnorm } from '@/api/serviceStation/serviceOrder'
import { saveTerminalOrder } from '@/api/serviceStation/terminalSales'
import { firstWrong } from '@/utils/checks'
import { waitingApprovals } from '@server/core/approvals'
import { cast, orgs } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { decideApproval, person, refused } from '@server/testing'
import { demoBorrowId } from '../borrowOrder/cast'
import { availableFrom, borrowOrders } from '../borrowOrder'
import { paymentOf } from '../payment'
import { bankFlows } from '../payment/flows'
import { materials } from '../catalogue'
import { coupons } from '../coupons'
import { availableIn, mainStoreOf, stockAt } from '../stock'
import { demoSaleId } from '../terminalSales/cast'
import { sales } from '../terminalSales/sales'
import { partBody, saleRequest } from '../testing'
import { serviceOrders } from '.'
import { demoOrderId } from './cast'

const manager = person(cast.stationManager)
/**
 * The crew has finished this order and the customer has not been charged, so its costs are open
 * and it can be billed at once.
 */
const workOrderId = demoOrderId('completed')
const costs = (id = workOrderId) => manager(api.getCostOrderDetail, { id })

/**
 * With these defaults the customer owes 100.2 yuan: 100.3 less the 0.1 conceded to him. Passing a
 * `costId` changes that fee instead of adding one.
 */
const addFee = (fields: Partial<api.FeeBody>) =>
  manager(api.postAddWorkOrderCost, {
    workOrderId,
    costTypeId: 3,
    feeItem: '拖车',
    originalAmount: 100.3,
    applyAmount: '0.1',
    warrantyType: 'OUT_WARRANTY',
    responsibleParty: '不定责',
    remark: '',
    entrustFlag: 0,
    ...fields,
  })
/** An oil filter at 45 yuan, which is past its warranty on every demo truck. */
const addPart = (fields: Partial<api.PartBody>) =>
  manager(api.getresetStorehouse, partBody({ workOrderId, ...fields }))

/** The fields by which a service order leaves a part to a terminal sale. */
const forSale = { materialStorehouseId: '', materialSourceType: 'TERMINAL_SELL' } as const
/**
 * Charges the customer. From then on the costs of the order are locked, so tests enter what they
 * need before calling this.
 */
const confirm = (id = workOrderId) =>
  manager(api.costComfirmReceipt, { workOrderId: id, crmNo: 'C11', payWay: 10, orgType: 'ENTERPRISE' })

// The total is 100.3 - 0.1 for the first fee and 2 × 45 for the filters, which makes 190.2. The
// fee under warranty adds nothing, and its 500 may exceed the original amount because it is a
// claim and not a concession.
test('the customer owes fees less concessions and parts past their warranty, but none of a terminal sale', async () => {
  expect((await costs()).actualAmount).toBe(0)
  await addFee({})
  await addFee({ warrantyType: 'IN_WARRANTY', applyAmount: '500' })
  await addPart({})
  await addPart(forSale)
  const { actualAmount, costAndMaintainDto } = await costs()
  expect(actualAmount).toBe(190.2)
  // A part that is left to a terminal sale lies in no store of the station and reads back with -2.
  // `shownPart` would give 0 instead once nothing of it was left to sell.
  expect(costAndMaintainDto!.maintainList!.at(-1)!.materialStorehouseId).toBe(-2)

  await confirm()
  const { materialList } = await manager(getConfirmPayPageInfo, { busiId: workOrderId, busiType: 1 })
  // Material 4 was on the demo order already and is under warranty, so the bill lists it at price
  // 0. The filters for the terminal sale are missing here, although `costs` lists them.
  expect(materialList).toMatchObject([
    { materialId: 4, sellPrice: 0 },
    { materialId: 1, sellPrice: 45, sellQuantity: 2 },
  ])
})

test('what its coupon covers costs the customer nothing, and his bill tells so', async () => {
  // The coupon belongs to another demo order. Moving it here lets it cover a part of the completed
  // order, which can be charged.
  const [coupon] = coupons.where('workOrderId', demoOrderId('maintenance'))
  coupons.update(coupon.id, { workOrderId })
  await addPart({ maintainQuality: 2 })
  expect((await costs()).actualAmount).toBe(45)
  await confirm()
  // Two filters come to 90 yuan and the coupon covers 45. The bill shows the sum before the
  // discount, which `describe` gets by adding the covered 45 to the 45 still owed.
  expect(await manager(getConfirmPayPageInfo, { busiId: workOrderId, busiType: 1 })).toMatchObject({
    orderAmount: 90,
    busiOrderDiscountDto: { reduceAmount: 45 },
    actualAmount: 45,
  })
})

// The order gets one of everything that giving it up has to undo: a part from stock, a borrowed
// part, a part for sale with its sale, a fee and an application.
test('an order that is given up charges nothing, and its parts go back', async () => {
  const id = demoOrderId('rescueArrived')
  const { orderNo } = serviceOrders.get(id)!
  const borrowing = borrowOrders.get(demoBorrowId('lent', cast.stationManager))!
  // Reads both sources again at each call, so that the same expression can be compared before the
  // parts are taken and after they have gone back.
  const inStore = () => [availableIn(111, 1), availableFrom([borrowing], 7)]
  const before = inStore()
  await addPart({ workOrderId: id })
  await addPart({
    workOrderId: id,
    materialId: 7,
    materialSourceType: api.borrowedSource,
    borrowIds: [borrowing.id],
  })
  await addPart({ workOrderId: id, ...forSale })
  await addFee({ workOrderId: id })
  // The sale takes up the line for sale that was added above: the same filter, two pieces at 45
  // yuan.
  const materialList = [{ ...materials.get(1)!, materialId: 1, sellPrice: 45, quantity: 2 }]
  const saleId = await manager(
    saveTerminalOrder,
    saleRequest(orgs.dealer.id, { workOrderId: id, materialList, discount: 0.9 }),
  )
  const application = {
    type: 0 as const,
    workOrderId: id,
    mileage: '9',
    reason: '抛锚',
    workerDepartAddress: '服务站',
  }
  const applicationId = await manager(newSaveApply, application)
  await manager(applySubmit, { id: applicationId })
  // Submitting is not enough to give the order up. It goes through an approval, which the next
  // line picks by its title.
  await manager(submitAbnorm, { workOrderId: id, abnormalOption: '1', abnormalDesc: '' })
  decideApproval(`${orderNo} 异常完工`)

  const { actualAmount, costAndMaintainDto } = await costs(id)
  // The parts are gone from the order as well as from the sum, and both the store and the borrow
  // order have as much available as before.
  expect([actualAmount, costAndMaintainDto!.maintainList, inStore()]).toEqual([0, [], before])
  expect(sales.get(saleId)).toMatchObject({ status: 230, cancelReason: `服务工单 ${orderNo} 异常完工` })
  // A cancelled sale must not leave an approval behind that somebody could still decide, so none
  // may mention its number.
  expect(waitingApprovals().filter(one => one.title.includes(sales.get(saleId)!.orderNo))).toEqual([])
  const { list } = await manager(applyList, { workOrderNo: orderNo, pageNum: 1, pageSize: 9 })
  expect(list).toMatchObject([{ orderStatus: applyStates.cancelled, canWithDraw: false }])
  // The very application that was accepted above is refused now, so it is the state of the order
  // that stands in the way and not the contents.
  await refused(manager(newSaveApply, application), '该工单已申请异常完工')
})

test('the parts of a terminal sale stay as they were sold, and more of them can be added', async () => {
  const { id } = await addPart(forSale)
  const sale = sales.get(demoSaleId('saved'))!
  const lines = [{ ...sale.lines[0], materialId: 1, quantity: 1 }]
  // Ties an existing sale to the order directly in the collection, with one of the two filters
  // that the line offers. From here on that line counts as sold.
  sales.update(sale.id, { terms: { ...sale.terms, workOrderId }, lines })
  const isSold = '已生成终端销售订单，不能修改终端销售的配件'
  await refused(addPart({ maintainItemId: id }), isSold)
  await refused(manager(api.postDeleteRepair, { maintenanceItemId: id }), isSold)
  // A line of its own is the way to sell more of the same part. It is not in the sale yet, so it
  // can still be changed, and deleted at the end.
  const { id: further } = await addPart(forSale)
  await addPart({ ...forSale, maintainItemId: further, maintainQuality: 3 })
  await addPart({})
  const { actualAmount, costAndMaintainDto } = await costs()
  // Just the last part is charged here, 2 × 45. The lines for sale are paid through the sale.
  expect(actualAmount).toBe(90)
  // The one filter sold is taken from the first line for sale, 2 - 1 = 1, and the later line keeps
  // its 3. Parts that are not for sale have `undefined`, which differs from 0, meaning sold out.
  expect(costAndMaintainDto!.maintainList!.map(part => part.quantityToSell)).toEqual([
    undefined,
    1,
    3,
    undefined,
  ])
  await manager(api.postDeleteRepair, { maintenanceItemId: further })
})

test('a part has one price in the terminal sale that the costs lead to', async () => {
  const { id } = await addPart(forSale)
  // The first line still asks 45, so a second one at 40 would give the sale two prices for one
  // material.
  await refused(addPart({ ...forSale, materialActualPrice: 40 }), '同一配件的终端销售单价须一致')
  // A line is compared with the other lines and not with its own old price. Otherwise the price
  // could not be changed even while there is a single line.
  await addPart({ ...forSale, maintainItemId: id, materialActualPrice: 40 })
  await addPart({ ...forSale, materialActualPrice: 40 })
})

test('a line that has used up its borrow order can take more from a second, but not from a colleague', async () => {
  const first = borrowOrders.get(demoBorrowId('lent', cast.stationManager))!
  // Gives the second borrow order the same lines as the first, so that it holds material 7 in the
  // same quantity.
  const second = borrowOrders.update(demoBorrowId('overdue', cast.stationManager), { lines: first.lines })
  const all = availableFrom([first], 7)
  const borrowed = { materialId: 7, materialSourceType: api.borrowedSource }
  const { id } = await addPart({ ...borrowed, borrowIds: [first.id], maintainQuality: all })
  // Changes the existing line to one piece more than the first borrow order holds. What the line
  // already has must count as available to it, since the first order has nothing left.
  const takeOneMore = (from: number) =>
    addPart({ ...borrowed, maintainItemId: id, borrowIds: [first.id, from], maintainQuality: all + 1 })

  await refused(takeOneMore(demoBorrowId('lent', cast.engineer)), '请选择可用的借件单')
  await takeOneMore(second.id)
  // The borrow orders are used up one after the other: the first gives everything and the second
  // just the one piece that is missing.
  expect([first, second].map(order => availableFrom([order], 7))).toEqual([0, all - 1])
})

test('a part leaves its store with its line, and comes back with it', async () => {
  const inStore = () => stockAt(cast.stationManager.orgId, 1)[0].quantity
  const before = inStore()
  await refused(addPart({ maintainQuality: before + 1 }), /库存不足，仅剩\d+件/)
  // The store exists, but it belongs to another station.
  await refused(addPart({ materialStorehouseId: mainStoreOf(orgs.socialStation.id) }), '请选择配件来源')
  const { id } = await addPart({})
  // The line already holds two filters, so the store has `before - 2` left. Raising the line to
  // `before` works because its own two go back before the new quantity is taken.
  await addPart({ maintainItemId: id, maintainQuality: before })
  expect(inStore()).toBe(0)
  await manager(api.postDeleteRepair, { maintenanceItemId: id })
  expect(inStore()).toBe(before)
})

test('no fee is blamed on a part that has gone from the order', async () => {
  // A fee names the part to blame by its material number and not by the id of its line, so the
  // link has to be looked after whenever parts change.
  const fault = { applyAmount: '0', responsibleParty: materials.get(1)!.materialNo }
  const blamed = async () =>
    (await costs()).costAndMaintainDto!.workOrderCost!.costItemList!.at(-1)!.responsibleParty
  const { id } = await addPart({})
  const fee = await addFee(fault)
  await addPart({ maintainItemId: id, maintainQuality: 1 })
  expect(await blamed()).toBe(fault.responsibleParty)
  // A new quantity leaves the blame alone, but another material in the same line means that the
  // blamed part is gone.
  await addPart({ maintainItemId: id, materialId: 2 })
  expect(await blamed()).toBe(api.nobodysFault)
  // Blames the part that the line holds now, to show that deleting a line clears the blame just as
  // replacing its material does.
  await addFee({ costId: fee.id, applyAmount: '0', responsibleParty: materials.get(2)!.materialNo })
  await manager(api.postDeleteRepair, { maintenanceItemId: id })
  expect(await blamed()).toBe(api.nobodysFault)
})

test('fees keep to their types, and nothing changes once there is a payment order', async () => {
  // The demo order comes with two fees of restricted kinds: the first cannot be deleted and takes
  // changes to its settlement alone, and the second cannot be settled anew.
  const [labour, settled] = (await costs()).costAndMaintainDto!.workOrderCost!.costItemList!
  await refused(manager(api.getDeleteWorkOrderCost, labour), '该费用不能删除')
  await refused(addFee({ costId: labour.id }), '该费用只能修改结算信息')
  await refused(
    manager(api.postEditWorkOrderSettle, { ...settled, costId: settled.id, applyAmount: '1' }),
    '该费用不能修改',
  )
  // The default fee is 100.3 yuan, so a concession of 101 is more than the fee itself.
  await refused(addFee({ applyAmount: '101' }), '让渡索赔金额不能大于原始金额')
  await refused(confirm(), '保外应收总费用为0')
  const underWay = demoOrderId('rescueArrived')
  // The debt is checked before the progress of the work. Without this fee the next call would be
  // refused for owing nothing, and the refusal under test would not be reached.
  await addFee({ workOrderId: underWay })
  await refused(confirm(underWay), '请先完成现场完工')
  await addFee({})
  await confirm()
  await refused(confirm(), '已生成支付单，不能修改费用')
  await refused(addPart({}), '已生成支付单，不能修改费用')
  // Cancelling the payment opens the costs again, which the part added next proves.
  await manager(submitCancelPayment, { id: (await costs()).id! })
  await addPart({})
})

/**
 * Names a company as the payer of an order and gives the `crmNo` under which it is kept. It needs
 * an order whose costs are open.
 */
const charge = (businessLicenseNo: string, companyName: string, id = workOrderId) =>
  manager(getCustomerCodeByUserInfo, {
    ...blankCustomer(),
    telephone: '13800138000',
    businessLicenseNo,
    companyName,
    invoiceFlag: 0,
    workOrderId: id,
  })

test('a payer who is corrected in one order stays as he was in the other ones', async () => {
  const [typo, name] = ['91330100MA2KNEW01X', '新安物流有限公司']
  await charge(typo, name)
  const crmNo = await charge(typo, name, demoOrderId('maintenance'))
  // The same number and name lead both orders to one customer. Correcting the number in the first
  // order must not rewrite that customer, because the second order still refers to him.
  expect(await charge('91330100MA2KNEW02X', name)).not.toBe(crmNo)
  expect((await manager(getCustomerDetail, { crmNo })).customerName).toBe(name)
})

test('a company that is entered by its tax number alone keeps its name, and needs one when nobody knows it', async () => {
  await refused(charge('91330100MA2KNEW01X', ''), '未查询到该税号的公司，请填写公司名称')
  const crmNo = await charge('91330100MA2KNEW01X', '新安物流有限公司')
  // An empty name finds the known company and must not overwrite the name that is stored.
  expect(await charge('91330100MA2KNEW01X', '')).toBe(crmNo)
  expect((await manager(getCustomerDetail, { crmNo })).customerName).toBe('新安物流有限公司')
})

test('a voucher books what is left of its transfer, and no more than is owed', async () => {
  const id = demoOrderId('unpaid')
  const { id: paymentOrderId, actualAmount } = await costs(id)
  const [flow] = bankFlows.all(one => one.cents === 30_000)
  const url = demoPhoto('回单')
  // The amount varies while the other details stay those of the 300 yuan transfer, so the amount
  // decides which transfer a voucher is matched with.
  const voucher = (transAmt: string) =>
    manager(addPaymentVoucher, {
      ...flow,
      bankAccountName: flow.bankAccountName.replace('物流', ' 物流'), // with a blank, as people may type it
      paymentOrderId: paymentOrderId!,
      transAmt,
      attachUrlList: [{ url, urlKey: '' }],
      voucherUrl: url,
    })
  await refused(voucher('301'), '未查询到对应的银行流水，请核对凭证信息')
  expect(await voucher('300')).toBe(300)
  await refused(voucher('300'), '该笔银行流水已用完')
  // The transfer of 2000 yuan covers the remaining debt, and no more than that debt is booked.
  // This settles the payment, so the order is finished.
  expect(await voucher('2000')).toBe(actualAmount - 300)
  expect(await manager(getOrderShopDetail, { id })).toMatchObject({ status: 'FINISHED', paymentStatus: 110 })
})

test('costs that a voucher pays read as transferred, whatever way was chosen last', async () => {
  const id = demoOrderId('unpaid')
  const payment = () => paymentOf(busiTypes.costs, id)!
  // The customer first says that he pays offline. The voucher that follows proves a transfer, and
  // that has to win.
  await manager(changePaymentWay, { busiId: id, busiType: busiTypes.costs, payWay: payWays.offline })
  const [flow] = bankFlows.all(one => one.cents === 200_000)
  const url = demoPhoto('回单')
  const papers = { attachUrlList: [{ url, urlKey: '' }], voucherUrl: url }
  await manager(addPaymentVoucher, { ...flow, ...papers, paymentOrderId: payment().id, transAmt: '2000' })
  expect(payment()).toMatchObject({ status: 110, payWay: payWays.transfer })
})

test('amounts have their forms', () => {
  // A transfer has up to nine digits before the point and at most two after it, without needless
  // zeros at either end, and must be more than 0.
  const transfers = ['12', '12.5', '12.05', '0.5', '999999999']
  expect(
    [...transfers, '0', '012', '12.50', '12.0', '12.345', '.5', '1000000000'].filter(isTransferAmount),
  ).toEqual(transfers)
  // A concession may be 0. With a limit of 1e7, 1234567 is refused for its form and not for being
  // too much.
  const conceded = ['10.5', '0', '10.50', '0.00', '1234567', '05']
  expect(conceded.filter(text => !firstWrong(api.concessionChecks(text, 1e7)))).toEqual(['10.5', '0'])
  // The third argument lets the trailing zero pass, and an amount equal to the limit is allowed.
  expect(firstWrong(api.concessionChecks('10.50', 10.5, 2))).toBeUndefined()
})

// The first two trucks lie on either side of the day from which the warranty is longer. They carry
// an offset so that the time zone of the machine cannot move them across it. The third shows that
// the longer warranty ends again.
test.each([
  ['2019-11-03T00:00+08:00', 120],
  ['2019-11-02T00:00+08:00', 90],
  ['2020-06-01', 90],
])('90 days of warranty on a truck of %s are %i', (delivered, days) =>
  expect(api.warrantyDays(90, dayjs(delivered).valueOf())).toBe(days),
)

// `firstWrong` gives a single complaint, or `undefined` when there is none. Sixteen digits are
// wrong because an identity number has 15 or 18 characters, the last of which may be an x.
test.each([
  ['', '13800138000', '请先完善客户信息'],
  ['1'.repeat(16), '13800138000', '身份证号格式不正确'],
  [`${'1'.repeat(17)}x`, '12800138000', '手机号格式不正确'],
  ['1'.repeat(15), '13800138000', undefined],
])('a person with %s and %s: %s', (personIdCard, telephone, complaint) =>
  expect(
    firstWrong(
      customerChecks({ ...blankCustomer('INDIVIDUAL'), personName: '张三', personIdCard, telephone }),
    ),
  ).toBe(complaint),
)
