/*
 * Translates the codes of invoices and lays out a station's invoice as labelled rows that depend
 * on whether a company or a person is invoiced.
 */
import { invoiceTypes, type InvoiceInfo } from '@/api/serviceStation/invoice'
import { codes } from '@/utils/codes'

export const titleTypes = codes([
  ['ENTERPRISE', '企业'],
  ['INDIVIDUAL', '个人'],
])
export const invoiceTypeNames = codes([
  [invoiceTypes.ordinary, '增值税普通发票'],
  [invoiceTypes.special, '增值税专用发票'],
])

/** Returns the rows of a station's invoice. */
export function invoiceFacts(invoice: Partial<InvoiceInfo> = {}) {
  // Rows that don't fit the kind of title become false. Without an `orgType`, the four company
  // rows and the identity number are all false.
  const isCompany = invoice.orgType === 'ENTERPRISE'
  return {
    发票类型: invoiceTypeNames.text(invoice.invoiceType),
    发票内容: '商品明细',
    抬头类型: titleTypes.text(invoice.orgType),
    抬头名称: invoice.invoiceName,
    税号: isCompany && invoice.taxNo,
    注册地址: isCompany && invoice.address,
    证件号码: invoice.orgType === 'INDIVIDUAL' && invoice.idNo,
    联系电话: invoice.phone,
    开户银行: isCompany && invoice.bank,
    银行账户: isCompany && invoice.bankAccount,
    电子邮箱: invoice.email,
    申请时间: invoice.applyTime,
    开票时间: invoice.invoiceTime,
  }
}
