import { post, type Paging } from '@/api/operation'

/** To whom invoices are made out: a company or a person. */
export interface InvoiceTitle {
  id?: number
  orgType: 'ENTERPRISE' | 'INDIVIDUAL'
  invoiceName: string
  taxNo: string
  address: string
  idCard: string
  phone: string
  bank: string
  bankAccount: string
  email: string
  /** The name and the identity number once more, as orders read them. */
  customerName?: string
  idNo?: string
}

export const historyInvoiceList = post<
  { invoiceName: string; orgType: InvoiceTitle['orgType'] | '' } & Paging,
  { list?: InvoiceTitle[]; total: number }
>('api/4s/app/v1/historyInvoiceList')
export const historyInvoiceAdd = post<InvoiceTitle>('api/4s/app/v1/historyInvoiceAdd')
export const historyInvoiceUpdate = post<InvoiceTitle>('api/4s/app/v1/historyInvoiceUpdate')
export const historyInvoiceDelete = post<{ id: number }>('api/4s/app/v1/historyInvoiceDelete')
