import type { AcceptanceOrder } from '@/api/handovers'
import { t } from '@/locale'
import type { Tone } from '@/runtime/pages'
import { codes } from '@/utils/codes'

export const bootStatuses = codes([
  [0, () => t('bootOrder.detailTobeStart'), 'amber'],
  [1, () => t('bootOrder.detailApproval'), 'red'],
  [2, () => t('bootOrder.detailRejected'), 'red'],
  [3, () => t('bootOrder.detailCompleted'), 'grey'],
])

/** The albums of a first start. Those that say what is `missing` must have a photo. */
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

const tones: Record<number, Tone> = { 10: 'amber', 30: 'amber', 50: 'green', 60: 'grey' }
export const acceptanceTag = ({ status, statusName }: AcceptanceOrder) => ({
  text: statusName,
  tone: tones[status] ?? 'blue',
})
