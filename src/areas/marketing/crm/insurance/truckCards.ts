import { isEqual, pick } from 'es-toolkit'
import {
  isValidBdsDate,
  operateLicenses,
  registrationTypeMap,
  type AttachmentRecord,
  type DrivingReading,
  type OperateLicense,
  type TransportReading,
} from '@/api/marketing/insurance'
import { untouched } from '@/kit/form/untouched'

export type RegisterType = keyof typeof registrationTypeMap

const blankFacts = () => ({ truckVin: '', carNumber: '', bdsStartDate: '' })

/** The Beidou registration of one truck. */
export const blankCard = (operateLicense: OperateLicense) => ({
  operateLicense,
  ...blankFacts(),
  /** The values that were read from the pictures. All others are typed, and stay when another picture is read. */
  recognised: blankFacts(),
  /** The road transport certificate. */
  bdsAttachments: [] as AttachmentRecord[],
  driverAttachments: [] as AttachmentRecord[],
  /** The pictures of a batch that still have to be sent. */
  chosen: { bdsAttachments: [] as File[], driverAttachments: [] as File[] },
  /** How many pictures are being uploaded, or have failed. */
  pending: { bdsAttachments: 0, driverAttachments: 0 },
  /** Whether VIN and plate are locked. */
  isEdit: false,
  /** Whether all values were read from the pictures. */
  isEditManualModify: false,
})
export type Card = ReturnType<typeof blankCard>
export type PictureField = 'bdsAttachments' | 'driverAttachments'

export interface Sheet {
  registerType: RegisterType
  notHandleReason: string
  forms: Card[]
}

const isLicensed = (card: Card) => card.operateLicense === operateLicenses.yes
const factsOf = (card: Card) => pick(card, ['truckVin', 'carNumber', 'bdsStartDate'])
const isFilled = (card: Card) => Object.values(factsOf(card)).every(Boolean)
/** Whether a card is empty, and has no picture of this kind. */
export const isFree = (card: Card, field: PictureField) =>
  isEqual(factsOf(card), blankFacts()) &&
  !card[field].length &&
  !card.chosen[field].length &&
  !card.pending[field]
const lockIfRecognised = (card: Card) =>
  isFilled(card) &&
  isEqual(factsOf(card), { ...card.recognised }) &&
  Object.assign(card, { isEdit: true, isEditManualModify: true })

const take = (card: Card, reading: Partial<Card['recognised']>) => untouched(card, card.recognised)(reading)

export const unlock = (card: Card) => Object.assign(card, { isEdit: false, isEditManualModify: false })

export function takeCertificate(card: Card, { vin, carNumber, bdsDate }: TransportReading) {
  take(unlock(card), { truckVin: vin ?? '', carNumber: carNumber ?? '', bdsStartDate: bdsDate ?? '' })
  lockIfRecognised(card)
}

/** Takes the values of a driving licence. Returns whether the plates agree, which only matters on a card that shows one. */
export function takeDrivingLicence(card: Card, { vin, plateNo }: DrivingReading) {
  const agrees = !card.carNumber || card.carNumber === plateNo
  if (vin) take(card, { truckVin: vin })
  if (!isLicensed(card)) return true
  if (agrees) lockIfRecognised(card)
  else Object.assign(card, { isEdit: true, isEditManualModify: false })
  return agrees
}

export const showNotHandleReason = ({ forms }: Sheet) =>
  forms.some(card => card.operateLicense === operateLicenses.no)

const hasWrongDate = (card: Card) => isLicensed(card) && !isValidBdsDate(card.bdsStartDate)
const isIncomplete = (card: Card) =>
  isLicensed(card)
    ? !isFilled(card) || !card.bdsAttachments.length
    : !card.truckVin || !card.driverAttachments.length

/** Why the cards can't be sent, if they can't. Cards with a wrong date are unlocked. */
export function complaintAbout(sheet: Sheet, leftVins: string[]) {
  const { forms, registerType, notHandleReason } = sheet
  const numbersOf = (matches: (card: Card) => boolean) =>
    forms.flatMap((card, index) => (matches(card) ? index + 1 : []))

  if (showNotHandleReason(sheet) && !notHandleReason.trim()) return '请填写不办理运营证的原因'
  if (forms.some(isIncomplete)) return `信息${numbersOf(isIncomplete).join('、')}的信息不完整，请完善后再提交`
  if (forms.some(hasWrongDate)) {
    forms.filter(hasWrongDate).forEach(unlock)
    return `信息${numbersOf(hasWrongDate).join('、')}的北斗入网时间格式不正确，请手动修改为yyyy-MM-dd格式后再提交`
  }
  const isRepeated = ({ truckVin }: Card) => forms.filter(card => card.truckVin === truckVin).length > 1
  if (forms.some(isRepeated)) return `信息${numbersOf(isRepeated).join('、')}的车架号重复，请修改后再提交`
  const missing = leftVins.filter(vin => !forms.some(card => card.truckVin === vin))
  if (registerType !== 'all' && missing.length) return `缺少车架号：${missing.join('、')}`
  const unknownCards = numbersOf(card => isLicensed(card) && !leftVins.includes(card.truckVin))
  if (unknownCards.length)
    return `${unknownCards.map(number => `信息${number}`).join('、')}的车架号不在北斗应入车架号中，请修改后再提交`
}

export const hasInput = ({ forms, notHandleReason }: Sheet) =>
  Boolean(notHandleReason) ||
  forms.some(card => !isFree(card, 'bdsAttachments') || !isFree(card, 'driverAttachments'))

/** The cards as they are sent, without the fields that their choices hide. */
export function submissionOf(sheet: Sheet, insuranceId: string) {
  const { forms, registerType } = sheet
  const notHandleReason = showNotHandleReason(sheet) ? sheet.notHandleReason : ''
  return {
    registrationType: registrationTypeMap[registerType],
    notOperateLicenseReason: notHandleReason,
    bookingNewDTOList: forms.map(card => ({
      insuranceId,
      registerStatus: 'submit',
      vin: card.truckVin,
      carNumber: isLicensed(card) ? card.carNumber : '',
      bdsStartDate: isLicensed(card) ? card.bdsStartDate : '',
      driverAttachments: card.driverAttachments,
      bdsAttachments: isLicensed(card) ? card.bdsAttachments : [],
      isManualModify: forms.every(one => one.isEditManualModify) ? '' : '1',
      operateLicense: card.operateLicense,
      notHandleReason,
    })),
  }
}
