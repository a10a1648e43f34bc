/*
 * Serves a cash desk page for one payment, found by its trade number, and a development page that
 * leads there. A GET shows the payment; a POST pays it by code or, if a payer's name is sent,
 * enters a transfer among the station's bank flows. The transfer leaves the payment as it is: the
 * money counts once the flow is settled against it. After a POST the payment is read again, so
 * that the page shows its new state.
 */
import { isTransferAmount, paymentStatuses, payWays } from '@/api/serviceStation/payment'
import { fixed } from '@/utils/money'
import { transaction, type Stored } from '@server/core/database'
import { developmentRoute } from '@server/core/development'
import { stationDictionaries } from '@server/core/dictionaries'
import { html, htmlPage } from '@server/core/html'
import { refuseUnless } from '@server/core/refusal'
import { route } from '@server/core/serve'
import { toCents, toYuan } from '../cents'
import { bookMoney, kindOf, correctPayWay, owed, payeeOf, paymentOrders, type PaymentOrder } from '.'
import { bankFlows, newFlow } from './flows'

// Plays the payer's side after he has scanned a code: the order, his payment app and his bank.

const payersAccount = '6222020200009999'
const owedYuan = (payment: PaymentOrder) => fixed(toYuan(owed(payment)))

/** Pays by code, or with a payer's name by transfer. Returns the bank's message to the payer, if any. */
function pay(payment: Stored<PaymentOrder>, { payer, amount }: Record<string, unknown>) {
  // A page left open after the payment was paid or cancelled changes nothing when it is sent.
  if (payment.status !== paymentStatuses.unpaid) return
  // `bookMoney` runs first, being an argument of `correctPayWay`. `void` drops the result, so the
  // page shows no note.
  if (payer === undefined)
    return void correctPayWay(payment, payWays.byCode, bookMoney(payment, owed(payment)))
  const bankAccountName = String(payer).trim()
  // Going through a number evens out the spelling: "12.50" becomes "12.5". A missing or unreadable
  // amount becomes "NaN", which is left to `isTransferAmount` to judge.
  const yuan = String(Number(amount))
  if (!bankAccountName || !isTransferAmount(yuan)) return '请填写付款户名和正确的金额'
  const { orgId, linkBusiNo: postScript } = payment
  // The payer's name is taken as typed. If it differs from the customer's, settling this flow
  // later asks for a letter from the third party.
  const flow = bankFlows.insert(
    newFlow({ orgId, bankAccountName, bankAccountNo: payersAccount, cents: toCents(yuan), postScript }),
  )
  return `已从账户 ${payersAccount} 转出 ${yuan} 元，流水号 ${flow.statementCode}`
}

function paymentPage(payment: Stored<PaymentOrder>, note?: string) {
  const { status, orgId, linkBusiId, linkBusiNo, customer } = payment
  const { materialList = [] } = kindOf(payment).describe(linkBusiId)
  const amount = owedYuan(payment)
  // Neither form has an action, so both post back to the page's own address. `pay` tells them
  // apart by the `payer` field, which the first one lacks.
  const actions = html`<form method="post"><button>支付 ￥${amount}</button></form>
    <form method="post">
      <h2>或通过银行汇款</h2>
      <input name="payer" aria-label="付款户名" value="${customer.customerName}" />
      <input name="amount" aria-label="金额" inputmode="decimal" value="${amount}" />
      <button>转账</button>
    </form>`
  return htmlPage(
    '收银台',
    html`<p>${payeeOf(orgId).accountName}<br /><small>${linkBusiNo}</small></p>
      ${materialList.map(line => html`<p>${line.materialName} × ${line.sellQuantity}</p>`)}
      ${note && html`<article>${note}</article>`}
      ${status === paymentStatuses.unpaid ? actions : html`<p>${stationDictionaries.textOf('payment_order_status', status)}</p>`}`,
  )
}

for (const method of ['get', 'post'] as const)
  route(method, 'share/web/pay/{tradeNo}', async http => {
    const form = method === 'post' && (await http.req.parseBody())
    const payment = paymentOrders.find(one => one.tradeNo === http.req.param('tradeNo'))
    refuseUnless(payment, '支付单不存在', 404)
    // The changes of one POST run in a single transaction. A GET has no form and skips it.
    const note = form ? transaction(() => pay(payment, form)) : undefined
    return http.html(paymentPage(paymentOrders.get(payment.id)!, note))
  })

const entryOf = (payment: PaymentOrder) =>
  html`<article>
    <h2>${payment.customer.customerName} ￥${owedYuan(payment)}</h2>
    <p>
      <small>${payeeOf(payment.orgId).accountName} · ${payment.linkBusiNo} · ${payment.createTime}</small>
    </p>
    <p><a href="../share/web/pay/${payment.tradeNo}">以客户身份支付</a></p>
  </article>`

// All open payments, for whoever has no second phone to scan their codes with.
developmentRoute('payments', http => {
  // An unpaid payment can owe nothing while its remaining sum is held for approval. It is left
  // out, as there is nothing to pay.
  const open = paymentOrders.all(one => one.status === paymentStatuses.unpaid && owed(one) > 0).toReversed()
  return http.html(htmlPage('待支付', open.length ? open.map(entryOf) : '没有待支付的订单'))
})
