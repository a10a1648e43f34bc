/*
 * Checks terminal sales from the first save to the return, together with what hangs on them:
 * stock, contracts, intentions, borrow orders, accidents, payments, invoices, credit and bonuses.
 * Tests act through the API as a person of the demo cast and then read the results through the API
 * or straight from the collections. The usual path saves a sale, submits it, pays it by its code
 * and, where wanted, returns parts and decides the approval. That order is needed, because
 * submitting creates the payment and a return asks for a paid sale. The helpers at the top take
 * changes to a valid default, so that a test names just what matters to it.
 */
import { inflateSync } from 'node:zlib'
import dayjs from 'dayjs'
import { uniq } from 'es-toolkit'
import { expect, test } from 'vitest'
import {
  addActiveOrder,
  bindOrderByVin,
  confirmPayActiveOrder,
  getActiveOrderDetail,
  getVinCouponByVin,
  submitCancelActiveOrder,
  type CouponOrderForm,
} from '@/api/serviceStation/activeOrder'
import { mothDetail, mothTrades } from '@/api/office/myWallet'
import { updateAccidentCarInfo } from '@/api/serviceStation/accident'
import { getSelfBorrowOrders } from '@/api/serviceStation/borrowOrder'
import { getCostOrderDetail, pseudoSources } from '@/api/serviceStation/cost'
import { getPartBonusList, getPartBonusStatistics } from '@/api/serviceStation/bonus'
import { asCustomInfo, blankCustomer, type CustomInfo } from '@/api/serviceStation/customer'
import { getIntentionDetail } from '@/api/serviceStation/intention'
import {
  batchInvoice,
  createServiceInvoice,
  getInvoiceServiceDetail,
  getServiceInvoiceDetail,
  putOffLineVoice,
  recreateInvoice,
} from '@/api/serviceStation/invoice'
import {
  batchTradeValid,
  getPaymentRecordDetail,
  getReceiptPaymentInfo,
  saveReceiptVoucher,
  type Proof,
} from '@/api/serviceStation/receiptVoucher'
import {
  addPaymentVoucher,
  changePaymentWay,
  getBusinessNo,
  getConfirmPayPageInfo,
  getPayInfoBySerial,
  getPaymentList,
  getScanOrder,
  getShareInfo,
  paymentStatuses,
  payWays,
  submitCancelPayment,
  submitPayInfo,
} from '@/api/serviceStation/payment'
import * as api from '@/api/serviceStation/terminalSales'
import { sumOf } from '@/utils/money'
import { openTasks } from '@server/core/approvalFlow'
import { decide, waitingApprovals } from '@server/core/approvals'
import { at, cast, orgs } from '@server/core/cast'
import { now, setClock, thisMonth } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { trades, wallets } from '@server/office/wallet'
import type { Dice } from '@server/randomWork'
import { backend, decideApproval, person, refused, todosOf } from '@server/testing'
import { accidents } from '../accidents'
import { bonuses } from '../bonus'
import { demoBorrowId } from '../borrowOrder/cast'
import { availableFrom, borrowOrders } from '../borrowOrder'
import { customerWith, stationCustomers } from '../customers'
import { intentions } from '../intentions'
import { bankFlows, newFlow } from '../payment/flows'
import { invoices } from '../payment/invoicing'
import { buyerOf, paymentOf, paymentOrders } from '../payment'
import { randomWork } from '../payment/randomWork'
import { demoOrderId } from '../serviceOrder/cast'
import { partLines } from '../serviceOrder/costLines'
import { serviceOrders } from '../serviceOrder'
import { materials } from '../catalogue'
import { availableIn, stock } from '../stock'
import { managerOf, saleRequest } from '../testing'
import { demoIntentionId, demoSaleId, type DemoSaleName } from './cast'
import { contracts, executableOf } from './contracts'
import { returns } from './returns'
import { sales } from './sales'

/**
 * The manager of the dealer's station, in whose name most calls are made.
 */
const wu = person(cast.stationManager)
/**
 * Wide enough to bring the demo records in one page, as some tests add up the whole list.
 */
const page = { pageNum: 1, pageSize: 500 }
/**
 * Two pieces at 45 yuan make 90 yuan, so a plain sale comes to 9000 cents, a figure that several
 * tests below rely on.
 */
const filter = {
  materialId: 1,
  materialNo: 'KV100200',
  materialName: '机油滤清器',
  sellPrice: 45,
  quantity: 2,
}
/**
 * The customer of most sales here. The identity card is what he is found by, so tests change name
 * or telephone and still mean the same man.
 */
const crmInfo = {
  ...blankCustomer('INDIVIDUAL'),
  personName: '罗文',
  personIdCard: '330106199001010011',
  telephone: '13705710055',
}
const request = (changes: Partial<api.SaleRequest> = {}) =>
  saleRequest(orgs.dealer.id, { crmInfo, materialList: [filter], ...changes })
const submit = (orderId: number) =>
  wu(api.submitTerminalOrder, { orderId, invoiceFlag: 0, invoiceId: 0, payWay: 10 })
/**
 * Stands for the customer who scans the code: the request goes to a public page, without a
 * signed-in person. Its answer isn't checked, so a test has to look at the payment to see what
 * happened.
 */
const payByCode = ({ tradeNo }: { tradeNo: string }) =>
  backend.request(`/share/web/pay/${tradeNo}`, { method: 'POST' })
/**
 * Type 2 stands for a sale and 3 for an order of coupons. The payment must exist already, so the
 * sale has to be submitted before.
 */
const pay = (busiType: 2 | 3, id: number) => payByCode(paymentOf(busiType, id)!)
/**
 * What lies in the store by the books. Pieces that an unpaid sale holds are still counted, unlike
 * in `availableIn`.
 */
const inBooks = () => stock.only({ storeId: 111, materialId: 1 }).quantity

const coupon = { couponConfigId: 1, vehicleType: 'TRACTOR', quantity: 1 }
const orderCoupons = (changes: Partial<CouponOrderForm> = {}) =>
  wu(addActiveOrder, { crmInfo, address: '', remark: '', itemList: [coupon], ...changes })

/** The transfer of somebody who pays for others. */
const strangersFlow = () =>
  bankFlows.find(one => one.orgId === orgs.dealer.id && one.bankAccountName === '陈国强')!
/**
 * A voucher and the letter by which a third party agrees to pay. Tests blank `thirdFileUrl` to
 * settle without the letter.
 */
const papers = { voucherFileUrl: demoPhoto('凭证'), thirdFileUrl: demoPhoto('函'), remark: '' }
/** Settles a payment by a transfer: the stranger's with his letter, unless the changes say otherwise. */
const settle = (paymentOrderId: number, changes: Partial<Proof & { withdrawalAmount: number }> = {}) =>
  wu(saveReceiptVoucher, {
    ...papers,
    paymentOrderId,
    statementCode: strangersFlow().statementCode,
    ...changes,
  })
/**
 * Puts a transfer straight into the station's bank records, in cents. The usual postscript names
 * no order, so a test that wants the transfer matched to one has to pass its number.
 */
const transferBy = (bankAccountName: string, cents: number, postScript = '货款') =>
  bankFlows.insert(
    newFlow({ orgId: orgs.dealer.id, bankAccountName, bankAccountNo: '62', cents, postScript }),
  )

type SoldPart = { materialId: number; quantity: number }
/**
 * Sends no return id, so a second call for the same sale takes up the draft that the first one
 * left. The `line` overrides the material and quantity of the default part.
 */
function saveReturn(
  busiPurchaseOrderId: number,
  line: SoldPart,
  operateType: api.ReturnRequest['operateType'],
) {
  const returnItemPhotos = { attachCode: '', attachName: '', attachUrlList: [demoPhoto('配件')] }
  return wu(api.saveReturnBusiOrder, {
    busiPurchaseOrderId,
    retReasonOption: '质量问题',
    retReason: '破损',
    operateType,
    materialList: [{ ...filter, ...line, returnItemPhotos }],
  })
}
async function giveBack(saleId: number, line: SoldPart) {
  // The commit must have finished before the decision, since it is what starts the approval. Stock
  // and money move when that is agreed to.
  await saveReturn(saleId, line, 'COMMIT')
  decideApproval('终端销售退货')
}

/**
 * Enough of a contract to reach the check on free sales. A test further down has a constant of the
 * same name with a real contract.
 */
