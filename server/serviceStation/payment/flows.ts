import dayjs from 'dayjs'
import { sumBy } from 'es-toolkit'
import {
  busiTypes,
  paymentStatuses,
  payWays,
  voucherChecks,
  type PaymentVoucherForm,
} from '@/api/serviceStation/payment'
import { readAlike } from '@/utils/format'
import { approvalKind } from '@server/core/approvals'
import { at, cast } from '@server/core/cast'
import { now, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { demoPhoto, requireFile } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import type { Call } from '@server/core/serve'
import { refusalsIn } from '@server/office/todos'
import { reviewerId } from '@server/stations/headquarters'
import { demoCustomer, stationCustomers } from '../customers'
import { toCents, toYuan } from '../cents'
import { bookMoney, correctPayWay, owed, paymentOrders, refuseUnlessOpen, type PaymentOrder } from '.'
import { demoStations } from '../serviceOrder/cast'
import { demoSaleId } from '../terminalSales/cast'

/** A transfer that has reached a station's account. */
export interface BankFlow {
  orgId: number
  statementCode: string
  /** The payer's name and account. */
  bankAccountName: string
  bankAccountNo: string
  transDate: string
  cents: number
  postScript: string
}

export function newFlow(flow: Omit<BankFlow, 'statementCode' | 'transDate'>, daysAgo = 0): BankFlow {
  const day = dayjs(now()).subtract(daysAgo, 'day')
  return { ...flow, statementCode: orderNumber('LS', day), transDate: day.format('YYYY-MM-DD') }
}

/** The demo payment of a station that a transfer has paid. */
const demoPaidPayment = (orgId: number) =>
  paymentOrders.only({ orgId, busiType: busiTypes.sale, linkBusiId: demoSaleId('paidBefore', orgId) })

export const bankFlows = collection<BankFlow>('bankFlows', () =>
  demoStations.flatMap(orgId => {
    const paid = demoPaidPayment(orgId)
    const transfers: [payer: string, account: string, yuan: number, postScript: string, daysAgo: number][] = [
      [paid.customer.customerName, '6222020200001234', toYuan(paid.cents), '配件货款', 3],
      ['陈国强', '6217001540009876', 8000, '代付配件款', 3],
      [demoCustomer(orgId, 'fleet').customerName, '6222020200005678', 12_000, '配件货款', 2],
      ['恒远物流有限公司', '6222020200001234', 300, '维修费', 0],
      ['恒远物流有限公司', '6222020200001234', 2000, '维修费', 0],
    ]
    return transfers.map(([bankAccountName, bankAccountNo, yuan, postScript, daysAgo]) =>
      newFlow({ orgId, bankAccountName, bankAccountNo, cents: toCents(yuan), postScript }, daysAgo),
    )
  }),
)

/** The part of a transfer that was taken for a payment order. */
export interface Settlement {
  flowId: number
  paymentOrderId: number
  cents: number
  voucherUrls: string[]
  /** If somebody else pays for the customer: his letter. The money is then reserved until the factory decides. */
  letterUrl?: string
  approvalId?: number
  state: 'waiting' | 'booked' | 'rejected'
  remark?: string
  memberId: number
  time: string
}

export const settlements = collection<Settlement>('settlements', () =>
  demoStations.map(orgId => {
    const { id, cents, createTime } = demoPaidPayment(orgId)
    return {
      flowId: bankFlows.demo(flow => flow.orgId === orgId)[0].id,
      paymentOrderId: id,
      cents,
      voucherUrls: [demoPhoto('银行转账电子回单')],
      state: 'booked',
      memberId: at(cast.stationManager, { id: orgId }).memberId,
      time: createTime,
    }
  }),
)
/** The settlements that match, without refused ones. */
export const validSettlements = (matches: (one: Settlement) => boolean) =>
  settlements.all(one => one.state !== 'rejected' && matches(one))

/** The cents of a transfer that no payment has taken yet. */
export const leftOf = (flow: Stored<BankFlow>) =>
  flow.cents -
  sumBy(
    validSettlements(one => one.flowId === flow.id),
    one => one.cents,
  )

/** The payment whose order the payer has named with his transfer, if any. */
const paymentNamedIn = ({ orgId, postScript }: BankFlow) =>
  paymentOrders.where('orgId', orgId).find(one => postScript.includes(one.linkBusiNo))

/**
 * Whether a transfer may pay this order: it names the order, or names none and comes from a payer with the name of this
 * customer alone.
 */
function isMeantFor({ orgId, linkBusiNo, customer }: PaymentOrder, flow: BankFlow) {
  const { crmNo, customerName } = customer
  if (flow.orgId !== orgId || !readAlike(customerName, flow.bankAccountName)) return false
  const named = paymentNamedIn(flow)
  if (named) return named.linkBusiNo === linkBusiNo
  return !stationCustomers
    .where('orgId', orgId)
    .find(one => readAlike(one.customerName, customerName) && one.crmNo !== crmNo)
}

/** The customer's own transfers of which something is left. */
export const unusedFlowsOf = (payment: PaymentOrder) =>
  bankFlows.all(flow => isMeantFor(payment, flow) && leftOf(flow) > 0)

/** Reserves cents of a payment for a settlement that waits for its approval, or frees them if negative. */
function reserve(paymentOrderId: number, cents: number) {
  const { heldCents = 0 } = paymentOrders.get(paymentOrderId)!
  return paymentOrders.update(paymentOrderId, { heldCents: heldCents + cents })
}

/** Makes "transfer" the pay way of a payment that was wholly paid by transfers. */
function correctToTransfer(payment: Stored<PaymentOrder>) {
  const booked = settlements.where('paymentOrderId', payment.id).filter(one => one.state === 'booked')
  correctPayWay(
    payment,
    payWays.transfer,
    sumBy(booked, one => one.cents),
  )
}

/** Books money for a payment that was settled by hand. If it was to be paid offline, it keeps that way of payment. */
function bookSettlement(payment: Stored<PaymentOrder>, cents: number) {
  const booked = bookMoney(payment, cents)
  if (payment.payWay !== payWays.offline) correctToTransfer(payment)
  return booked
}

/** What follows when the factory decides about a payment by somebody else, for which there is a letter. */
const letterRequests = approvalKind<{ id: number }>('三方付款审批', ({ data }, outcome) => {
  const state = outcome === 'passed' ? 'booked' : 'rejected'
  const { paymentOrderId, cents } = settlements.update(data.id, { state })
  const payment = reserve(paymentOrderId, -cents)
  if (state === 'booked') bookSettlement(payment, cents)
})

/** Whether a settlement has to be corrected: it was the last, it was refused, and nothing else covers the sum. */
const needsCorrection = ({ id, paymentOrderId }: Stored<Settlement>) => {
  const payment = paymentOrders.get(paymentOrderId)!
  const last = settlements
    .where('paymentOrderId', paymentOrderId)
    .findLast(({ state }) => state === 'rejected')
  return (
    last?.id === id &&
    payment.status === paymentStatuses.unpaid &&
    payment.payWay === payWays.offline &&
    owed(payment) > 0
  )
}
refusalsIn(
  settlements,
  one => needsCorrection(one) && one.approvalId,
  ({ paymentOrderId }) => {
    const { linkBusiId, busiType } = paymentOrders.get(paymentOrderId)!
    return `/serviceStation/terminalSales/receiptVoucher/create?orderId=${linkBusiId}&busiType=${busiType}`
  },
)

type Papers = Pick<Settlement, 'voucherUrls' | 'letterUrl' | 'remark'>

/**
 * Takes money from a transfer for a payment: as much as the transfer still has and the payment needs, or at most
 * `wished` cents. With a letter, this waits for an approval. Returns the cents.
 */
export function settle(
  payment: Stored<PaymentOrder>,
  flow: Stored<BankFlow>,
  papers: Papers,
  { member }: Call,
  wished = Infinity,
) {
  refuseUnlessOpen(payment)
  refuseUnless(owed(payment), '该支付单的解款正在审批中')
  refuseUnless(leftOf(flow), '该笔银行流水已用完')
  refuseUnless(wished > 0, '金额输入有误')
  const cents = Math.min(wished, leftOf(flow), owed(payment))
  const { id, state } = settlements.insert({
    ...papers,
    flowId: flow.id,
    paymentOrderId: payment.id,
    cents,
    state: papers.letterUrl ? 'waiting' : 'booked',
    memberId: member.id,
    time: nowText(),
  })
  if (state === 'booked') return bookSettlement(payment, cents)

  reserve(payment.id, cents)
  const approval = letterRequests.start({
    title: `三方付款 ${payment.linkBusiNo} ${payment.customer.customerName}`,
    applicant: member,
    steps: { 厂家审批: [reviewerId()] },
    data: { id },
    appUrl: `/serviceStation/terminalSales/receiptVoucher/paymentRecordDetail?statementCode=${flow.statementCode}`,
  })
  settlements.update(id, { approvalId: approval.id })
  return cents
}

/** Books the customer's own transfer that a voucher names. Returns the booked amount in yuan. */
export function bookVoucher(payment: Stored<PaymentOrder>, voucher: PaymentVoucherForm, call: Call) {
  const voucherUrls = voucher.attachUrlList.map(({ url }) => url)
  refuseWrong(voucherChecks(voucher))
  voucherUrls.forEach(requireFile)
  const flows = bankFlows.all(
    flow =>
      flow.orgId === payment.orgId &&
      readAlike(voucher.bankAccountName, flow.bankAccountName) &&
      flow.bankAccountNo === voucher.bankAccountNo.replace(/\s/g, '') &&
      voucher.transDate.startsWith(flow.transDate) &&
      flow.cents === toCents(voucher.transAmt),
  )
  refuseUnless(flows.length, '未查询到对应的银行流水，请核对凭证信息')
  refuseUnless(
    payment.customer.customerName === flows[0].bankAccountName,
    '付款户名与客户不一致，请改用线下支付并上传三方付款函',
  )
  const booked = settle(payment, flows.find(leftOf) ?? flows[0], { voucherUrls }, call)
  correctToTransfer(payment)
  return toYuan(booked)
}
