import type { DictItem } from '@/api/dictionary'
import {
  beidouStatuses,
  givenUp,
  type BeidouLostOrder,
  type LostOrderRecord,
  type LostOrderReport,
} from '@/api/marketing/lostOrders'
import type { Tone } from '@/runtime/pages'
import { decimalText } from '@/utils/number'

/** The type of reports that the server has made, which users can't choose. */
const unreported = '非及时性无信息丢单'

export const offeredTypes = (types: DictItem[]) => types.filter(one => one.dicValue !== unreported)
export const customerTags = ({ typeName, customerCateName }: LostOrderRecord) => [
  { text: typeName, tone: typeName === 'A类' ? ('amber' as const) : ('blue' as const) },
  customerCateName,
]

export const associationQuery = ({ id, company, beidouId, enterDate, total }: BeidouLostOrder) => ({
  id,
  relatedCompany: company,
  beidouId,
  enterDate,
  quantity: total,
})
/** The place of a sighting, which can lack either part. */
export const beidouPlace = ({ province = '', city = '' }: BeidouLostOrder) => province + city
const beidouTones: Record<number, Tone> = { [beidouStatuses.open]: 'red', [beidouStatuses.related]: 'green' }
export const beidouTag = ({ status, statusName }: BeidouLostOrder) => ({
  text: statusName,
  tone: beidouTones[status] ?? 'amber',
})

export const blankReport = (): Required<LostOrderReport> => ({
  id: '',
  customerId: '',
  salesMode: '',
  lostOrderType: '',
  brand: '',
  quantity: '',
  lostReason: '',
  lostReasonSecond: '',
  lostReasonOther: '',
  lostDetail: '',
  reversePlan: '',
  lostTime: '',
  vehiclePrice: '',
  batteryLevel: '',
  batteryBrand: '',
  batteryBrandDetail: '',
  carBodyPrice: '',
  batteryRentPrice: '',
  marketingManagerAudit: '',
  attachments: [],
})

export const hasNoReasons = ({ lostReason = '' }: LostOrderReport) =>
  [givenUp, unreported].includes(lostReason)

/** Fits the reasons to the report's type: a type can be its own reason, or have none. */
export function followType(report: LostOrderReport) {
  if (report.lostOrderType === givenUp) Object.assign(report, { lostReason: givenUp, lostReasonSecond: '' })
  else if (hasNoReasons(report)) Object.assign(report, { lostReason: '', lostReasonSecond: '' })
}

const withoutZeros = (digits: string) => digits.replace(/^0+(?=\d)/, '')
export const wholeNumber = (typed: string) => withoutZeros(typed.replace(/\D/g, ''))
export const decimalNumber = (typed: string) => withoutZeros(decimalText(typed, 2))
