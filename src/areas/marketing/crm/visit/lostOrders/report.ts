import type { DictItem } from '@/api/dictionary'
import type { BeidouLostOrder, LostOrderRecord, LostOrderReport } from '@/api/marketing/lostOrders'
import type { Check } from '@/kit/form/useSubmit'
import { isEmpty } from '@/utils/form'

export const givenUp = '主动放弃'
/** Only the server gives a report this type. */
export const unreported = '非及时性无信息丢单'

export const offeredTypes = (types: DictItem[]) => types.filter(one => one.dicValue !== unreported)
export const dayOfLoss = (time = '') => time.slice(0, 10)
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
export const beidouTag = ({ status, statusName }: BeidouLostOrder) => ({
  text: statusName,
  tone: ({ 0: 'red', 2: 'green' } as const)[status] ?? ('amber' as const),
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

/** Giving up is its own reason. */
export function followType(report: LostOrderReport) {
  if (report.lostOrderType === givenUp) Object.assign(report, { lostReason: givenUp, lostReasonSecond: '' })
  else if (hasNoReasons(report)) Object.assign(report, { lostReason: '', lostReasonSecond: '' })
}

export function reportChecks(report: LostOrderReport): Check[] {
  const {
    customerId,
    salesMode,
    lostOrderType,
    brand,
    quantity,
    lostTime,
    lostDetail,
    reversePlan,
    batteryBrand,
  } = report
  return [
    [
      [customerId, salesMode, lostOrderType, brand, quantity, lostTime, lostDetail, reversePlan].some(
        isEmpty,
      ),
      '请填写完整信息',
    ],
    [lostOrderType !== givenUp && !report.lostReason, '请选择丢单原因'],
    [lostOrderType !== givenUp && !report.lostReasonSecond, '请选择丢单二级原因'],
    [lostDetail.trim().length < 10, '成交条件需填写至少10个字'],
    [report.lostReason === '其他' && isEmpty(report.lostReasonOther), '请填其他具体原因'],
    [!Number(report.vehiclePrice), '整车价格应大于0'],
    [!Number(report.batteryLevel), '电池电量应大于0'],
    [!batteryBrand, '请选择电池品牌'],
    [batteryBrand === '其他' && isEmpty(report.batteryBrandDetail), '请输入具体电池品牌'],
    [salesMode === '车电分离' && !Number(report.batteryRentPrice), '电池租金应大于0'],
    [Number(quantity) >= 10 && isEmpty(report.marketingManagerAudit), '请选择是否已报备领导'],
  ]
}

export const wholeNumber = (typed: string) => typed.replace(/\D/g, '').replace(/^0+(?=\d)/, '')

export function decimalNumber(typed: string) {
  const [whole, ...rest] = typed.replace(/[^\d.]/g, '').split('.')
  return wholeNumber(whole) + (rest.length ? `.${rest.join('').slice(0, 2)}` : '')
}
