import type { AttachmentRecord, BeidouBooking, InsuranceBooking, TaskVin } from '@/api/marketing/insurance'
import type { Check } from '@/utils/checks'
import type { Region } from '@/utils/regions'

/** Trucks that are registered together: under one policy, or for Beidou. The first group has always the same key. */
export const blankGroup = (truckVins: string[] = [], key = Math.random()) => ({
  key,
  truckVins,
  insuranceName: '',
  insuranceStartDate: '',
  /** Province and city. */
  insuranceAddress: [] as Region[],
  attachments: [] as AttachmentRecord[],
  /** By VIN. */
  plates: {} as Record<string, string>,
  driverAttachments: [] as AttachmentRecord[],
  bdsStartDate: '',
  bdsAttachments: [] as AttachmentRecord[],
})
export type Group = ReturnType<typeof blankGroup>

const gaps = {
  bx: (group: Group): Check[] => [
    [!group.insuranceName, '未填写保险公司名称'],
    [!group.insuranceStartDate, '选择保险生效时间'],
    [!group.insuranceAddress.length, '未填写保险地址', '保险生效省市'],
    [!group.attachments.length, '未上传附件', '交强险保单图片'],
  ],
  bd: (group: Group): Check[] => [
    ...group.truckVins.map((vin): Check => [!group.plates[vin]?.trim(), '未填写车牌号', vin]),
    [!group.driverAttachments.length, '未上传行驶证图片'],
    [!group.bdsStartDate, '未选择入网时间', '北斗入网时间'],
    [!group.bdsAttachments.length, '未上传入网图片', '北斗入网图片'],
  ],
}

export const checksOf = (groups: Group[], formType: 'bx' | 'bd') =>
  groups.flatMap((group, index) => {
    const checks: Check[] = [[!group.truckVins.length, '未请选择车架号'], ...gaps[formType](group)]
    return checks.map(([isWrong, gap, about]): Check => [isWrong, `保单${index + 1}${gap}`, about])
  })

const bookingOf = (group: Group, insuranceId: string, open: TaskVin[]) => ({
  insuranceId,
  registerStatus: 'submit',
  vins: open.filter(one => group.truckVins.includes(one.truckVin)),
})

export function policyOf(group: Group, insuranceId: string, open: TaskVin[]): InsuranceBooking {
  const { insuranceName, insuranceStartDate, insuranceAddress, attachments } = group
  const [province, city] = insuranceAddress
  return {
    ...bookingOf(group, insuranceId, open),
    insuranceName,
    insuranceStartDate,
    province: province.code,
    provinceName: province.name,
    city: city.code,
    cityName: city.name,
    attachments,
  }
}

export function beidouOf(group: Group, insuranceId: string, open: TaskVin[]): BeidouBooking {
  const { plates, driverAttachments, bdsStartDate, bdsAttachments } = group
  const booking = bookingOf(group, insuranceId, open)
  const carNumber = booking.vins.map(one => plates[one.truckVin].trim()).join()
  return { ...booking, carNumber, driverAttachments, bdsStartDate, bdsAttachments }
}
