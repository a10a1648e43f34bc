import dayjs from 'dayjs'
import { pick } from 'es-toolkit'
import type {
  Association,
  PartyRow,
  TripCalendar,
  TripMatterType,
  TripPlanRow,
  TripWork,
  TypeNames,
} from '@/api/office/trip'
import { getTripTypeList, hasParty, initTripCalendar, noParty } from '@/api/office/trip'
import { remind } from '@/device/reminders'
import { handOver } from '@/kit/page/handOver'
import { dayText } from '@/utils/dates'
import { readRecord } from '@/utils/json'
import { exactNumber } from '@/utils/number'

type TripParty = PartyRow & { type?: string }

declare module '@/runtime/emitter' {
  interface AppEvents {
    'update-trip-index': 'tripManage' | 'tripPlan'
  }
}

/** The customer or the supplier who was chosen for a plan or a matter. */
export const chosenParty = handOver<TripParty>('customerListData')

export const networkFailure = '网络异常,请稍候再试!'

/**
 * Has the phone itself remind the user of a plan. A list may lack what that needs: then the reminder that the form has set
 * stays as it is.
 */
export function remindOf({
  id,
  planStartTime,
  reminderType,
  matterTypeName,
}: Pick<TripPlanRow, 'id' | 'planStartTime' | 'reminderType' | 'matterTypeName'>) {
  if (!planStartTime || reminderType === undefined) return
  const minutes = Number(reminderType)
  const at = minutes ? dayjs(planStartTime).subtract(minutes, 'minute').toDate() : undefined
  void remind(id, '行程提醒', `${planStartTime.slice(11, 16)} ${matterTypeName}`, at)
}

/** The fields that the forms of plans and of matters share. */
export type WorkForm = TripWork &
  Association &
  TypeNames & {
    /** The stored phone number, which shows with a mask. A typed one shows as it is. */
    storedPhone: string
  }

const blankWork: WorkForm = {
  planStartTime: '',
  planEndTime: '',
  matterTypeId: '',
  matterTypeName: '',
  systemCode: '',
  matterSubTypeId: '',
  matterSubTypeName: '',
  contactName: '',
  contactPhone: '',
  storedPhone: '',
  ...noParty,
}

/** The form of a new record, or that of a stored one. */
export function workFormOf(work: Partial<WorkForm> = {}): WorkForm {
  const form = { ...blankWork, ...pick(work, Object.keys(blankWork) as (keyof WorkForm)[]) }
  return {
    ...form,
    matterSubTypeId: exactNumber(form.matterSubTypeId) || '',
    storedPhone: form.contactPhone,
  }
}

const emptyDay: Omit<TripCalendar, 'id'> = {
  signUpDTOList: [],
  workMattersDTOList: [],
  businessTripDTOList: [],
  workPlanDTOList: [],
}

/** A day of the calendar. Without an `id`, nothing has happened on it. */
export async function loadDay(submitDate: string): Promise<typeof emptyDay & { id?: number }> {
  const day = await initTripCalendar({ submitDate })
  // Some servers begin a day only where no date is given.
  const isUnbegun = !day?.id && submitDate === dayText()
  return { ...emptyDay, ...(isUnbegun ? await initTripCalendar({ submitDate: '' }) : day) }
}

export const loadTypes = () => getTripTypeList({ status: 1 })
export const typeOf = (form: WorkForm, types?: TripMatterType[]) =>
  types?.find(one => one.id === form.matterTypeId)

/** The fields that change with the type. The customer or the supplier goes, with his contact. */
export const ofType = (type: TripMatterType | undefined, { extCode1 }: WorkForm): Partial<WorkForm> => ({
  matterTypeId: type?.id ?? '',
  matterTypeName: type?.typeName ?? '',
  systemCode: type?.systemCode ?? '',
  matterSubTypeId: '',
  matterSubTypeName: '',
  ...noParty,
  ...(extCode1 && { contactName: '', contactPhone: '' }),
})

/** The fields that change with the customer or the supplier. Without a contact of his, one that was typed before stays. */
export function ofParty(
  { type, attribute1, attribute2, attribute3, attribute4, attribute5 }: TripParty,
  { extCode1, contactName, contactPhone }: WorkForm,
): Partial<WorkForm> {
  const isOther = extCode1 && extCode1 !== attribute1
  return {
    extCode1: attribute1,
    ...(type === 'CUSTOMER_VISIT'
      ? { extCode2: attribute4, extCode3: attribute3 }
      : { extCode2: attribute2 }),
    extCode5: attribute5,
    contactName: attribute4 || (isOther ? '' : contactName),
    contactPhone: attribute3 || (isOther ? '' : contactPhone),
  }
}

export const sentWork = (form: WorkForm): TripWork => ({
  ...pick(form, ['planStartTime', 'planEndTime', 'matterTypeId', 'contactName', 'contactPhone']),
  ...(hasParty(form.systemCode) && pick(form, ['extCode1', 'extCode2', 'extCode3', 'extCode5'])),
})

export const aiResultOf = (remark?: string) =>
  remark === 'PENDING'
    ? 'AI正在检测中,请稍等...'
    : String(readRecord<{ summary: string }>(remark).summary ?? '')

export function tripDates(start?: string, end?: string) {
  const shown = (time: string) => (dayjs(time).isValid() ? dayjs(time).format('YYYY-MM-DD HH:mm') : '—')
  return start ? [start, ...(end ? [end] : [])].map(shown).join(' ～ ') : ''
}
