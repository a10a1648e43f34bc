import type { AttachmentRecord, BeidouBooking, InsuranceBooking, TaskVin } from '@/api/marketing/insurance'
import type { Region } from '@/utils/regions'

/** Trucks that are registered together: under one policy, or for Beidou. */
export const blankGroup = (truckVins: string[] = [], key = Math.random()) => ({
  key,
  truckVins,
  insuranceName: '',
  insuranceStartDate: '',
  /** Province and city. */
  insuranceAddress: [] as Region[],
  attachments: [] as AttachmentRecord[],
  /** The plates, by VIN. */
  plates: {} as Record<string, string>,
  driverAttachments: [] as AttachmentRecord[],
  bdsStartDate: '',
  bdsAttachments: [] as AttachmentRecord[],
})
export type Group = ReturnType<typeof blankGroup>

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
    province: province?.code ?? '',
    provinceName: province?.name ?? '',
    city: city?.code ?? '',
    cityName: city?.name ?? '',
    attachments,
  }
}

export function beidouOf(group: Group, insuranceId: string, open: TaskVin[]): BeidouBooking {
  const { plates, driverAttachments, bdsStartDate, bdsAttachments } = group
  const booking = bookingOf(group, insuranceId, open)
  // The plates are sent with commas between them, so they have none themselves.
  const carNumber = booking.vins.map(one => plates[one.truckVin]?.replaceAll(',', '').trim()).join()
  return { ...booking, carNumber, driverAttachments, bdsStartDate, bdsAttachments }
}