const ofContract = {
  requirementType: api.requirement.contract,
  contractId: 1,
  contractNo: 'HT1',
  contractUrlList: [demoPhoto('合同')],
}
// Every row spoils an otherwise valid request in one respect. The reduction of 90 is the exact
// total of 2 × 45, which shows that it has to be less than the total and not just no more.
test.each<[Partial<api.SaleRequest>, string]>([
  [{ materialList: [] }, '至少添加'],
  [{ materialList: [{ ...filter, sellPrice: 1 }] }, '价格已变化'],
  [{ materialList: [{ ...filter, quantity: 999 }] }, '库存不足'],
  [{ reduceAmount: 90 }, '优惠金额必须小于'],
  [{ discount: 1.2 }, '折扣'],
  [{ personalBorrowFlag: true }, '请先选择借件单'],
  [{ toStorehouseId: 131 }, '请先选择仓库'],
  [{ contactPhone: '0571-8800' }, '联系电话格式不正确'],
  [{ address: ' ' }, '请完善联系人和收货地址'],
  [{ ...ofContract, payCondition: 'FREE' }, '不允许选择免费'],
  [{ materialList: [filter, filter] }, '配件不能重复'],
  [{ materialList: [{ ...filter, materialNo: 'KV0' }] }, '配件不存在'],
])('a sale with %j is refused', async (changes, message) => {
  // The text is used as a pattern, so a row needs to give just a part of the message.
  await refused(wu(api.saveTerminalOrder, request(changes)), new RegExp(message))
})

// The same number goes in twice, as the contact's in the terms and as the buyer's in the customer,
// because each is checked and stored apart.
test('a landline is taken as the number of a contact and of a buyer', async () => {
  const phone = '0571-88001234'
  const buyer = { ...crmInfo, telephone: phone }
  const id = await wu(api.saveTerminalOrder, request({ contactPhone: phone, crmInfo: buyer }))
  expect(sales.get(id)).toMatchObject({ terms: { contactPhone: phone }, customer: { phone } })
})

/** Two oil filters at a yuan, which the costs of a service order leave to a terminal sale. */
function filtersToSell(workOrderId = demoOrderId('completed')) {
  // Copies an existing cost line to fill the fields that don't matter here and replaces those that
  // make it a part for sale. It fails if there is no line to copy.
  partLines.insert({
    ...partLines.all()[0],
    workOrderId,
    materialId: 1,
    materialQuantity: 2,
    cents: 100,
    materialStorehouseId: pseudoSources.TERMINAL_SELL,
    materialSourceType: 'TERMINAL_SELL',
  })
  return workOrderId
}

test("a sale of a service order's parts takes no more than its costs name", async () => {
  const workOrderId = filtersToSell()
  // The price is 1 yuan, as the cost line has 100 cents. A sale at the usual 45 would not match
  // it.
  const save = (quantity: number, discount = 0.9) =>
    wu(
      api.saveTerminalOrder,
      request({ workOrderId, discount, materialList: [{ ...filter, sellPrice: 1, quantity }] }),
    )
  await refused(save(3), /不能大于工单费用中的数量/)
  // One step below the limit of 0.9. The next line then saves with exactly 2 pieces at exactly
  // 0.9, so both limits themselves are allowed.
  await refused(save(2, 0.89), /折扣不能低于90/)
  expect(sales.get(await save(2))!.lines).toMatchObject([{ quantity: 2, cents: 100 }])
})

test('saving holds the stock, paying takes it once, and a return brings it back', async () => {
  // Notes two figures, as a saved sale lowers what is available by 2 but leaves the books alone
  // until it is paid.
  const [before, free] = [inBooks(), availableIn(111, 1)]
  const id = await wu(api.saveTerminalOrder, request())
  expect([inBooks(), availableIn(111, 1)]).toEqual([before, free - 2])
  await submit(id)
  // The customer's payment arrives twice at once. If both counted, the books would be down by 4
  // and 18000 cents would be paid, instead of 2 and 9000.
  await Promise.all([pay(2, id), pay(2, id)])
  expect([inBooks(), paymentOf(2, id)!.paidCents]).toEqual([before - 2, 9000])

  await giveBack(id, { materialId: 1, quantity: 1 })
  expect(inBooks()).toBe(before - 1)
  // One of two pieces returns, so half of 9000 is refunded, and the payment stays paid.
  expect(paymentOf(2, id)).toMatchObject({ status: 110, refundedCents: 4500 })
  const { orderNo } = sales.get(id)!
  // The bonus is 3 percent here: 270 of 9000 cents. The return adds an entry of its own, -135 for
  // 4500, and leaves the first one as it was.
  expect(bonuses.all(one => one.orderNo === orderNo).map(one => one.bonusCents)).toEqual([270, -135])

  const month = async () => (await wu(getPartBonusList, page)).list.find(one => one.orderNo === orderNo)
  expect(await month()).toMatchObject({ bonusStatusStr: '次月兑现' })
  const nextMonth = dayjs(now()).add(1, 'month')
  // Moves the clock and not the records, so the same entry must read as paid out merely because
  // the month has passed.
  setClock(nextMonth.valueOf())
  expect(await month()).toMatchObject({ bonusStatusStr: '已兑现', payMonth: nextMonth.format('YYYY-MM') })
})

test('each sale that was paid has its bonus, also from before', async () => {
  const { list } = await wu(getPartBonusList, page)
  const paid = paymentOrders.all(one => one.orgId === 11 && one.busiType === 2 && Boolean(one.payTime))
  // Without a paid sale the loop would check nothing and the test would pass all the same.
  expect(paid).not.toEqual([])
  for (const { linkBusiNo, cents } of paid)
    expect(list).toContainEqual(expect.objectContaining({ orderNo: linkBusiNo, orderAmount: cents / 100 }))
})

test('the figures of the bonuses are the sums of their records', async () => {
  const { list } = await wu(getPartBonusList, page)
  // Adds up the bonuses of the given states. The list is the yardstick here, so the figures can't
  // drift away from what the user sees in it.
  const earned = (...states: string[]) =>
    sumOf(list, one => (states.includes(one.bonusStatusStr) ? one.bonusAmount : 0))
  const paidBack = list.filter(one => one.customerPayMonth)
  // The range of months is wide enough to take in every record of the list, or the sums could not
  // agree.
  const figures = await wu(getPartBonusStatistics, { commitMonthStart: '202001', commitMonthEnd: '209912' })
  const { currMonthSale, otherMonthSale, currMonthCustomerBack, otherMonthCustomerBack } = figures!
  expect(figures).toMatchObject({
    waitConfirmAmount: earned('未回款', '待确认'),
    nextMonthBonus: earned('次月兑现'),
    totalPaidBonus: earned('已兑现'),
  })
  // The current month and the others split the same total, so the two parts together must give it
  // back whatever day the test runs.
  expect(currMonthSale! + otherMonthSale!).toBe(sumOf(list, one => one.orderAmount))
  expect(currMonthCustomerBack! + otherMonthCustomerBack!).toBe(sumOf(paidBack, one => one.orderAmount))
})

// Runs the same story for two kinds of order. The sale takes its number as `orderId` and the
// coupons take it as `id`, which the two functions level out.
test.each<[string, (form: { id?: number; crmInfo: CustomInfo; remark: string }) => Promise<number>]>([
  ['sale', ({ id: orderId, ...form }) => wu(api.saveTerminalOrder, request({ orderId, ...form }))],
  ['order of coupons', orderCoupons],
])(
  "an older %s that is edited leaves its customer's new number alone, unless that is edited, too",
  async (_, save) => {
    const edit = (telephone: string, id?: number, remark = '') =>
      save({ id, crmInfo: { ...crmInfo, telephone }, remark })
    const phone = () => stationCustomers.only({ idNo: crmInfo.personIdCard }).phone
    const id = await edit(crmInfo.telephone)
    await edit('13705710066')
    // Saves the first order again with the number it had, after a second order brought a new one.
    // An unchanged number says nothing new about the customer, so the later number stays.
    await edit(crmInfo.telephone, id, '周五来取')
    expect(phone()).toBe('13705710066')
    // This time the number itself is edited in the older order, and so the customer takes it over.
    await edit('13705710077', id)
    expect(phone()).toBe('13705710077')
  },
)

test('coupons are sold to a driver without his identity card, but not with half of its number, nor fewer than one', async () => {
  const buy = (personIdCard: string, itemList = [coupon]) =>
    orderCoupons({ crmInfo: { ...crmInfo, personIdCard }, itemList })
  // The first line is fine and the second has -1, so the check has to look at every line and not
  // just at the sum or at the first.
  await refused(buy('', [coupon, { ...coupon, vehicleType: 'MIXER', quantity: -1 }]), '数量须在1到99之间')
  await refused(buy('', [coupon, coupon]), '商品不能重复')
  // Half a number is refused, while a blank one is taken by the next call: a driver may leave it
  // out, but not give a wrong one.
  await refused(buy('33010619'), /身份证号格式不正确/)
  expect(await wu(getActiveOrderDetail, { id: await buy('') })).toMatchObject({
    userName: crmInfo.personName,
  })
})

