import { pick } from 'es-toolkit'
import { stationSource } from '@/api/dictionary'
import type { Discount, PaymentOrder, ScanPayForm } from '@/api/serviceStation/payment'
import { allLines, terminalOrderDetail, terminalSellParts } from '@/api/serviceStation/terminalSales'
import { dial } from '@/device/phone'
import { toast } from '@/runtime/feedback'
import { useDictionary } from '@/services/dictionaries'
import { codes } from '@/utils/codes'
import { round, times } from '@/utils/money'
import { saying } from './station'

export const payWays = codes([
  [0, '线下支付'],
  [10, '扫码支付'],
  [21, '对公转账'],
  [6, '授信支付'],
])
export const paymentStates = codes([
  [100, '待支付', 'amber'],
  [110, '已支付', 'green'],
  [120, '已取消', 'grey'],
  [130, '已退款', 'violet'],
])
export const invoiceFlags = codes([
  [0, '待开票', 'amber'],
  [1, '已申请开票'],
  [2, '不需要开票'],
])

export const useStationCodes = (type: string) => useDictionary(stationSource, type, '获取字典码时出错')

/** The kind of a discount, and its size with the unit, if there is one. */
export function discountParts({ discountType, discount, reduceAmount }: Discount = {}): [
  kind: string,
  size?: string,
] {
  const fraction = discount || 1
  if (discountType === 2) return ['优惠金额', `${reduceAmount}元`]
  if (discountType === 3) return ['指定折扣', `${times(fraction, 100)}%`]
  return fraction === 1 ? ['无折扣'] : ['自定义折扣', `${round(times(fraction, 10), 3)}折`]
}

export const callContact = (phone?: string) => (phone ? dial(phone) : toast('电话号码不能为空'))

export const addressIn = ({ provinceName, cityName, districtName, receiveAddr }: PaymentOrder) =>
  [provinceName, cityName, districtName, receiveAddr].join('')

export const loadSale = (orderId: number) =>
  saying('获取终端订单详情时报错', terminalOrderDetail({ orderId }))
export const loadSaleLines = async (orderId: number) =>
  (await saying('获取配件清单时报错', terminalSellParts({ orderId, ...allLines })))?.list ?? []

/** Both or nothing, so that no page sends a sale without its lines. */
export async function loadWholeSale(id: number | string | undefined) {
  if (!Number(id)) return
  const [order, lines] = await Promise.all([loadSale(Number(id)), loadSaleLines(Number(id))])
  return { order, lines }
}

const channels = ['serviceOrder', 'servicePaymentOrder', 'partOnline', 'activeOrder'] as const

/** The list that a payment page returns to. */
export const listOf = (channel?: string) =>
  `/serviceStation/${channels.find(one => one === channel) ?? 'terminalSales'}/index` as const

/** Only these seven fields travel to the page with the code. */
export const optionStrOf = ({ data }: { data: ScanPayForm }) =>
  JSON.stringify(
    pick(data, ['busiSn', 'bizNo', 'bizAmount', 'payAmount', 'sign', 'merchantPubId', 'tradeNo']),
  )
