import { failingWith } from '@/api/operation'
import {
  allLines,
  terminalOrderDetail,
  terminalSellParts,
  type Buyer,
} from '@/api/serviceStation/terminalSales'
import { exactNumber } from '@/utils/number'

/** The buyer of a sale that has none yet. */
const nobody: Buyer = {
  orgType: 'INDIVIDUAL',
  invoiceName: '',
  taxNo: '',
  idCard: '',
  phone: '',
  customerNo: '',
}

export async function loadSale(orderId: number) {
  const sale = await failingWith('获取终端订单详情时报错', terminalOrderDetail({ orderId }))
  return { ...sale, crmInfo: sale.crmInfo ?? nobody }
}
export type Sale = Awaited<ReturnType<typeof loadSale>>

const loadSaleLines = async (orderId: number) =>
  (await failingWith('获取配件清单时报错', terminalSellParts({ orderId, ...allLines }))).list

/** A sale with its lines. */
export async function loadWholeSale(id: number | string | undefined) {
  if (!exactNumber(id)) return
  const [order, lines] = await Promise.all([loadSale(exactNumber(id)), loadSaleLines(exactNumber(id))])
  return { order, lines }
}