test.each<[Partial<api.ReturnRequest> | { line: object }, string]>([
  [{ retReason: ' ' }, '退货原因'],
  [{ materialList: [] }, '请选择退货配件'],
  [{ line: { quantity: 99 } }, '不能大于销售数量'],
  [{ line: { quantity: -1 } }, '不能大于销售数量'],
  [{ line: { quantity: 0.5 } }, '不能大于销售数量'],
  [{ line: { returnItemPhotos: { attachCode: '', attachName: '', attachUrlList: [] } } }, '上传凭证'],
])('a return with %j is refused', async (changes, message) => {
  const returnItemPhotos = { attachCode: '', attachName: '', attachUrlList: [demoPhoto('配件')] }
  // Takes `line` out of the changes, with an empty one as the default, so that it goes into the
  // part and not into the request.
  const { line, ...more } = { line: {}, ...changes }
  const { materialId } = sales.get(demoSaleId('paid'))!.lines[0]
  const request: api.ReturnRequest = {
    busiPurchaseOrderId: demoSaleId('paid'),
    retReasonOption: '质量问题',
    retReason: '破损',
    operateType: 'COMMIT',
    materialList: [{ ...filter, materialId, quantity: 1, returnItemPhotos, ...line }],
    ...more,
  }
  await refused(wu(api.saveReturnBusiOrder, request), new RegExp(message))
  // A refusal must leave no draft behind, which holds because the checks come before anything is
  // stored.
  expect(returns.where('saleId', demoSaleId('paid'))).toEqual([])
})

test('a return that is handed in takes up its draft, and the sale has no other one meanwhile', async () => {
  const id = demoSaleId('invoiceFailed')
  const line = { materialId: sales.get(id)!.lines[0].materialId, quantity: 1 }
  await saveReturn(id, line, 'SAVE')
  // Names no return id, and still continues the draft of the line above, found by member and sale.
  await saveReturn(id, line, 'COMMIT')
  // The return is in approval now and no longer a draft, so this call would begin a second one,
  // which is refused.
  await refused(saveReturn(id, line, 'COMMIT'), /已有退货单/)
})

test('what was returned counts as sold no more, and a sale of which nothing is left no more stands', async () => {
  const contract = contracts.only({ orgId: 11, requirementType: 9, discountRate: 90 })
  // The contract's rate of 90 percent turns 45 yuan into 40.5. A sale at another price would not
  // fit the contract.
  const line = { ...filter, sellPrice: 40.5, quantity: 2 }
  const ofContract = request({
    requirementType: 9,
    contractId: contract.id,
    contractNo: contract.contractNo,
    contractUrlList: [demoPhoto('合同')],
    crmInfo: asCustomInfo(customerWith(contract.crmNo)),
    materialList: [line],
  })
  const ofOrder = request({ workOrderId: filtersToSell(), materialList: [{ ...filter, sellPrice: 1 }] })
  const ofIntention = request({ intentionOrderId: demoIntentionId('toManager') })
  // Saves, submits and pays, and gives back the number. Any of the steps may refuse, so tests wrap
  // the whole in `refused`.
  const sold = async (wanted: api.SaleRequest) => {
    const id = await wu(api.saveTerminalOrder, wanted)
    await submit(id)
    await pay(2, id)
    return id
  }

  const executable = () => executableOf(contract, 1)
  const partly = await sold(ofContract)
  // The contract allows 3, and the sale has taken 2.
  expect(executable()).toBe(1)
  const offeredTo = async (orderId?: number) => {
    const { data } = await wu(api.qryAvailableContractItems, { contractId: contract.id, orderId })
    return data!.find(one => one.materialId === 1)?.executableQuantity
  }
  // Someone who edits the sale is offered its own 2 pieces on top of the 1 that is left, or he
  // could not save it again unchanged.
  expect([await offeredTo(), await offeredTo(partly)]).toEqual([1, 3])
  // Asks for 2 where 1 is left.
  await refused(sold(ofContract), /最大可执行数量/)
  await refused(sold({ ...ofContract, crmInfo }), /客户与所选合同不一致/)
  await refused(giveBack(partly, { materialId: 1, quantity: 3 }), /不能大于销售数量/)
  await giveBack(partly, { materialId: 1, quantity: 1 })
  // The piece that came back can be sold again: 1 + 1 = 2.
  expect(executable()).toBe(2)
  const { list } = await wu(api.terminalSellParts, { orderId: partly, ...api.allLines })
  // The sold quantity stays at 2 and the returned one stands beside it, so the line still shows
  // what was agreed.
  expect(list).toMatchObject([{ sellQuantity: 2, returnedQuantity: 1 }])
  await wu(api.terminalOrderSign, { orderId: partly, signImages: [demoPhoto('签字')] })

  // Order and intention follow the same course: sold once, they refuse a second sale. After a full
  // return the old sale can't be signed for, and the same request can be sold anew.
  for (const [wanted, reason] of [
    [ofOrder, /没有待销售的配件/],
    [ofIntention, /已转为销售订单/],
  ] as const) {
    const orderId = await sold(wanted)
    await refused(wu(api.saveTerminalOrder, wanted), reason)
    await giveBack(orderId, { materialId: 1, quantity: 2 })
    await refused(wu(api.terminalOrderSign, { orderId, signImages: [demoPhoto('签字')] }), /已全部退货/)
    await sold(wanted)
  }
  // The second sale has taken the intention over again, so it ends as sold and not as waiting.
  expect(intentions.get(demoIntentionId('toManager'))!.status).toBe(5)
})

test('a refused sale that is saved as a draft still waits to be sent again, until it needs nobody to agree', async () => {
  const id = await wu(api.saveTerminalOrder, request({ discount: 0.5 }))
  const { orderNo } = sales.get(id)!
  decideApproval(orderNo, 'reject')
  // Saves the refused sale as a draft with another discount and counts the tasks that the manager
  // then has for it.
  const waiting = async (discount: number) => {
    await wu(api.saveTerminalOrderDraft, request({ orderId: id, discount }))
    return (await todosOf(wu, orderNo)).length
  }
  // At 0.6 an approval is still needed, so the refused sale stays on his list. At 1 nobody has to
  // agree, and the task goes.
  expect([await waiting(0.6), await waiting(1)]).toEqual([1, 0])
})

/**
 * One attempt for each thing that can be done with a sale, keyed by the name that the table below
 * uses.
 */
const acts: Record<string, (saleId: number) => Promise<unknown>> = {
  edit: orderId => wu(api.saveTerminalOrder, request({ orderId })),
  charge: submit,
  'pay otherwise': busiId => wu(changePaymentWay, { busiId, busiType: 2, payWay: 10 }),
  'cancel the payment': id => wu(submitCancelPayment, { id: paymentOf(2, id)?.id ?? 0 }),
  void: orderId => wu(api.cancelTerminalOrder, { orderId, cancelReason: '客户取消' }),
  sign: orderId => wu(api.terminalOrderSign, { orderId, signImages: [demoPhoto('签字')] }),
  // Saves a draft of a return and doesn't commit it, so that no approval is started.
  return: id => saveReturn(id, { ...sales.get(id)!.lines[0], quantity: 1 }, 'SAVE'),
}
// Lists what is open in each state. The state in approval has no demo sale of its own name and is
// found by its audit status.
test.each<[DemoSaleName | 'in review', string[]]>([
  ['saved', ['edit', 'charge', 'void']],
  ['in review', []],
  ['rejected', ['edit', 'void']],
  ['byTransfer', ['pay otherwise', 'cancel the payment', 'void']],
  ['paid', ['sign', 'return']],
  ['voided', []],
])('of a sale that is %s, one can only %j', async (name, open) => {
  const id =
    name === 'in review'
      ? sales.find(one => one.orgId === 11 && one.auditStatus === api.audit.waiting)!.id
      : demoSaleId(name)
  // Tries just the acts that the row leaves out. Each must be refused with a reason: an error with
  // code 500 means that the server broke down, and it fails the test.
  for (const [act, take] of Object.entries(acts))
    if (!open.includes(act)) await expect(take(id), act).rejects.not.toMatchObject({ code: 500 })
})

test("whoever buys a repair's parts is known as the payer of its other costs", async () => {
  const workOrderId = filtersToSell()
  const payer = async () => (await wu(getCostOrderDetail, { id: workOrderId })).crmNo
  // Nobody is known as the payer yet, which makes sure that the sale below is what sets him.
  expect(await payer()).toBeUndefined()
  const id = await wu(
    api.saveTerminalOrder,
    request({ workOrderId, materialList: [{ ...filter, sellPrice: 1 }] }),
  )
  expect(await payer()).toBe(sales.get(id)!.customer.crmNo)
})

