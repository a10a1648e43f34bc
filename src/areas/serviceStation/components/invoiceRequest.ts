import { pick } from 'es-toolkit'
import { invoiceTypes, type InvoiceForm, type TerminalInvoiceRequest } from '@/api/serviceStation/invoice'
import type { SoldLine } from '@/api/serviceStation/payment'
import { fixed, times } from '@/utils/money'
import type { Sale } from './sales'

/** The form begins as the customer's last invoice, and his first one as his own record. */
export const invoiceFormOf = ({ crmInfo, invoiceHistoryInfo }: Sale): InvoiceForm => ({
  address: '',
  bank: '',
  bankAccount: '',
  email: '',
  ...pick(crmInfo, ['orgType', 'taxNo', 'address', 'phone', 'bank', 'bankAccount', 'email']),
  ...invoiceHistoryInfo,
  customerName: crmInfo.invoiceName,
  idNo: crmInfo.idCard,
  invoiceType: invoiceTypes.ordinary,
  rememberFlag: 1,
})

const kindsByTitle: Record<string, string> = { ENTERPRISE: 'VAT', INDIVIDUAL: 'GEN' }

export function invoiceRequestOf(form: InvoiceForm, order: Sale, lines: SoldLine[]): TerminalInvoiceRequest {
  const { customerName: invoiceName, phone, email } = form
  const { customerNo } = order.crmInfo
  const payDay = order.payTime && order.payTime.slice(0, 10).replaceAll('-', '')
  return {
    BUSI_CODE: '直服终端销售',
    invoiceRemark: form.invoiceRemark,
    IS_HEADER: {
      ZSOURCE: 'BMS',
      ZTYPE: '10',
      ZREF_NO: order.id,
      ZSQNUM: customerNo,
      BUKRS: 'K000',
      VKORG: 'K000',
      KUNNR: customerNo,
      ZFPLX: kindsByTitle[form.orgType],
      ZSLV: '0.13',
      ZFPXZ: '002',
      WAERS: 'RMB',
      ZZT: '03',
      MEDIU: 'P',
      PHONE: phone,
      EMAIL: email,
      ZHSZJE: 0,
      ZSQDAT: payDay,
      ZSQNAM: invoiceName,
    },
    IS_CUSTMER: {
      KUNNR: customerNo,
      PHONE: phone,
      EMAIL: email,
      NAME1: invoiceName,
      ZGHDWDZ: order.receiveAddr,
      ZGHKHH: form.bank,
      ZNSSBH: form.taxNo,
      TELF1: phone,
      ZGHYHH: form.bankAccount,
    },
    IT_ITEMS: lines.flatMap((line, index) => {
      const quantity = line.sellQuantity - (line.returnedQuantity ?? 0)
      if (!quantity) return []
      const price = times(line.sellPrice, order.busiOrderDiscountDto?.discount || 1)
      const delivery = order.deliverList?.[index] ?? order.deliverList?.[0]
      return {
        ZREF_NO: order.id,
        MATNR: line.materialNo,
        MEINS: 'PC',
        MAKTX: line.materialName,
        ZITEMLX: 'ITEM',
        ZHSDJ: fixed(price),
        MENGE: quantity,
        ZHSJE: fixed(times(price, quantity)),
        VBELN: delivery?.sapSaleNo,
        VBELN_VL: delivery?.sapDeliverNo,
        LFDAT: payDay,
        ZTAXNO: 10_903_100_199,
        ZTEXT: 'product describe',
        MSEHT: '件',
        ZZHJE: 0,
        ZFLJE: 0,
      }
    }),
    IT_INVOICE: { ...order.crmInfo, ...form, id: '', busiOrderId: order.id },
    rememberFlag: form.rememberFlag,
  }
}
