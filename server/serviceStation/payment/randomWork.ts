/*
 * Describes random actions on payments and the rules that have to hold after them, in whatever
 * order they ran. The steps pick a fitting record with the dice and act as the customer, as the
 * manager of the station that collects or, for credit, as the manager of the buyer. The rules work
 * out sums again from orders, settlements, bank flows and wallet trades and compare them with what
 * the payments store. A step that books money in one place and forgets the other therefore breaks
 * a rule.
 */
import { pick, sum, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import * as invoicing from '@/api/serviceStation/invoice'
import * as api from '@/api/serviceStation/payment'
import { saveReceiptVoucher } from '@/api/serviceStation/receiptVoucher'
import { demoPassword } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { trades, wallets } from '@server/office/wallet'
import {
  expectEqual,
  requestIn,
  staysSame,
  waitsWhileAsked,
  type Dice,
  type RandomWork,
} from '@server/randomWork'
import { lastPin } from '@server/testing'
import { password } from '@/utils/encrypt'
import { couponOrders, totalOf } from '../activeOrder'
import { toYuan } from '../cents'
import { serviceOrders } from '../serviceOrder'
import { owedCents } from '../serviceOrder/costLines'
import { payableOf, sales } from '../terminalSales/sales'
import { payAsCustomer, managerOf } from '../testing'
import { bankFlows, leftOf, settlements } from './flows'
import { invoices } from './invoicing'
import { buyerOf, owed, paymentOrders } from '.'

const { busiTypes, paymentStatuses, payWays } = api

/**
 * Picks by status alone, so part or all of the payment's sum may already be held for approval.
 */
const someUnpaid = ({ oneOf }: Dice) => oneOf(paymentOrders.all(one => one.status === paymentStatuses.unpaid))
const contact = { address: '物流园路1号', bank: '岚川银行', bankAccount: '62', email: 'a@b.cn' }
const proof = { voucherFileUrl: demoPhoto('凭证'), thirdFileUrl: demoPhoto('付款函'), remark: '' }

export const randomWork: RandomWork = {
  steps: {
    'pay by code': dice => payAsCustomer(someUnpaid(dice).tradeNo),
    'transfer money': dice => {
      const { tradeNo, customer } = someUnpaid(dice)
      // The amount has nothing to do with the debt, so a transfer may fall short of it or exceed
      // it.
      return payAsCustomer(tradeNo, { payer: customer.customerName, amount: String(dice.upTo(400)) })
    },
    'confirm a payment'(dice) {
      const { orgId, linkBusiId: busiId, busiType } = someUnpaid(dice)
      return managerOf(orgId)(api.submitPayInfo, { busiId, busiType })
    },
    'settle a payment'(dice) {
      const { id: paymentOrderId, orgId } = someUnpaid(dice)
      // Any flow of the station with money left will do, even one from another customer. Its name
      // then differs from that of the payment's customer, which is how settlements with a letter
      // come about.
      const { statementCode } = dice.oneOf(bankFlows.all(one => one.orgId === orgId && leftOf(one) > 0))
      return managerOf(orgId)(saveReceiptVoucher, { ...proof, paymentOrderId, statementCode })
    },
    'send the voucher of a transfer'(dice) {
      const { id: paymentOrderId, orgId } = someUnpaid(dice)
      // `cents` is the whole sum of the transfer, not what is left of it, as a bank's voucher
      // would show it.
      const { cents, ...flow } = dice.oneOf(bankFlows.all(one => one.orgId === orgId && leftOf(one) > 0))
      return managerOf(orgId)(api.addPaymentVoucher, {
        ...pick(flow, ['bankAccountName', 'bankAccountNo', 'transDate']),
        paymentOrderId,
        transAmt: String(toYuan(cents)),
        attachUrlList: [{ url: demoPhoto('凭证'), urlKey: '' }],
        voucherUrl: '',
      })
    },
    'change the pay way of a payment'(dice) {
      const { orgId, linkBusiId: busiId, busiType } = someUnpaid(dice)
      // The draw may hit the way the payment already has.
      const payWay = dice.oneOf(Object.values(payWays))
      return managerOf(orgId)(api.changePaymentWay, { busiId, busiType, payWay })
    },
    async 'pay on credit'(dice) {
      const payment = dice.oneOf(
        paymentOrders.all(one => one.status === paymentStatuses.unpaid && one.payWay === payWays.onCredit),
      )
      // Credit is the buyer's, so his manager acts here and not the seller's.
      const buyer = managerOf(buyerOf(payment)!)
      const { linkBusiId: busiId, busiType } = payment
      // The calls build on one another. The business number goes into each later call, the
      // verification code has to be requested before `lastPin` can look it up, and the trade data
      // is handed back unchanged with the confirmation.
      const attempt = {
        busiSn: await buyer(api.getBusinessNo, { busiId, busiType }),
        payChannel: 'CREDIT' as const,
      }
      const tradeDataWithSign = await buyer(api.getPayInfoBySerial, attempt)
      const { data: phone = '' } = await buyer(api.getPayChannelMobile, attempt)
      await buyer(api.getVerificationCode, attempt)
      return buyer(api.confirmCreditPay, {
        ...attempt,
        tradeDataWithSign,
        smsCode: await lastPin(phone),
        password: await password.MD5(demoPassword),
      })
    },
    'cancel a payment'(dice) {
      const { id, orgId } = someUnpaid(dice)
      return managerOf(orgId)(api.submitCancelPayment, { id })
    },
    async 'ask for an invoice'(dice) {
      const { id, orgId, payWay } = dice.oneOf(
        paymentOrders.all(one => one.status === paymentStatuses.paid || one.payWay === payWays.offline),
      )
      const who = managerOf(orgId)
      // For a pay way that is 0 or missing, the offline voucher goes in before the invoice form is
      // read.
      if (!payWay) await who(invoicing.putOffLineVoice, { id })
      const form = await who(invoicing.getServiceInvoiceDetail, { id })
      return who(invoicing.createServiceInvoice, { ...form, ...contact, orderId: id })
    },
    async 'ask for one invoice of several payments'(dice) {
      const paid = paymentOrders.all(one => one.status === paymentStatuses.paid)
      const { id, orgId, customer } = dice.oneOf(paid)
      // Limited to the same customer and the same station. The first payment is among these too,
      // so its id can come up again: a customer with a single paid payment sends the same id three
      // times, which tries out duplicates.
      const others = paid.filter(one => one.customer.crmNo === customer.crmNo && one.orgId === orgId)
      const who = managerOf(orgId)
      const form = await who(invoicing.getServiceInvoiceDetail, { id })
      return who(invoicing.batchInvoice, {
        ...form,
        ...contact,
        orderIds: [id, dice.oneOf(others).id, dice.oneOf(others).id],
      })
    },
    'issue an invoice again'(dice) {
      const { id: batchRecordId, orgId } = dice.oneOf(
        invoices.all(one => one.status === invoicing.invoiceStatuses.failed),
      )
      return managerOf(orgId)(invoicing.recreateInvoice, { batchRecordId })
    },
  },

  todos: {
    // The to-do carries the payment's order number. Asking for the business number is the first
    // call of paying on credit.
    授信支付({ bizNo: orderNo }, who) {
      const { linkBusiId: busiId, busiType } = paymentOrders.only({ orderNo })
      return who(api.getBusinessNo, { busiId, busiType })
    },
    // A refused letter is a to-do only while its payment is owed.
    三方付款审批: ({ bizNo }) =>
      owed(paymentOrders.get(settlements.only({ approvalId: requestIn(bizNo) }).paymentOrderId)!) > 0,
  },

  rules: {
    "somebody else's payment is held while its request waits": waitsWhileAsked(
      settlements,
      'approvalId',
      one => one.state === 'waiting',
    ),
    'paid and owed make up what is charged': () => () => {
      // Cancelled payments are left out, since their order may since have been charged by another
      // one.
      for (const payment of paymentOrders.all(one => one.status !== paymentStatuses.cancelled)) {
        const { id, busiType, linkBusiId, cents, paidCents, heldCents = 0, status } = payment
        const settled = (state: string) =>
          sumBy(
            settlements.all(one => one.paymentOrderId === id && one.state === state),
            one => one.cents,
          )
        // These are functions so that just the one for the payment's type runs. The others would
        // look for the id among the wrong orders and fail on the missing record.
        const charged = {
          [busiTypes.costs]: () => owedCents(serviceOrders.get(linkBusiId)!),
          [busiTypes.sale]: () => payableOf(sales.get(linkBusiId)!),
          [busiTypes.coupons]: () => totalOf(couponOrders.get(linkBusiId)!),
        }
        expectEqual(charged[busiType](), cents, payment.linkBusiNo)
        expect(heldCents).toBe(settled('waiting'))
        // Not an equality, because paying by code books money without a settlement. Of 500
        // charged, 300 may come from a booked transfer and 200 by code: 500 is paid, 300 is
        // booked.
        expect(paidCents).toBeGreaterThanOrEqual(settled('booked'))
        expect(owed(payment)).toBeGreaterThanOrEqual(0)
        // Held money doesn't count as paid. With 500 charged, 200 paid and 300 held, nothing is
        // owed, yet the payment stays unpaid.
        expect(status === paymentStatuses.unpaid).toBe(paidCents < cents)
      }
      for (const flow of bankFlows.all()) expect(leftOf(flow)).toBeGreaterThanOrEqual(0)
    },
    'an order has one payment that stands': () => () => {
      const standing = paymentOrders.all(one => one.status !== paymentStatuses.cancelled)
      const charged = standing.map(one => `${one.busiType} ${one.linkBusiId}`)
      // Duplicates collapse in the set, so equal sizes mean that no order is charged twice.
      expect(new Set(charged).size).toBe(charged.length)
    },
    'credit follows its trades': staysSame(() =>
      wallets.all().map(({ orgId, balances }) =>
        Math.round(
          100 * (balances.CREDIT ?? 0) -
            100 *
              sumBy(
                trades.all(one => one.orgId === orgId && one.accountType === 'CREDIT'),
                one => one.payAmount,
              ),
        ),
      ),
    ),
    'what is paid on credit stands in the wallet, less what was refunded': () => () => {
      for (const { linkBusiNo, creditCents = 0, refundedCents = 0 } of paymentOrders.all(one =>
        Boolean(one.creditCents),
      )) {
        // A trade is matched by the order number at the end of its remark. What is drawn has a
        // negative `payAmount` in yuan, so the factor turns it into positive cents and a refund
        // into negative ones.
        const drawn = trades.all(one => one.remark.endsWith(linkBusiNo)).map(one => -100 * one.payAmount)
        // Refunds count against the credit part up to its full sum. Of 50000 cents on credit, a
        // refund of 20000 leaves 30000, and one of 60000 leaves 0.
        expectEqual(Math.round(sum(drawn)), creditCents - Math.min(creditCents, refundedCents), linkBusiNo)
      }
    },
  },
}