test("a repair's parts are for sale until all are sold, and again what has come back", async () => {
  const workOrderId = filtersToSell()
  // Two cost lines for the same material now have 2 pieces each, so the limit for a sale is 4 in
  // all and not 2.
  filtersToSell() // once more, for another fault
  async function sell(quantity: number) {
    const materialList = [{ ...filter, sellPrice: 1, quantity }]
    const id = await wu(api.saveTerminalOrder, request({ workOrderId, materialList }))
    await submit(id)
    await pay(2, id)
    return id
  }
  async function left() {
    const { newTerminalSellFlag, costAndMaintainDto } = await wu(getCostOrderDetail, { id: workOrderId })
    const parts = costAndMaintainDto!.maintainList!.filter(
      part => part.materialStorehouseId === pseudoSources.TERMINAL_SELL,
    )
    // The flag in the detail must agree with the list each time it is read, also when nothing is
    // left.
    expect(newTerminalSellFlag).toBe(parts.length > 0)
    return parts.map(part => part.quantityToSell)
  }
  expect(await left()).toEqual([2, 2])
  const id = await sell(3)
  // The 3 sold pieces use up one line of 2 and take 1 of the other. A line with nothing left
  // disappears from the list instead of showing 0.
  expect(await left()).toEqual([1])
  await refused(sell(2), /不能大于工单费用中的数量/)
  await sell(1)
  expect(await left()).toEqual([])
  await refused(sell(1), '该工单没有待销售的配件')
  // One piece returned opens the order for sale again, for exactly that piece.
  await giveBack(id, { materialId: 1, quantity: 1 })
  expect(await left()).toEqual([1])
  await sell(1)
})

test('a sale holds borrowed parts without losing their order, and a return gives them to the borrower', async () => {
  const borrowId = demoBorrowId('overdue', cast.stationManager)
  // The `lent` order comes before the one under test. The order of the ids matters, as a check
  // below expects them back in the same sequence.
  const borrowIds = [demoBorrowId('lent', cast.stationManager), borrowId]
  // Looks at the one order alone, so parts that the other could supply don't blur the figure.
  const held = (materialId: number) => availableFrom([borrowOrders.get(borrowId)!], materialId)
  // Asks for as much of materials 4 and 6 as the borrow order holds, at catalogue prices, so that
  // the sale empties it.
  const materialList = [4, 6].map(materialId => {
    const { materialNo, materialName, cents } = materials.get(materialId)!
    return { materialId, materialNo, materialName, sellPrice: cents / 100, quantity: held(materialId) }
  })
  const isOffered = async () =>
    (await wu(getSelfBorrowOrders, { inputInfo: '' })).some(order => order.id === borrowId)
  const wanted = request({ personalBorrowFlag: true, borrowIds, toStorehouseId: '', materialList })
  const colleague = person(cast.serviceAdvisor)
  // The colleague hasn't borrowed these parts, so he can't begin such a sale. Once it is saved, he
  // may correct it, since the parts stay tied to the borrower.
  await refused(colleague(api.saveTerminalOrder, wanted), /借件不足/)
  const id = await wu(api.saveTerminalOrder, wanted)
  await colleague(api.saveTerminalOrder, { ...wanted, orderId: id }) // he corrects the draft
  // The borrow orders stay in the chosen order, so that a repeated save is the same as the first.
  expect((await wu(api.terminalOrderDetail, { orderId: id })).borrowInfos?.map(one => one.id)).toEqual(
    borrowIds,
  )
  // The sale holds the parts, yet their order is still offered while nothing is paid, so the draft
  // can be edited without losing it. After the payment it is gone from the list.
  expect([held(4), held(6), await isOffered()]).toEqual([0, 0, true])
  await submit(id)
  await pay(2, id)
  expect(await isOffered()).toBe(false)
  await giveBack(id, { materialId: 4, quantity: 1 })
  // The returned piece goes back to the borrow order it came from and not to the store.
  expect([held(4), held(6)]).toEqual([1, 0])
})

test('a free sale needs approval, and is paid once it is submitted', async () => {
  const before = inBooks()
  const papers = { contractNo: 'PO1', contractUrlList: [demoPhoto('合同')] }
  const id = await wu(api.saveTerminalOrder, request({ requirementType: 4, payCondition: 'FREE', ...papers }))
  // No money is due, but the sale still can't pass before somebody has agreed.
  await refused(submit(id), /审批/)
  decideApproval(sales.get(id)!.orderNo)
  await submit(id)
  // Submitting takes the place of the payment: the sale is paid at once, and the stock goes down
  // by 2 without a code or a transfer.
  expect([sales.get(id)!.status, inBooks()]).toEqual([220, before - 2])
})

test('a sale stands with its accident truck until it goes to another or is voided', async () => {
  const contract = contracts.only({ orgId: 11, requirementType: 1 })
  const wanted = request({
    requirementType: 1,
    contractId: contract.id,
    crmInfo: asCustomInfo(customerWith(contract.crmNo)),
  })
  const orderId = await wu(api.saveTerminalOrder, { ...wanted, accidentId: 1 })
  // Searches from the side of the trucks. The links are kept by type of business, and sales stand
  // under 2.
  const listing = () =>
    accidents.all(one => one.linked[2].some(({ id }) => id === orderId)).map(one => one.id)
  expect(listing()).toEqual([1])
  await wu(api.saveTerminalOrder, { ...wanted, orderId, accidentId: 2 })
  // Choosing another truck takes the sale away from the first, and the sale notes the new truck's
  // number in its terms.
  expect([listing(), sales.get(orderId)!.terms.accidentCarVin]).toEqual([[2], accidents.get(2)!.vin])
  // Links the sale from the truck's side, by its order number. This adds a truck and takes none
  // away, so both 2 and 3 list the sale.
  await wu(updateAccidentCarInfo, {
    id: 3,
    processFinishTime: '',
    faultProgress: '已领料',
    materialOrderNoList: [],
    sellOrderNoList: [sales.get(orderId)!.orderNo],
    busiAttachDTOList: [],
  })
  expect(listing()).toEqual([2, 3])
  await wu(api.cancelTerminalOrder, { orderId, cancelReason: '客户取消' })
  // Voiding clears the links of both trucks, including the one that was made from the other side.
  expect(listing()).toEqual([])
})

test('a failed invoice is not issued with its old amount after a partial return', async () => {
  const linkBusiId = demoSaleId('invoiceFailed')
  await giveBack(linkBusiId, { materialId: sales.get(linkBusiId)!.lines[0].materialId, quantity: 1 })
  const { batchRecordId = 0 } = await wu(getInvoiceServiceDetail, { linkBusiId })
  // This call answers with a message where others reject, so the test reads the returned text. The
  // amount of the failed invoice is no longer what the customer has paid in the end.
  expect(await wu(recreateInvoice, { batchRecordId })).toContain('不能重新开票')
})

test('a failed invoice is not issued again before the money, once it is to come by transfer', async () => {
  const { id, linkBusiId: busiId, linkBusiNo } = paymentOf(2, demoSaleId('offline'))!
  const contact = { email: 'zhou@mail.cn', phone: '13800138000', address: '物流园路1号' }
  const form = {
    ...(await wu(getServiceInvoiceDetail, { id })),
    ...contact,
    bank: '岚川银行',
    bankAccount: '62',
  }
  // An empty answer means that the invoice was accepted. A problem would come back as a message.
  expect(await wu(createServiceInvoice, { ...form, orderId: id })).toBeFalsy()
  await refused(wu(submitCancelPayment, { id }), /已有款项入账/)
  // Sets the newest invoice to failed by hand, as status 2 stands for that here.
  const { id: batchRecordId } = invoices.update(invoices.all().at(-1)!.id, { status: 2 })
  await wu(changePaymentWay, { busiId, busiType: 2, payWay: 21 })
  expect(await wu(recreateInvoice, { batchRecordId })).toContain('不能重新开票')
  const { list } = await wu(getPaymentList, { linkBusiNo, pageNum: 1, pageSize: 1 })
  // The payment reads as not invoiced again, since the failed invoice no longer counts for it.
  expect(list).toMatchObject([{ invoiceFlag: 0 }])
})

test('a wish offers no invoice while its parts are being given back', async () => {
  const { id, terminalSellOrderId: saleId = 0 } = intentions.only({ orgId: orgs.dealer.id, status: 7 })
  const offered = async () => (await wu(getIntentionDetail, { id })).buttonList.includes('APPLY_INVOICE')
  expect(await offered()).toBe(true)
  // The return is committed but not decided, which shows that an open request is enough to hide
  // the button.
  await saveReturn(saleId, { materialId: sales.get(saleId)!.lines[0].materialId, quantity: 1 }, 'COMMIT')
  expect(await offered()).toBe(false)
})

