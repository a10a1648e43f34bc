/*
 * Turns a stored manager visit into the state of a form, and that form into the record to be sent.
 * In between, the same form is read as a snapshot for comparison and as a list of checks before
 * saving. The functions keep no state, so comparing an earlier snapshot with a later one is left
 * to the caller.
 */
import { omit, pick } from 'es-toolkit'
import { entryTypes, keyTask, type EntryContent, type ManagerVisitEntry } from '@/api/marketing/managerVisit'
import type { Check } from '@/utils/checks'
import { timeOfDay } from './log'

/**
 * Without an entry the form starts as an internal key task with empty times and no photos.
 */
export function formOf(entry?: ManagerVisitEntry) {
  const content: EntryContent & Partial<ManagerVisitEntry> = entry ?? {
    type: entryTypes.internal,
    contentType: keyTask,
  }
  return {
    ...content,
    startTime: timeOfDay(entry?.visitStartTime),
    endTime: timeOfDay(entry?.visitEndTime),
    photos: (entry?.pictureList ?? []).map(url => ({ url, fileName: '未命名' })),
  }
}
export type EntryForm = ReturnType<typeof formOf>

/** The form as text, to find out whether anything is unsaved. The customer's type doesn't count. */
export const snapshotOf = ({ photos, ...form }: EntryForm) =>
  Object.entries({
    ...omit(form, ['customerType', 'customerTypeName']),
    photos: photos.map(({ url }) => url).join(),
  })
    .filter(([, value]) => (value ?? '') !== '')
    .map(([field, value]) => `${field}=${value}`)
    .sort()
    .join('\n')

/**
 * Times compare as text, which works because HH:mm has leading zeros: '09:30' comes before
 * '10:00'.
 */
export const checksOf = ({ startTime, endTime, type, customerName }: EntryForm): Check[] => [
  [!startTime, '请选择开始时间'],
  [!endTime, '请选择结束时间'],
  [startTime > endTime, '开始时间要小于结束时间'],
  [type === entryTypes.customer && !customerName, '请选择客户'],
]

const customerFields = [
  'customerName',
  'customerId',
  'goalCustomer',
  'customerType',
  'nameProv',
  'codeProv',
  'nameCity',
  'codeCity',
  'energyVehicleCirculate',
  'purchaseRequire',
  'customerNature',
] as const

/**
 * Only the fields of the chosen type are sent, though the form may still hold the other's. Day
 * '2026-03-10' and time '09:00' give '2026-03-10 09:00:00'. An empty content type would become 0
 * as a number, so it is sent as ''.
 */
export const recordOf = (form: EntryForm, day: string) => ({
  startTime: `${day} ${form.startTime}:00`,
  endTime: `${day} ${form.endTime}:00`,
  type: form.type,
  visitedRemark: form.visitedRemark,
  pictureList: form.photos.map(photo => photo.url),
  ...(form.type === entryTypes.customer
    ? pick(form, customerFields)
    : { contentType: Number(form.contentType) || '', keyTaskClassifiy: form.keyTaskClassifiy }),
})
