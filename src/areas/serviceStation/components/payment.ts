import { pick } from 'es-toolkit'
import { invoiceFlags } from '@/api/serviceStation/customer'
import {
  discountTypes,
  type Discount,
  type PaymentOrder,
  type ScanPayForm,
} from '@/api/serviceStation/payment'
import { codes } from '@/utils/codes'
import { round, times } from '@/utils/money'

export const invoiceLabels = codes([
  [invoiceFlags.wanted, '待开票', 'amber'],
  [invoiceFlags.requested, '已申请开票'],
  [invoiceFlags.unwanted, '不需要开票'],
])
export const invoiceChoices = [
  { label: '需要', value: invoiceFlags.wanted },
  { label: '不需要', value: invoiceFlags.unwanted },
]

/** The kind of a discount, and its size with the unit, if there is one. */
export function discountParts({ discountType, discount, reduceAmount }: Discount = {}): [
  kind: string,
  size?: string,
] {
  const fraction = discount || 1
  if (discountType === discountTypes.byAmount) return ['优惠金额', `${reduceAmount}元`]
  if (discountType === discountTypes.designated) return ['指定折扣', `${times(fraction, 100)}%`]
  return fraction === 1 ? ['无折扣'] : ['自定义折扣', `${round(times(fraction, 10), 3)}折`]
}

/** "陈晨 于 2026-05-02 10:00". Records from other systems can lack either. */
export const madeBy = (name?: string, time?: string) => [name, time].filter(Boolean).join(' 于 ')

export const addressIn = ({ provinceName, cityName, districtName, receiveAddr }: PaymentOrder) =>
  [provinceName, cityName, districtName, receiveAddr].join('')

const channels = ['serviceOrder', 'servicePaymentOrder', 'partOnline', 'activeOrder'] as const

/** The list that a payment page returns to. */
export const listOf = (channel?: string) =>
  `/serviceStation/${channels.find(one => one === channel) ?? 'terminalSales'}/index` as const

/** The fields that the page with the payment code needs, as JSON. */
export const optionStrOf = ({ data }: { data: ScanPayForm }) =>
  JSON.stringify(
    pick(data, ['busiSn', 'bizNo', 'bizAmount', 'payAmount', 'sign', 'merchantPubId', 'tradeNo']),
  )