test('an approval outlives an unchanged save, and the intention follows its sale', async () => {
  const wanted = request({ discount: 0.5, intentionOrderId: demoIntentionId('toManager') })
  const orderId = await wu(api.saveTerminalOrderDraft, wanted)
  // Gives the status along with whether a new sale or a cancellation is offered. The second must
  // stay false as long as a sale stands for the intention.
  const intention = async () => {
    const { status, buttonList } = await wu(getIntentionDetail, { id: demoIntentionId('toManager') })
    return [status, buttonList.includes('TO_TERMINAL_SELL_ORDER') || buttonList.includes('CANCEL')]
  }
  // A draft asks nobody, so the intention keeps its first status. The real save two lines on
  // starts the approval and moves it to 3.
  expect(await intention()).toEqual([1, false])
  await wu(api.saveTerminalOrder, { ...wanted, orderId })
  expect(await intention()).toEqual([3, false])
  await refused(submit(orderId), /审批/)
  decideApproval(sales.get(orderId)!.orderNo, 'reject')
  // A refusal takes the intention back to 1, but its sale still stands, so no second one is
  // offered.
  expect(await intention()).toEqual([1, false])
  await wu(api.saveTerminalOrder, { ...wanted, orderId })
  decideApproval(sales.get(orderId)!.orderNo)
  expect(await intention()).toEqual([4, false])
  // Saves the same terms again after the agreement. If that had dropped the approval, the submit
  // in the next line would be refused.
  await wu(api.saveTerminalOrder, { ...wanted, orderId })
  await submit(orderId)
  await pay(2, orderId)
  expect(intentions.get(demoIntentionId('toManager'))!.status).toBe(5)
})

test('a wish for parts whose discount was refused or whose sale was voided waits again, and says why', async () => {
  const intentionOrderId = demoIntentionId('toManager')
  const { orderNo } = intentions.get(intentionOrderId)!
  const titles = async () => (await todosOf(wu, orderNo)).map(one => one.title)
  const orderId = await wu(api.saveTerminalOrder, request({ intentionOrderId, discount: 0.5 }))
  // As long as a sale is under way for the wish, it is no longer the manager's task.
  expect(await titles()).toEqual([])
  decideApproval(sales.get(orderId)!.orderNo, 'reject')
  // The task is back, and its title names the sale and the refusal, so he sees why without opening
  // it.
  expect(await titles()).toEqual([expect.stringMatching(/^待配件经理确认：.+（销售单 XS\d+ 折扣被驳回）$/)])
  await wu(api.saveTerminalOrder, request({ intentionOrderId, orderId }))
  expect(await titles()).toEqual([])
  // The sale without a discount is voided this time. The wish waits once more, now with the reason
  // that was given for the cancellation.
  await wu(api.cancelTerminalOrder, { orderId, cancelReason: '客户嫌贵' })
  expect(await titles()).toEqual([
    expect.stringMatching(/^待配件经理确认：.+（销售单 XS\d+ 已取消：客户嫌贵）$/),
  ])
})

test('a settlement with a letter holds its amount until it is decided', async () => {
  const id = demoSaleId('offline')
  const paymentOrderId = paymentOf(2, id)!.id
  // The transfer comes from somebody other than the customer, so a settlement without his letter
  // is refused.
  await refused(settle(paymentOrderId, { thirdFileUrl: '' }), /三方付款函/)
  await settle(paymentOrderId)
  // The first settlement has reserved the amount, so until it is decided there can be neither a
  // second one nor a cancellation of the payment.
  await refused(settle(paymentOrderId), /审批中/)
  await refused(wu(submitCancelPayment, { id: paymentOrderId }), /不能取消/)
  decideApproval('三方付款', 'reject')
  expect(await wu(getReceiptPaymentInfo, { paymentOrderId })).toMatchObject({ auditStatusDesc: '已驳回' })
  const toCorrect = async () => (await todosOf(wu, '三方付款')).map(one => one.appUrl)
  // The refused letter is a task with a link back to the form for this sale. Sending it again
  // clears the task, even before it is decided.
  expect(await toCorrect()).toEqual([expect.stringContaining(`receiptVoucher/create?orderId=${id}&`)])
  await settle(paymentOrderId)
  expect(await toCorrect()).toEqual([])
  decideApproval('三方付款')
  // The agreement books the money, and with that the sale itself becomes paid.
  expect(sales.get(id)!.status).toBe(220)
})

test('of two letters for one payment, the refused one waits to be corrected until a third is sent', async () => {
  const paymentOrderId = paymentOf(2, demoSaleId('offline'))!.id
  // The amount is in yuan. The first letter covers 1 of them and the second the rest, so both can
  // wait side by side.
  await settle(paymentOrderId, { withdrawalAmount: 1 })
  await settle(paymentOrderId)
  // The later letter is taken first from the list. The first one is then refused and the second
  // agreed to.
  const [second, first] = waitingApprovals().filter(one => one.kind === '三方付款审批')
  decide(first.id, openTasks(first)[0].account, 'reject')
  decide(second.id, openTasks(second)[0].account, 'completion')
  expect(await todosOf(wu, '三方付款')).toHaveLength(1)
  // The third letter covers the 1 yuan that the refusal set free, and the task is settled by it.
  await settle(paymentOrderId)
  expect(await todosOf(wu, '三方付款')).toEqual([])
})

test('what is drawn on credit in two parts counts as a whole', async () => {
  // Looks the payment up anew for each draw, since the first draw changes it.
  const open = () =>
    paymentOrders.find(one => one.status === paymentStatuses.unpaid && one.payWay === payWays.onCredit)!
  const { id: paymentOrderId, cents } = open()
  // Runs the payment step of the random work with dice that ignore the choices and name this
  // payment, so the test draws on credit the same way as a random run.
  const drawRest = () => randomWork.steps['pay on credit']({ oneOf: () => open() } as unknown as Dice)
  await settle(paymentOrderId, { withdrawalAmount: 1 })
  await drawRest()
  // While the letter waits, its 1 yuan is held back and the first draw takes the rest. The refusal
  // frees it, and the second draw takes it, too.
  decideApproval('三方付款', 'reject')
  await drawRest()
  // The credit must be the sum of both draws. If the last one replaced the first, just the 1 yuan
  // would stand here.
  expect(paymentOrders.get(paymentOrderId)).toMatchObject({ paidCents: cents, creditCents: cents })
})

test('a sale is drawn on the credit of its buyer alone, and only while it is to be paid so', async () => {
  const business = { busiId: demoSaleId('onCredit'), busiType: 2 } as const
  // The buyer is himself a station with a manager. He pays, while the selling station in the next
  // line can't get a serial number for it.
  const buyer = managerOf(buyerOf(paymentOf(2, business.busiId)!)!)
  await refused(wu(getBusinessNo, business), '支付单不存在')
  const busiSn = await buyer(getBusinessNo, business)
  await wu(changePaymentWay, { ...business, payWay: payWays.transfer })
  await refused(buyer(getBusinessNo, business), '该订单不是授信支付')
  // The serial number was given out while credit was still the chosen way. It must not work after
  // the change.
  await refused(buyer(getPayInfoBySerial, { busiSn }), '该订单不是授信支付')
})

test('a payment on credit waits for the station that buys, until that has paid or somebody else may have', async () => {
  const buyer = person(at(cast.stationManager, orgs.socialStation))
  const payment = paymentOf(2, demoSaleId('onCredit'))!
  const waiting = (who: typeof wu) => todosOf(who, payment.orderNo)
  // The task belongs to the station that buys, and the seller sees nothing of it.
  expect([await waiting(wu), await waiting(buyer)]).toMatchObject([[], [{ bizTypeDesc: '授信支付' }]])
  await settle(payment.id)
  // A letter from somebody else might settle the payment, so the buyer isn't asked meanwhile.
  // After the refusal he is asked again.
  expect(await waiting(buyer)).toEqual([])
  decideApproval('三方付款', 'reject')
  expect(await waiting(buyer)).toHaveLength(1)
  await randomWork.steps['pay on credit']({ oneOf: () => payment } as unknown as Dice)
  expect(await waiting(buyer)).toEqual([])
})

test('what a station has bought bears the date of its order, and not that of its payment', async () => {
  const order = { busiId: demoSaleId('onCredit'), busiType: 2 } as const
  const payment = paymentOf(2, order.busiId)!
  const buyer = managerOf(buyerOf(payment)!)
  // Puts the payment's date far away from the order's, so that a mix-up of the two can't go
  // unseen.
  paymentOrders.update(payment.id, { createTime: '2099-01-01 08:00:00' })
  const purchases = {
    queryClient: 'BClient',
    linkBusiNo: payment.linkBusiNo,
    pageNum: 1,
    pageSize: 1,
  } as const
  const { createTime } = sales.get(order.busiId)!
  expect((await buyer(getPaymentList, purchases)).list).toMatchObject([{ createTime }])
  expect(await buyer(getConfirmPayPageInfo, order)).toMatchObject({ createTime })

  // The same for a service order, where the date to show is the time it was submitted.
  const service = paymentOrders.find(one => one.busiType === 1 && Boolean(buyerOf(one)))!
  const { submitTime } = serviceOrders.get(service.linkBusiId)!
  const { list } = await managerOf(buyerOf(service)!)(getPaymentList, {
    ...purchases,
    linkBusiNo: service.linkBusiNo,
  })
  expect(list).toMatchObject([{ createTime: submitTime }])
})

