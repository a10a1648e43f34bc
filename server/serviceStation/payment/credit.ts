import { randomInt } from 'node:crypto'
import { isEqual, omit } from 'es-toolkit'
import { serviceStaff, stationManagers } from '@/api/audience'
import * as api from '@/api/serviceStation/payment'
import { maskPhone } from '@/utils/format'
import { sendText } from '@server/core/outbox'
import { organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { digest } from '@server/core/secret'
import { serve, type Call } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'
import { isOneOf } from '@server/core/standing'
import { checkSecret } from '@server/core/wrongSecrets'
import { todosAbout } from '@server/office/todos'
import { creditPhoneOf, isPayPassword, moveCredit } from '@server/office/wallet'
import { toYuan } from '../cents'
import { bookMoney, buyerOf, owed, paymentOf, paymentOrders, refuseUnlessOpen, type PaymentOrder } from '.'
import { scanFormOf } from './byCode'

/** Payments as the organisation sees them that has to pay. */
const ourDebts = visible(paymentOrders, '支付单', (payment, { org }) => buyerOf(payment) === org.id)

const isOnCredit = ({ payWay }: PaymentOrder) => payWay === api.payWays.onCredit

/** Payments on credit are to-dos of the buyer, unless somebody else's transfer for the whole sum is being decided. */
todosAbout(paymentOrders, (payments, member) => {
  const isOpen = (one: PaymentOrder) => one.status === api.paymentStatuses.unpaid && owed(one) > 0
  const owing = payments.filter(one => isOnCredit(one) && isOpen(one) && buyerOf(one) === member.orgId)
  if (!owing.length || !isOneOf(stationManagers, member)) return []
  return owing.map(({ orderNo, orgId, linkBusiId, linkBusiNo, busiType, createTime }) => ({
    bizNo: orderNo,
    bizTypeDesc: '授信支付',
    title: `待支付：${organisations.get(orgId)!.name} ${linkBusiNo}`,
    appUrl: `/serviceStation/partsOrder/detail?orderId=${linkBusiId}&busiType=${busiType}`,
    submitted: createTime,
  }))
})

/**
 * A payment on credit takes several calls, which share the serial of an attempt. Here are the payments' ids by serial.
 */
const attempts = shortLived<number>('creditAttempts', 30)
/**
 * The digests of the codes that were sent, by payment and sum. They don't belong to an attempt: a payer whose phone ends
 * the app while he reads the message begins a new one, and his code still holds.
 */
const smsCodes = shortLived<string>('creditCodes', 5)

/** A payment that the caller's organisation can pay on credit now. */
function needPayable(id: number | undefined, call: Call) {
  const payment = ourDebts(call).need(id)
  refuseUnlessOpen(payment)
  refuseUnless(isOnCredit(payment), '该订单不是授信支付')
  return payment
}

/** The payment of an attempt, what the app shows of it, and the key of its code. */
function needAttempt(busiSn: string, call: Call) {
  const id = attempts.get(busiSn)
  refuseUnless(id, '支付已超时，请重新发起支付')
  const payment = needPayable(id, call)
  const trade = { ...omit(scanFormOf(payment), ['merchantPubId']), busiSn }
  return { payment, trade, codeKey: `${payment.id}/${trade.payAmount}` }
}

serve(api.getBusinessNo, serviceStaff, ({ busiType, busiId }, call) =>
  attempts.issue(needPayable(paymentOf(busiType, busiId)?.id, call).id),
)
serve(api.getPayInfoBySerial, serviceStaff, ({ busiSn }, call) => needAttempt(busiSn, call).trade)
serve(api.getPayChannelMobile, serviceStaff, ({ busiSn }, call) => {
  needAttempt(busiSn, call)
  return { data: creditPhoneOf(call.org.id) }
})

serve(api.getVerificationCode, serviceStaff, ({ busiSn }, call) => {
  const { trade, codeKey } = needAttempt(busiSn, call)
  const phone = creditPhoneOf(call.org.id)
  const code = String(randomInt(100_000, 1_000_000))
  smsCodes.put(codeKey, digest(code))
  sendText(phone, `【Korvel】验证码 ${code}，用于授信支付 ${trade.payAmount} 元，5 分钟内有效。`)
  return { message: `验证码已发送至 ${maskPhone(phone)}` }
})

serve(api.confirmCreditPay, serviceStaff, ({ busiSn, smsCode, password, tradeDataWithSign }, call) => {
  const { payment, trade, codeKey } = needAttempt(busiSn, call)
  const orgId = call.org.id
  refuseUnless(isEqual(tradeDataWithSign, trade), '支付信息已变化，请重新发起支付')
  checkSecret(`credit code ${orgId}`, () => smsCodes.get(codeKey) === digest(smsCode), '验证码错误或已过期')
  checkSecret(`pay password ${orgId}`, () => isPayPassword(orgId, password), '支付密码错误')
  moveCredit(orgId, -toYuan(owed(payment)), `授信支付 ${payment.linkBusiNo}`, call.member.name)
  const creditCents = (payment.creditCents ?? 0) + bookMoney(payment, owed(payment))
  paymentOrders.update(payment.id, { creditCents })
  attempts.remove(busiSn)
  smsCodes.remove(codeKey)
})
