import { omit } from 'es-toolkit'
import type { PropertyDemand } from '@/api/customerBook'
import type { Dictionaries } from '@/api/dictionary'
import { demandChecks } from '@/api/tenantMarketing/demand'
import { encounterStatuses, type Encounter, type EncounterKind } from '@/api/tenantMarketing/encounters'
import { stored } from '@/device/storage'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { isPhoneNumber } from '@/utils/phoneNumbers'
import { validate, type FormItem } from './formItems'

/** The reception or cold visit that is becoming a customer, for as long as that form is open. */
export const transferData = stored<Encounter>('transfer-data', { until: 'switchOrg' })

/** For another record. With its id, saving that would change the original. */
export const copyOfDemand = (demand: PropertyDemand = {}): PropertyDemand => omit(demand, ['id'])

type Item = FormItem<keyof Encounter>

const needed = { required: true, rules: { required: true } }

export function baseItems(
  { noun, fields, needsProof }: EncounterKind,
  dictionaries: Dictionaries<'customerCate' | 'customerSource'>,
  isGetLocation: boolean,
): Item[] {
  const select = (key: keyof Encounter, label: string, type: keyof typeof dictionaries): Item => ({
    key,
    label,
    inputType: 'Select',
    inputProps: { entries: dictionaries[type] },
    ...needed,
  })
  const person: Item[] = [
    { key: 'name', label: '客户名称', inputProps: { maxlength: 100 }, ...needed },
    { key: 'phone', label: '客户电话', rules: { pattern: isPhoneNumber } },
  ]
  const region: Item = { key: 'provinceName', label: '省市区', inputType: 'Address' }
  const address: Item = {
    key: 'address',
    label: '详细地址',
    inputType: 'Textarea',
    inputProps: { maxlength: 100, disabled: isGetLocation || undefined },
  }
  const category = select('customerCate', '客户类型', 'customerCate')
  const time: Item = { key: fields.time, label: `${noun}时间`, inputType: 'Date', ...needed }
  return needsProof
    ? [
        ...person,
        category,
        { ...time, inputProps: { disabled: true } },
        { ...region, ...needed },
        { ...address, ...needed },
      ]
    : [...person, region, address, category, select('receiptionType', '接待类别', 'customerSource'), time]
}

export const summaryItems = ({ noun, fields }: EncounterKind): Item[] => [
  {
    key: fields.remark,
    label: `${noun}总结`,
    inputType: 'Textarea',
    inputProps: { maxlength: 500 },
    rules: { required: true },
  },
]

/** What a record must have to be saved with its status. */
export function encounterChecks(kind: EncounterKind, items: Item[], record: Encounter): Check[] {
  const status = record[kind.fields.status]
  const isEnd = status === encounterStatuses.done
  return [
    ...validate(items, record),
    [kind.needsProof && status !== encounterStatuses.cancelled && !record[kind.fields.photo], '请拍现场照片'],
    [isEnd && isEmpty(record.phone), '客户电话不能为空'],
    ...(isEnd ? validate(summaryItems(kind), record) : []),
    ...demandChecks(record.customerDemandZsyDTO),
  ]
}