test('parts that were paid for on credit give it back when they return', async () => {
  const id = demoSaleId('onCredit')
  const payment = paymentOf(2, id)!
  const credit = () => wallets.only({ orgId: buyerOf(payment)! }).balances.CREDIT!
  const before = credit()
  await randomWork.steps['pay on credit']({ oneOf: () => payment } as unknown as Dice)
  // The wallet counts in yuan and the payment in cents. The comparison allows for the rounding of
  // fractions.
  expect(credit()).toBeCloseTo(before - payment.cents / 100)
  // Gives back the first line in full. If the sale has more lines, the refund stays below the
  // payment, so the expected credit is reckoned from the refund.
  const [{ materialId, quantity }] = sales.get(id)!.lines
  await giveBack(id, { materialId, quantity })
  const { refundedCents } = paymentOrders.get(payment.id)!
  expect(refundedCents).toBeGreaterThan(0)
  expect(credit()).toBeCloseTo(before - (payment.cents - refundedCents!) / 100)
  // The refund is a trade of its own and must be the latest one in the books.
  expect(trades.all().at(-1)).toMatchObject({ group: 'PC_REFUND', payAmount: refundedCents! / 100 })
})

test('the bill names who has paid on credit, and not the administrator', async () => {
  const payment = paymentOf(2, demoSaleId('onCredit'))!
  const buyer = managerOf(buyerOf(payment)!)
  const { memberId: administratorId } = cast.socialEngineer
  // Makes somebody else the administrator of the wallet. If both were the same person, the test
  // could not tell whose name the bill shows.
  wallets.update(wallets.only({ orgId: buyer.member.orgId }).id, { administratorId })
  await randomWork.steps['pay on credit']({ oneOf: () => payment } as unknown as Dice)
  const { list } = await buyer(mothTrades, { month: thisMonth(), pageNum: 1, pageSize: 10 })
  // Finds the trade by its remark, which ends with the number of the sale.
  const { busiSn } = list.find(one => one.remark.endsWith(payment.linkBusiNo))!
  expect((await buyer(mothDetail, { busiSn })).data?.creatorName).toBe(buyer.member.name)
})

test("a voucher books the transfer that it shows, and somebody else's not past the approval", async () => {
  const url = demoPhoto('回单')
  // Repeats the details of the stranger's transfer, as a voucher is matched to a bank record by
  // them.
  const voucher = {
    ...strangersFlow(),
    transAmt: '8000',
    attachUrlList: [{ url, urlKey: '' }],
    voucherUrl: url,
  }
  const send = (changes?: Partial<typeof voucher>) =>
    wu(api.terminalSellAddPaymentVoucher, {
      ...voucher,
      ...changes,
      paymentOrderId: demoSaleId('byTransfer'),
    })
  // The transfer is found, but it isn't the customer's own, so a letter is asked for before
  // anything is booked.
  await refused(send(), /三方付款函/)
  // One detail is wrong at a time, down to a single cent in the amount, and each of them is enough
  // for the transfer not to be found.
  for (const wrong of [
    { bankAccountName: '王强' },
    { bankAccountNo: '6217001540009877' },
    { transDate: '2020-01-02' },
    { transAmt: '8000.01' },
  ])
    await refused(send(wrong), /未查询到对应的银行流水/)
})

test('the papers of a booked part are not offered for the rest', async () => {
  const { id: paymentOrderId, customer } = paymentOf(2, demoSaleId('offline'))!
  // The customer's own transfer this time, which is why it settles without a letter and without an
  // approval.
  const { statementCode } = bankFlows.only({ orgId: 11, bankAccountName: customer.customerName })
  await settle(paymentOrderId, { statementCode, thirdFileUrl: '', withdrawalAmount: 1 })
  // One yuan is booked as 100 cents, and the payment stays open for the rest.
  expect(paymentOf(2, demoSaleId('offline'))).toMatchObject({ status: 100, paidCents: 100 })
  expect(await wu(getReceiptPaymentInfo, { paymentOrderId })).toEqual({})
})

test('without a transfer nothing is paid, and a cancelled payment can be made anew', async () => {
  const busiId = demoSaleId('byCode')
  await refused(wu(submitPayInfo, { busiId, busiType: 2 }), /尚未收到/)
  const cancel = { id: paymentOf(2, busiId)!.id }
  // The sale outlives its cancelled payment, so it can be submitted again, and `paymentOf` then
  // finds the new payment.
  await wu(submitCancelPayment, cancel)
  await submit(busiId)
  expect(paymentOf(2, busiId)!.status).toBe(100)
  const { status } = sales.get(busiId)!
  // Cancels the old payment a second time by its id. That must not touch the sale, which by now
  // waits for the new one.
  await refused(wu(submitCancelPayment, cancel), '该支付单已支付或已取消')
  expect([status, sales.get(busiId)!.status]).toEqual([api.saleStatus.submitted, status])
  await refused(
    wu(changePaymentWay, { busiId, busiType: 2, payWay: payWays.onCredit }),
    '该客户没有授信账户，不能使用授信支付',
  )
})

test('a sale that is paid by its code reads so, whatever way was chosen last', async () => {
  const busiId = demoSaleId('byCode')
  // Chooses another way after the code was given out. The code still works, and the payment then
  // shows how the money really came.
  await wu(changePaymentWay, { busiId, busiType: 2, payWay: payWays.offline })
  await pay(2, busiId)
  expect(paymentOf(2, busiId)).toMatchObject({ status: 110, payWay: payWays.byCode })
})

test.each([1, 2])(
  'a sale reads as transferred where its buyer was to pay on credit, and %s of his transfers pay it',
  async count => {
    const busiId = demoSaleId('onCredit')
    const { id: paymentOrderId, cents, customer, linkBusiNo } = paymentOf(2, busiId)!
    const transfer = (amount: number) => transferBy(customer.customerName, amount, linkBusiNo)
    const url = demoPhoto('回单')
    const voucher = { transAmt: '1', attachUrlList: [{ url, urlKey: '' }], voucherUrl: url, paymentOrderId }
    // In the run with two transfers, 1 yuan is booked from the first by a voucher. The second one
    // brings the full sum, more than enough for the rest.
    if (count > 1) await wu(addPaymentVoucher, { ...transfer(100), ...voucher })
    transfer(cents)
    await wu(submitPayInfo, { busiId, busiType: 2 })
    // The buyer was to pay on credit, but the money came by transfer, and so the way to pay is
    // changed to that.
    expect(paymentOf(2, busiId)).toMatchObject({ status: 110, payWay: payWays.transfer })
  },
)

test.each([
  ['onCredit', 'transfer'],
  ['offline', 'offline'],
] as const)('a sale that somebody else pays by letter, where it was %s, reads %s', async (before, after) => {
  const busiId = demoSaleId('onCredit')
  const { id: paymentOrderId, cents } = paymentOf(2, busiId)!
  // Sets the starting way of the row. On credit becomes a transfer once a letter is agreed to,
  // whereas offline already fits such a payment and stays.
  await wu(changePaymentWay, { busiId, busiType: 2, payWay: payWays[before] })
  const { statementCode } = transferBy('陈国强', cents)
  await settle(paymentOrderId, { statementCode })
  decideApproval('三方付款')
  expect(paymentOf(2, busiId)).toMatchObject({ status: 110, payWay: payWays[after] })
})

test('a payment is invoiced once, and a failed invoice is begun again once', async () => {
  const { id: orderId } = paymentOf(2, demoSaleId('paidByPerson'))!
  const form = { ...(await wu(getServiceInvoiceDetail, { id: orderId })), orderId, email: 'zhou@mail.cn' }
  expect(await wu(createServiceInvoice, form)).toBeFalsy()
  // The same form again is answered with a message and not with a rejection, and no second invoice
  // arises.
  expect(await wu(createServiceInvoice, form)).toMatchObject({
    message: expect.stringContaining('已申请开票'),
  })
  const { batchRecordId = 0 } = await wu(getInvoiceServiceDetail, { linkBusiId: demoSaleId('invoiceFailed') })
  expect(await wu(recreateInvoice, { batchRecordId })).toBeFalsy()
  // The first call has begun the invoice anew, so it no longer counts as failed, and the second is
  // turned down.
  expect(await wu(recreateInvoice, { batchRecordId })).toContain('不能重新开票')
})

test('what the buyer wants noted stands on his invoice', async () => {
  const linkBusiId = demoSaleId('paidByPerson')
  const { id: orderId } = paymentOf(2, linkBusiId)!
  const form = { ...(await wu(getServiceInvoiceDetail, { id: orderId })), orderId, email: 'zhou@mail.cn' }
  await wu(createServiceInvoice, { ...form, invoiceRemark: '三号工地' })
  // Moves the clock on by a minute, after which the invoice is out and has a file to download.
  setClock(now() + 60_000)
  const { pdfUrlList = [] } = await wu(getInvoiceServiceDetail, { linkBusiId })
  // The link has a prefix for the browser. The test backend is asked for the path behind it.
  const answer = await backend.request(pdfUrlList[0].replace(/.*ApiPrefix/, ''))
  // Latin-1 maps each byte to one character, so the binary file can be searched as text and turned
  // back into the same bytes.
  const file = Buffer.from(await answer.arrayBuffer()).toString('latin1')
  // Takes the bytes between `stream` and `endstream` and unpacks them, since the drawn text of the
  // PDF lies in compressed streams.
  const drawn = [...file.matchAll(/stream\r?\n(.*?)\r?\nendstream/gs)].map(([, bytes]) =>
    inflateSync(Buffer.from(bytes, 'latin1')).toString('latin1'),
  )
  // The page holds its text as hex of UTF-16 with the high byte first. Node writes the low byte
  // first, hence the swap.
  expect(drawn.join()).toContain(Buffer.from('备注：三号工地', 'utf16le').swap16().toString('hex'))
})

