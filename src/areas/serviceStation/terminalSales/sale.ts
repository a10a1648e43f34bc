import dayjs from 'dayjs'
import { omit, pick } from 'es-toolkit'
import { asCustomInfo, invoiceChoiceOf, invoiceFlags } from '@/api/serviceStation/customer'
import { invoiceStatuses } from '@/api/serviceStation/invoice'
import { discountTypes, type SoldLine } from '@/api/serviceStation/payment'
import {
  audit,
  plainSale,
  saleStatus,
  type SaleRequest,
  type TerminalSalesOrder,
} from '@/api/serviceStation/terminalSales'
import { insteadOfBack } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'
import { codes, type CodeOf } from '@/utils/codes'
import { dictText } from '@/utils/dictionary'
import { listOf } from '@/areas/serviceStation/components/payment'
import type { Sale } from '@/areas/serviceStation/components/sales'
import type { DictItem } from '@/api/dictionary'

const { saved, inReview, submitted, paid, signed, voided } = saleStatus
const tones = codes([
  [submitted, '', 'amber'],
  [paid, '', 'green'],
  [signed, '', 'green'],
  [voided, '', 'grey'],
])
const suffixes = codes<CodeOf<typeof audit>>([
  [audit.waiting, '(审批中)', 'amber'],
  [audit.secondStep, '(审批中)', 'amber'],
  [audit.rejected, '(已驳回)', 'red'],
  [audit.passed, '(审批通过)', 'green'],
])

export const isBeforePayment = ({ status }: TerminalSalesOrder) => status === saved || status === inReview
export const isInApproval = (order: TerminalSalesOrder) =>
  isBeforePayment(order) && (order.auditStatus === audit.waiting || order.auditStatus === audit.secondStep)

export const statusTag = (order: TerminalSalesOrder, states: readonly DictItem[]) => ({
  text: dictText(order.status, states) + (isBeforePayment(order) ? suffixes.text(order.auditStatus) : ''),
  tone:
    isBeforePayment(order) && suffixes.text(order.auditStatus)
      ? suffixes.tone(order.auditStatus)
      : tones.tone(order.status),
})

/** What the list offers for an order, in the order of the buttons. */
export function actionsOn(order: TerminalSalesOrder, orgExtId?: number) {
  const { status, invoiceStatus, busiReturnId } = order
  const isPlain = order.subBusiType === plainSale
  const isSold = isPlain && (status === paid || status === signed)
  const isKept = isSold && !busiReturnId
  const hasInvoice = invoiceStatus === invoiceStatuses.issuing || invoiceStatus === invoiceStatuses.issued
  const isSavedAs = (...states: number[]) =>
    isPlain && status === saved && states.includes(order.auditStatus ?? 0)
  const offered = {
    申请开票: isKept && !hasInvoice && !order.linkBusiId && !order.invoiceFlag && order.payAmount > 0,
    查看发票: isKept && hasInvoice,
    退货: isKept,
    退货详情: isSold && busiReturnId,
    去收款: isSavedAs(audit.passed) || (isPlain && status === submitted),
    编辑: isSavedAs(0, audit.rejected, audit.withdrawn),
    作废: isSavedAs(0, audit.rejected, audit.passed, audit.withdrawn) && order.supplierId === orgExtId,
    上传收款凭证: order.addPaymentVoucherFlag && !busiReturnId,
  }
  return (Object.keys(offered) as (keyof typeof offered)[]).filter(name => offered[name])
}
export type SaleAction = ReturnType<typeof actionsOn>[number]

export const customerIn = ({ crmInfo }: Sale) =>
  asCustomInfo({ ...crmInfo, customerName: crmInfo.invoiceName, idNo: crmInfo.idCard })

export const materialListOf = (lines: SoldLine[]) =>
  lines
    .filter(line => line.sellQuantity > 0)
    .map(line => ({
      ...pick(line, ['materialId', 'sellPrice', 'materialNo', 'materialName']),
      quantity: line.sellQuantity,
    }))

export const endOfDay = (date?: string) => (date ? dayjs(date).format('YYYY-MM-DD 23:59:59') : '')

/** The request that saves a stored order unchanged. */
export function resubmissionOf(order: Sale, lines: SoldLine[]): SaleRequest {
  const { discountType, discount, reduceAmount = 0, attachUrlList = [] } = order.busiOrderDiscountDto ?? {}
  const { orgType } = order.crmInfo
  return {
    ...omit(order, ['borrowInfos', 'borrowNos']),
    ...(discountType === discountTypes.byAmount ? { reduceAmount } : { discount: discount || 1 }),
    orderId: order.id,
    crmInfo: customerIn(order),
    orgType,
    materialList: materialListOf(lines),
    attachUrlList,
    invoiceFlag: orgType === 'ENTERPRISE' ? invoiceFlags.wanted : invoiceChoiceOf(order.invoiceFlag),
    repaymentDate: endOfDay(order.repaymentDate),
  }
}

/** Lets going back lead to the list of sales, unless the page was opened from another subject (`channel`). */
export function useBackToSales(channel?: string) {
  const { backTo } = usePage()
  if (!channel) insteadOfBack(() => backTo(listOf()))
}
