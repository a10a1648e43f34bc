import { acceptanceStatus, bootStatus, type AcceptanceOrder, type BootOrderRecord } from '@/api/handovers'
import { t } from '@/locale'
import type { Tone } from '@/runtime/pages'
import { codes } from '@/utils/codes'

/** Returns whether the station has still to report the first start, or to correct its report. */
export const awaitsReport = ({ status }: Pick<BootOrderRecord, 'status'>) =>
  status === bootStatus.toStart || status === bootStatus.rejected

export const bootStatuses = codes([
  [bootStatus.toStart, () => t('bootOrder.detailTobeStart'), 'amber'],
  [bootStatus.inApproval, () => t('bootOrder.detailApproval'), 'red'],
  [bootStatus.rejected, () => t('bootOrder.detailRejected'), 'red'],
  [bootStatus.completed, () => t('bootOrder.detailCompleted'), 'grey'],
])

/** The albums of a first start. An album with a `missing` text must have a photo. */
export const albums = [
  {
    attachCode: 'truckNameplates',
    title: 'bootOrder.detailCarPhotos',
    missing: 'bootOrder.detaiUploadCarPhotos',
  },
  {
    attachCode: 'salesNameplates',
    title: 'bootOrder.detailSalePhotos',
    missing: 'bootOrder.detaiUploadSalePhotos',
  },
  { attachCode: 'otherNameplates', title: 'bootOrder.detailOthenPhotos', missing: undefined },
] as const

const tones: Record<number, Tone> = {
  [acceptanceStatus.atFactory]: 'amber',
  [acceptanceStatus.atPartner]: 'amber',
  [acceptanceStatus.complete]: 'green',
  [acceptanceStatus.cancelled]: 'grey',
}
export const acceptanceTag = ({ status, statusName }: AcceptanceOrder) => ({
  text: statusName,
  tone: tones[status] ?? 'blue',
})