const payer = (changes: Partial<CustomInfo>) => request({ crmInfo: { ...crmInfo, ...changes } })

test('of two customers with one name, each pays his own orders and gets his own invoice', async () => {
  // Two men with the same name and different identity cards, with a sale of 9000 cents each, so
  // name and amount alone can't tell their transfers apart.
  const [his, others] = await Promise.all(
    ['330106199001010011', '330106197502020022'].map(async personIdCard => {
      const id = await wu(api.saveTerminalOrder, payer({ personName: '王强', personIdCard }))
      await wu(api.submitTerminalOrder, { orderId: id, invoiceFlag: 0, invoiceId: 0, payWay: 21 })
      return paymentOf(2, id)!
    }),
  )
  const transfer = (postScript?: string) => transferBy('王强', 9000, postScript)
  const confirm = ({ linkBusiId: busiId }: typeof his) => wu(submitPayInfo, { busiId, busiType: 2 })
  // This transfer names no order. It might be from either man, so it settles nothing.
  transfer()
  await refused(confirm(his), /尚未收到/)
  transfer(`货款 ${his.linkBusiNo}`)
  // The money that has come names the first man's order, and the second can't use it.
  await refused(confirm(others), /尚未收到/)
  await confirm(his)
  transfer(others.linkBusiNo)
  await confirm(others)

  const form = { ...(await wu(getServiceInvoiceDetail, { id: his.id })), email: 'wang@mail.cn' }
  // The name is the same, but these are two customers, and so one invoice for both is turned down.
  expect(await wu(batchInvoice, { ...form, orderIds: [his.id, others.id] })).toContain('同一客户')
})

test('whoever gives his identity card only later is the same customer, whose approval and transfers count', async () => {
  const [contactMan, contactPhone] = ['王强', '13705710077']
  // Begins without an identity: the form for the customer is blank, and just the contact's name
  // and telephone are known.
  const wanted = request({
    crmInfo: blankCustomer('INDIVIDUAL'),
    invoiceFlag: 2,
    contactMan,
    contactPhone,
    discount: 0.5,
  })
  const orderId = await wu(api.saveTerminalOrder, wanted)
  decideApproval(sales.get(orderId)!.orderNo)
  const himself = { ...crmInfo, personName: contactMan, telephone: contactPhone }
  // The identity is added after the approval while the discount stays. The submit below succeeds
  // only if the agreement still counts.
  await wu(api.saveTerminalOrder, { ...wanted, orderId, crmInfo: himself, invoiceFlag: 0 })
  // A second sale, again with the contact alone. It has to find the customer who has given his
  // identity in the meantime.
  const nextId = await wu(api.saveTerminalOrder, { ...wanted, discount: 1 })
  for (const busiId of [orderId, nextId]) {
    await wu(api.submitTerminalOrder, { orderId: busiId, invoiceFlag: 0, invoiceId: 0, payWay: 21 })
    transferBy(contactMan, paymentOf(2, busiId)!.cents)
    await wu(submitPayInfo, { busiId, busiType: 2 })
  }
  const orderIds = [orderId, nextId].map(id => paymentOf(2, id)!.id)
  const form = { ...(await wu(getServiceInvoiceDetail, { id: orderIds[1] })), email: 'wang@mail.cn' }
  // One invoice covers both payments, which is allowed for a single customer. So both sales must
  // have led to the same one.
  expect(await wu(batchInvoice, { ...form, orderIds })).toBeUndefined()
})

test("a customer who has named a stranger's order by mistake still pays his own", async () => {
  const [own, strangers] = [paymentOf(2, demoSaleId('byCode'))!, paymentOf(2, demoSaleId('offline'))!]
  const { customer, cents, id: paymentOrderId, linkBusiId } = own
  // The customer pays the right sum from his own account but writes the number of somebody else's
  // order.
  const { statementCode } = transferBy(customer.customerName, cents, strangers.linkBusiNo)
  // The automatic match goes by the number and doesn't take the transfer for his order. Settling
  // it by hand then works, and needs no letter because it is his own money.
  await refused(wu(submitPayInfo, { busiId: linkBusiId, busiType: 2 }), /尚未收到/)
  await settle(paymentOrderId, { statementCode, thirdFileUrl: '' })
  expect(paymentOf(2, linkBusiId)).toMatchObject({ status: 110, paidCents: cents })
})

test('a new sale leaves the customers of earlier ones as they were', async () => {
  // Sales without an invoice, where the contact alone says who buys. The two calls below share the
  // telephone and differ in the name.
  const noInvoice = (contactMan: string) =>
    wu(
      api.saveTerminalOrder,
      request({
        crmInfo: blankCustomer('INDIVIDUAL'),
        invoiceFlag: 2,
        contactMan,
        contactPhone: '13705710099',
      }),
    )
  const company = (companyName: string, businessLicenseNo: string) =>
    wu(
      api.saveTerminalOrder,
      request({ crmInfo: { ...blankCustomer(), companyName, businessLicenseNo, telephone: '13705710099' } }),
    )
  const { taxNo, customerName } = customerWith('C11')
  // The last three test the licence number: two sales give it with different names, and the last
  // gives the number of a known customer with a name cut short.
  const ids = [
    await noInvoice('司机甲'),
    await noInvoice('司机乙'),
    await company('新星物流有限公司', '91330100NEWSTAR001'),
    await company('新星', '91330100NEWSTAR001'),
    await company('恒', taxNo),
  ]
  const names = ids.map(id => sales.get(id)!.customer.customerName)
  // Each sale keeps the name it was made with, although a later one has the same telephone or
  // licence. The last takes the name of the known customer, whose number it gave.
  expect(names).toEqual(['司机甲', '司机乙', '新星物流有限公司', '新星', customerName])
})

test('a payment whose invoice has failed can be invoiced again, and one whose invoice was refused be cancelled', async () => {
  // The second sale is made for the customer of the first, so that both payments can go on one
  // invoice.
  const batch = [
    demoSaleId('paidByPerson'),
    await wu(api.saveTerminalOrder, payer({ personName: '周德明', personIdCard: '330106198503120018' })),
  ]
  await submit(batch[1])
  await pay(2, batch[1])
  const [kept, returned] = batch.map(id => paymentOf(2, id)!)
  const form = { ...(await wu(getServiceInvoiceDetail, { id: kept.id })), email: 'zhou@mail.cn' }
  expect(await wu(batchInvoice, { ...form, orderIds: [kept.id, returned.id] })).toBeFalsy()
  const invoice = invoices.all().at(-1)!
  invoices.update(invoice.id, { status: 2 })
  const flags = async () =>
    (await wu(getPaymentList, { linkBusiNo: kept.linkBusiNo, pageNum: 1, pageSize: 1 })).list[0].invoiceFlag
  // The failed invoice still covers both payments as they were, so it could be begun again and the
  // flag stays.
  expect(await flags()).toBe(1)
  await giveBack(returned.linkBusiId, { materialId: 1, quantity: 1 })
  // The return from the second sale makes the failed invoice useless, which releases the first
  // payment, too. It then gets an invoice alone.
  expect(await flags()).toBe(0)
  expect(await wu(createServiceInvoice, { ...form, orderId: kept.id })).toBeFalsy()

  const { id } = paymentOf(2, demoSaleId('offline'))!
  await wu(putOffLineVoice, { id })
  expect(await wu(createServiceInvoice, { ...form, orderId: id })).toMatchObject({
    message: expect.stringContaining('完善'),
  })
  // The invoice was turned down for missing details and left no trace, so the payment can still be
  // cancelled.
  await wu(submitCancelPayment, { id })
})

