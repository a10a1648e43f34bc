import { ownFieldsOf, tourPayTypes, type TourInvoice } from '@/api/service/invoice'
import { titleTypes } from '@/features/invoices/facts'
import { codes } from '@/utils/codes'

export const payTypes = codes([
  [tourPayTypes.byCode, '扫码支付'],
  [tourPayTypes.transfer, '银行转账'],
])

export const loadFailure = '获取数据失败，请稍后再试！'

export function titleFacts(typeName: string | undefined, title: Partial<TourInvoice> = {}) {
  return {
    发票类型: typeName,
    发票内容: title.invoiceContent,
    抬头类型: titleTypes.text(title.orgType) || title.orgType,
    抬头名称: title.invoiceName,
    ...Object.fromEntries(ownFieldsOf(title).map(([field, label]) => [label, title[field]])),
    电子邮箱: title.email,
    开票时间: title.invoiceTime,
    申请时间: title.applyTime,
  }
}
