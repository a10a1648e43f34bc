/*
 * Shows a station its incoming bank transfers and settles them against payments, with the papers
 * that prove them. A request names a transfer by its statement code, which is looked up among the
 * caller's own flows before `papersFor` checks the papers and `settle` takes over. What is left of
 * a flow, as `leftOf` tells it, decides the state shown and limits what a batch may cover. The
 * batch request only checks and settles nothing. Uploads merely suggest a matching transfer, and
 * the last routes hand out a sample receipt and letter templates.
 */
import { pick, sumBy, uniq } from 'es-toolkit'
import { factoryService, serviceReaders, serviceStaff } from '@/api/audience'
import { paymentStatuses } from '@/api/serviceStation/payment'
import * as api from '@/api/serviceStation/receiptVoucher'
import { openTasks } from '@server/core/approvalFlow'
import { approvals } from '@server/core/approvals'
import type { Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { textDocument } from '@server/core/documents'
import { demoPhoto, requireFile, serveUpload } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { members, organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { isIn, route, serve } from '@server/core/serve'
import { stations } from '@server/stations/stations'
import { toCents, toYuan } from '../cents'
import { kindOf, ourPayments, owed, payeeOf, paymentOrders, type PaymentOrder } from '.'
import {
  bankFlows,
  leftOf,
  settle,
  settlements,
  validSettlements,
  unusedFlowsOf,
  type BankFlow,
  type Settlement,
} from './flows'

// The keys are the values `stateOf` returns and the ones the list is filtered by. They have to
// change together.
stationDictionaries.add({ PAY_ACCOUNTED: { NONE: '未解款', PART: '部分解款', ALL: '已解款' } })

/**
 * Settling looks flows up here, by the station's own id alone. The wider `seenFlows` is for
 * reading.
 */
const ourFlows = visible(bankFlows, '银行流水', (flow, { org }) => flow.orgId === org.id)
/** Transfers as the station sees them, and the factory, which approves settlements with a letter. */
const seenFlows = visible(
  bankFlows,
  '银行流水',
  (flow, call) => flow.orgId === call.org.id || isIn(factoryService, call),
  flow => settlements.all(one => one.flowId === flow.id).map(one => one.approvalId),
)
const hasCode = (code: string) => (flow: BankFlow) => flow.statementCode === code

function stateOf(flow: Stored<BankFlow>) {
  // Nothing left is tested first, as 0 would otherwise count as partly used. Of a transfer of 500,
  // 200 left gives PART and 500 left gives NONE.
  if (!leftOf(flow)) return 'ALL'
  return leftOf(flow) < flow.cents ? 'PART' : 'NONE'
}

/**
 * The names change sides here. The flow's own `bankAccountName` and `bankAccountNo` belong to the
 * payer and go out with the prefix `op`, while the unprefixed fields of the reply hold the
 * station's account.
 */
function shownFlow(flow: Stored<BankFlow>): api.PaymentRecord {
  const payee = payeeOf(flow.orgId)
  return {
    id: flow.id,
    statementCode: flow.statementCode,
    statementDate: flow.transDate,
    statementTypeDesc: '转入',
    statementAmount: toYuan(flow.cents),
    availableAmount: toYuan(leftOf(flow)),
    accountingStatus: stationDictionaries.textOf('PAY_ACCOUNTED', stateOf(flow))!,
    opBankAccountName: flow.bankAccountName,
    opBankAccountNo: flow.bankAccountNo,
    opBankName: '岚川商业银行',
    bankAccountName: payee.accountName,
    bankAccountNo: payee.accountNo,
    bankName: payee.bank,
    postScript: flow.postScript,
  }
}

function shownTrade(settlement: Settlement): api.TradeRecord {
  const payment = paymentOrders.get(settlement.paymentOrderId)!
  // Some details come from the order behind the payment. If its description has no creation time,
  // the payment's own is shown.
  const order = kindOf(payment).describe(payment.linkBusiId)
  return {
    busiNo: payment.linkBusiNo,
    busiTypeName: order.typeName,
    ...pick(payment.customer, ['customerName', 'crmNo']),
    contactPhone: order.contactPhone,
    franchiseeName: organisations.get(payment.orgId)!.name,
    regionName: stations.get(payment.orgId)?.provinceName,
    busiCreatorName: order.creatorName,
    busiCreateTime: order.createTime ?? payment.createTime,
    tradeAmount: toYuan(settlement.cents),
    tradeCreatorName: members.get(settlement.memberId)?.name,
    tradeCreateTime: settlement.time,
    remark: settlement.remark ?? '',
    voucherFileUrl: settlement.voucherUrls[0],
    thirdFileUrl: settlement.letterUrl,
    auditId: settlement.approvalId,
  }
}

serve(
  api.getPaymentRecordList,
  serviceStaff,
  ({ opBankAccountName, beginDate, endDate, status, ...page }, call) => {
    // Both dates are inclusive, and a missing one leaves that end open. `status` is compared with
    // the key, not with the text shown for it.
    const found = ourFlows(call).all(
      flow =>
        finds(opBankAccountName, flow.bankAccountName) &&
        (!beginDate || flow.transDate >= beginDate) &&
        (!endDate || flow.transDate <= endDate) &&
        (!status || stateOf(flow) === status),
    )
    return pageOf(found.toReversed(), page, shownFlow)
  },
)

serve(api.getPaymentRecordDetail, serviceReaders, ({ statementCode }, call) => {
  // Besides the station and the factory, the approvals of the flow's settlements can open it for
  // reading, which is why `seenFlows` hands over their ids.
  const flow = seenFlows.readableBy(call).need(hasCode(statementCode))
  return {
    tansInfo: shownFlow(flow),
    tradeList: validSettlements(one => one.flowId === flow.id).map(shownTrade),
  }
})

serve(api.getReceiptPaymentInfo, serviceStaff, ({ paymentOrderId }, call) => {
  // Looking up the payment first keeps the settlements of other stations' payments out of reach.
  const { id } = ourPayments(call).need(paymentOrderId)
  const last = settlements.where('paymentOrderId', id).at(-1)
  // The papers of a booked settlement aren't loaded: they would be sent again for the next transfer.
  if (!last || last.state === 'booked') return {}
  // From here on the state is `waiting` or `rejected`, the two the texts below cover. Without an
  // approval the names of the current approvers stay undefined.
  const approval = approvals.get(last.approvalId)
  return {
    voucherUrl: last.voucherUrls[0],
    thirdUrl: last.letterUrl,
    auditStatus: last.state,
    auditStatusDesc: { waiting: '审批中', rejected: '已驳回' }[last.state],
    currentAuditUserName:
      approval &&
      openTasks(approval)
        .map(task => task.name)
        .join('、'),
    flowTradeDetail: { tansInfo: shownFlow(bankFlows.get(last.flowId)!) },
  }
})

/** The papers of a settlement. A letter counts only if somebody else pays. */
function papersFor(
  payment: PaymentOrder,
  flow: BankFlow,
  { voucherFileUrl, thirdFileUrl, remark }: api.Proof,
) {
  // The names are compared exactly, so even an extra space makes it somebody else's transfer.
  const isProxy = payment.customer.customerName !== flow.bankAccountName
  refuseUnless(voucherFileUrl, '请上传支付凭证')
  requireFile(voucherFileUrl)
  refuseUnless(!isProxy || thirdFileUrl, '请上传三方付款函')
  // A letter sent along with the customer's own transfer is neither checked nor kept.
  if (isProxy) requireFile(thirdFileUrl)
  return { voucherUrls: [voucherFileUrl], letterUrl: isProxy ? thirdFileUrl : undefined, remark }
}

serve(api.saveReceiptVoucher, serviceStaff, ({ paymentOrderId, withdrawalAmount, ...proof }, call) => {
  const payment = ourPayments(call).need(paymentOrderId)
  const flow = ourFlows(call).need(hasCode(proof.statementCode))
  // A missing amount stays undefined, so that `settle` can tell it from a wish for 0.
  const wished = withdrawalAmount === undefined ? undefined : toCents(withdrawalAmount)
  // The papers are checked while the arguments are worked out, so a refusal comes before anything
  // is settled.
  settle(payment, flow, papersFor(payment, flow, proof), call, wished)
})

serve(api.batchTradeValid, serviceStaff, ({ paymentOrderIdList, ...proof }, call) => {
  const flow = ourFlows(call).need(hasCode(proof.statementCode))
  // An id sent twice would otherwise count its debt twice in the sum below.
  const payments = uniq(paymentOrderIdList).map(id => ourPayments(call).need(id))
  refuseUnless(payments.length, '请至少选择一个订单')
  for (const payment of payments) {
    refuseUnless(payment.status === paymentStatuses.unpaid, `订单 ${payment.linkBusiNo} 已支付或已取消`)
    // The payment is known to be unpaid here, so owing nothing means that the rest is held for
    // approval.
    refuseUnless(owed(payment), `订单 ${payment.linkBusiNo} 的解款正在审批中`)
    // Called for its refusals alone. The payments may have different customers, so one may need a
    // letter where another doesn't.
    papersFor(payment, flow, proof)
  }
  // Together the debts may use up the flow exactly. Debts of 300 and 250 are refused with 500
  // left, though each would fit alone.
  refuseUnless(sumBy(payments, owed) <= leftOf(flow), '所选订单的待解款金额超过了流水的可用金额')
})

// The picture isn't read here. It counts as showing a transfer of just the owed sum.
serveUpload(api.uploadVoucher, serviceStaff, (_, { paymentOrderId, statementCode }, call) => {
  // Once a transfer has been chosen there is nothing left to suggest.
  if (!paymentOrderId || statementCode) return
  const payment = ourPayments(call).need(paymentOrderId)
  // Compares the whole transfer, not what is left of it: a debt of 500 matches a transfer of 500,
  // but not one of 800. Without a match `tansInfo` is undefined.
  const flow = unusedFlowsOf(payment).find(one => one.cents === owed(payment))
  return { tansInfo: flow && shownFlow(flow) }
})

route('get', `fileHost/${api.hostedFolder}/${api.sampleReceipt}`, http =>
  http.redirect(demoPhoto('银行转账电子回单（示例）')),
)
for (const name of api.fileTemplateList)
  route('get', `fileHost/${api.hostedFolder}/${name}.docx`, async () => {
    const lines = [
      '兹证明付款方 ________ 代 ________ 支付货款人民币 ________ 元。',
      '付款方（签章）：',
      '被代付方（签章）：',
      '日期：',
    ]
    // The title drops the word for template, so the paper reads as the letter itself, while the
    // address keeps the full name.
    return new Response(new Uint8Array(await textDocument(name.replace('模板', ''), lines)))
  })