test('a service order offers a coupon only when that is paid', async () => {
  const { id: workOrderId, truckVin: vin } = serviceOrders.get(demoOrderId('maintenance'))!
  const id = await orderCoupons()
  const { issueCode } = (await wu(getActiveOrderDetail, { id })).couponOrderItemDTOList[0]
    .couponIssueDTOList[0]
  // Searches the whole answer for the code, so the test doesn't depend on where in it the coupon
  // stands.
  const isOffered = async () =>
    JSON.stringify(await wu(getVinCouponByVin, { vin, workOrderId })).includes(issueCode)
  await wu(bindOrderByVin, { vin, issueCode })
  const [{ text }] = await (await backend.request('/development/outbox.json')).json()
  // The customer confirms the binding by the link in the message he got. The test cuts the path
  // out of the text and posts to it.
  await backend.request(text.slice(text.indexOf('/share')), { method: 'POST' })
  await wu(confirmPayActiveOrder, { couponOrderId: id, crmNo: '', payWay: 10 })
  await refused(wu(changePaymentWay, { busiType: 3, busiId: id, payWay: 0 }), '该订单不支持线下支付')
  // Bound, confirmed and submitted for payment, but the money hasn't come, so the coupon isn't
  // offered yet.
  expect(await isOffered()).toBe(false)
  await pay(3, id)
  expect(await isOffered()).toBe(true)
})

test('each coupon of an order is bound once, to a truck of its own, before all are paid once, or called off', async () => {
  const id = await orderCoupons({ itemList: [{ ...coupon, quantity: 2 }] })
  const [{ couponIssueDTOList }] = (await wu(getActiveOrderDetail, { id })).couponOrderItemDTOList
  const [one, other] = couponIssueDTOList.map(({ issueCode }) => issueCode)
  // Two different trucks are needed, and several orders may be for one truck, hence `uniq`.
  const [first, second] = uniq(serviceOrders.all().map(order => order.truckVin))
  const bind = (issueCode: string, vin: string) => wu(bindOrderByVin, { vin, issueCode })
  const charge = () => wu(confirmPayActiveOrder, { couponOrderId: id, crmNo: '', payWay: 10 })
  await refused(bind(one, 'KV0'), '未查询到该车架号的车辆')
  await bind(one, first)
  // The coupon has its truck already. In the next line it is the truck that already has a coupon
  // of this kind from the order.
  await refused(bind(one, second), '该优惠券已绑定')
  await refused(bind(other, first), '该车辆已绑定本订单的同款优惠券')
  // One of the two coupons has no truck yet, so the order can't be paid.
  await refused(charge(), '该订单当前不能支付')
  await bind(other, second)
  const [{ text }] = await (await backend.request('/development/outbox.json')).json()
  await backend.request(text.slice(text.indexOf('/share')), { method: 'POST' })
  await charge()
  await refused(charge(), '该订单已提交支付')
  // Kept before the order is called off, to have the code that the customer may still use.
  const payment = paymentOf(3, id)!
  await wu(submitCancelActiveOrder, { id, remark: '客户不要了' })
  await payByCode(payment) // the customer still has the code
  // The late payment changes nothing, and the cancelled payment doesn't come back to life.
  expect(paymentOrders.get(payment.id)).toMatchObject({ status: paymentStatuses.cancelled })
  const { couponOrderItemDTOList: goods = [] } = await wu(getActiveOrderDetail, { id })
  expect(goods[0].couponIssueDTOList.map(coupon => coupon.statusStr)).toEqual(['已取消', '已取消'])
})

test('a code is shown for the sum that is owed alone, and no invoice before that is paid', async () => {
  const orderId = demoSaleId('byCode')
  const { data } = await wu(api.gotoPay, { orderId })
  const scan = { ...data, payChannel: 'CHINAUMS_SCAN' } as const
  await wu(getScanOrder, scan)
  // The rest of the request is unchanged, so the refusal comes from the amount alone, which must
  // be what is owed.
  await refused(wu(getScanOrder, { ...scan, payAmount: 1 }), '支付信息已变化，请重新发起支付')
  await refused(wu(getServiceInvoiceDetail, { id: paymentOf(2, orderId)!.id }), /未支付或已退款，不能开票/)
})

test('a transfer settles no more than it has brought, no less than a cent, and nothing that is paid or called off', async () => {
  const { id: paymentId, cents, linkBusiNo } = paymentOf(2, demoSaleId('offline'))!
  const { id, statementCode } = strangersFlow()
  const check = () => wu(batchTradeValid, { ...papers, statementCode, paymentOrderIdList: [paymentId] })
  // The transfer is a single cent short and is refused. With the exact sum it passes, so equal
  // amounts are enough.
  bankFlows.update(id, { cents: cents - 1 })
  await refused(check(), '所选订单的待解款金额超过了流水的可用金额')
  bankFlows.update(id, { cents })
  await check()

  // A negative sum and a tenth of a cent are both refused as amounts, before anything is booked.
  for (const withdrawalAmount of [-1, 0.001])
    await refused(settle(paymentId, { withdrawalAmount }), '金额输入有误')
  await refused(settle(paymentOf(2, demoSaleId('paid'))!.id), '该支付单已支付或已取消')
  // From here on the payment is called off, and settling, checking and posting it must each be
  // refused.
  await wu(submitCancelPayment, { id: paymentId })
  await refused(settle(paymentId), '该支付单已支付或已取消')
  await refused(check(), `订单 ${linkBusiNo} 已支付或已取消`)
  await refused(wu(putOffLineVoice, { id: paymentId }), '只有未取消的线下支付单可以过账')
})

test('headquarters, which reads a payment, can show its code, too', async () => {
  const headquarters = person(cast.headquarters)
  const payment = { busiId: demoSaleId('byCode'), busiType: 'TERMINAL_SELL_PAGE' } as const
  // Both must get the same link, not merely some link. The salesperson in the next line has no
  // access to the payment and gets none.
  expect(await headquarters(getShareInfo, payment)).toBe(await wu(getShareInfo, payment))
  await expect(person(cast.salesperson)(getShareInfo, payment)).rejects.toBeTruthy()
})

test('a coupon that changes its model keeps its truck', async () => {
  const { truckVin: vin } = serviceOrders.get(demoOrderId('maintenance'))!
  const itemList = [{ ...coupon, quantity: 2 }]
  const id = await orderCoupons({ itemList })
  const issued = async () =>
    (await wu(getActiveOrderDetail, { id })).couponOrderItemDTOList[0].couponIssueDTOList
  // Binds the second coupon and leaves the first free, so the test would notice if the truck moved
  // to another place in the list.
  await wu(bindOrderByVin, { vin, issueCode: (await issued())[1].issueCode })
  const before = await issued()
  await orderCoupons({ id, itemList: [{ ...itemList[0], vehicleType: 'MIXER' }] })
  // Just the model may differ. Codes, trucks and order of the coupons stay as they were before the
  // edit.
  expect(await issued()).toEqual(before.map(one => ({ ...one, vehicleType: 'MIXER' })))
})

test('a further signature takes no earlier one away', async () => {
  const orderId = demoSaleId('paid')
  const photos = [demoPhoto('司机签字'), demoPhoto('车队长签字')]
  // Signs twice with one photo each. The second call sends just the new photo, and the server must
  // add it to the first.
  for (const photo of photos) await wu(api.terminalOrderSign, { orderId, signImages: [photo] })
  expect(sales.get(orderId)!.signImages).toEqual(photos)
})

test('whoever a decision was handed on to can read what it is about, also afterwards', async () => {
  const chen = person(cast.salesperson)
  const sale = sales.find(one => one.auditStatus === api.audit.waiting)!
  const sold = await wu(api.saveTerminalOrder, request())
  await submit(sold)
  await pay(2, sold)
  await saveReturn(sold, { materialId: 1, quantity: 1 }, 'COMMIT')
  // The return was made just above, so it is the last in the collection.
  const { id: returnId } = returns.all().at(-1)!
  const { statementCode } = strangersFlow()
  await settle(paymentOf(2, demoSaleId('offline'))!.id)
  // Pairs the title of an approval with a page about its subject. Some titles appear twice, as the
  // head and the parts of an order are read by separate calls.
  const pages: [title: string, load: () => Promise<unknown>][] = [
    [`终端销售 ${sale.orderNo}`, () => chen(api.terminalSellParts, { orderId: sale.id, ...api.allLines })],
    [`终端销售 ${sale.orderNo}`, () => chen(api.terminalOrderDetail, { orderId: sale.id })],
    ['终端销售退货', () => chen(api.terminalReturnOrderDetail, { orderId: returnId, qryType: 'OTHER' })],
    [
      '终端销售退货',
      () => chen(api.terminalReturnSellParts, { orderId: returnId, qryType: 'OTHER', ...api.allLines }),
    ],
    ['三方付款', () => chen(getPaymentRecordDetail, { statementCode })],
  ]
  // Before the hand-over, none of the pages may be readable, or the later checks would prove
  // nothing.
  for (const [, load] of pages) await refused(load(), /不存在/)
  const targetDomainAccount = chen.member.domainAccount
  // A set gives each title once, since a request can be handed on a single time here even if two
  // pages belong to it.
  for (const title of new Set(pages.map(([one]) => one)))
    decideApproval(title, 'transfer', { targetDomainAccount })
  for (const [, load] of pages) await load()
  for (const title of new Set(pages.map(([one]) => one))) decideApproval(title)
  // After the decision the request no longer waits for him, and he can still read what it was
  // about.
  for (const [, load] of pages) await load()
})
