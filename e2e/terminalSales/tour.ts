/*
 * Lists the sales, coupon, payment, parts and invoice pages that need more than a path to open, as
 * one tour per root. Most entries are fixed demo ids; two kinds are looked up through `ask` when
 * the tour runs, and one page gets its data from storage instead of its query. The tours run as
 * the station manager, except the invoices, which belong to headquarters, and one page opened at
 * another station.
 */
import { getPaymentRecordList } from '@/api/serviceStation/receiptVoucher'
import { gotoPay } from '@/api/serviceStation/terminalSales'
import type { Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { at, cast, orgs } from '@server/core/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'

const seller = cast.stationManager
const [byCode, paid] = [demoSaleId('byCode'), demoSaleId('paid')]
/**
 * Returns the function that the tour calls, so the status can be set here and the request made
 * later. At least one record must exist for either status, as the first is read without a check.
 */
const ofFlow = (status: 'NONE' | 'ALL') => async (ask: Ask) => ({
  statementCode: (await ask(getPaymentRecordList, { pageNum: 1, pageSize: 1, status })).list![0]
    .statementCode,
})
/**
 * One line of a return as the upload page finds it in storage, with no photos yet.
 */
const returnedPart = {
  materialId: 1,
  materialNo: 'KV100200',
  materialName: '机油滤清器 A型',
  quantity: 1,
  photos: [],
}

export const sales = tour('/serviceStation/terminalSales', seller, {
  comfimPayWay: { query: { orderId: demoSaleId('byTransfer') } },
  create: { query: { id: demoSaleId('saved') } },
  detail: { query: { id: paid } },
  pay: {
    // The payment options travel in the query as JSON text, so they are fetched first and turned
    // into a string.
    query: async ask => ({
      id: byCode,
      optionStr: JSON.stringify((await ask(gotoPay, { orderId: byCode })).data),
    }),
  },
  'receiptVoucher/batchCreate': { query: ofFlow('NONE') },
  'receiptVoucher/create': { query: { orderId: demoSaleId('offline'), busiType: 2 } },
  'receiptVoucher/paymentRecordDetail': { query: ofFlow('ALL') },
  return: { query: { id: paid } },
  'returnOrder/create': { query: { busiPurchaseOrderId: paid } },
  share: { query: { orderId: demoSaleId('paid'), busiType: 2 } },
  showInvoice: { query: { id: demoSaleId('invoiced') } },
  sureBuy: { query: { id: demoSaleId('saved') } },
  upload: { stored: { chosenReturn: { busiPurchaseOrderId: paid, lines: [returnedPart] } } },
})

/**
 * The three pages show different orders, each in a state that suits its page.
 */
export const couponOrders = tour('/serviceStation/activeOrder', seller, {
  bindVin: { query: { id: 904 } },
  confirmPay: { query: { orderId: 902 } },
  detail: { query: { id: 903 } },
})

export const collected = tour('/serviceStation/servicePaymentOrder', seller, {
  showInvoice: { query: { id: demoSaleId('invoiced'), busiType: 2 } },
})

/**
 * `as` replaces the tour's seller for this page: an order on credit is opened by the same person
 * at the station that buys.
 */
export const owed = tour('/serviceStation/partsOrder', seller, {
  detail: { as: at(seller, orgs.socialStation), query: { orderId: demoSaleId('onCredit'), busiType: 2 } },
})

export const tourInvoices = tour('/service/zk-tour', cast.headquarters, {
  'invoice/detail': { query: { id: 3 } },
  'invoice/order-detail': { query: { id: 2 } },
})
