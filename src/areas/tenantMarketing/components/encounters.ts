import { omit } from 'es-toolkit'
import type { PropertyDemand } from '@/api/customerBook'
import type { Dictionaries } from '@/api/dictionary'
import type { Encounter, EncounterKind } from '@/api/tenantMarketing/encounters'
import { stored } from '@/device/storage'
import type { FormItem } from './formItems'

/** The reception or cold visit that is becoming a customer, for as long as that form is open. */
export const transferData = stored<Encounter>('transfer-data', { until: 'switchOrg' })

/** For another record. With its id, saving that would change the original. */
export const copyOfDemand = (demand: PropertyDemand = {}): PropertyDemand => omit(demand, ['id'])

type Item = FormItem<keyof Encounter>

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
    required: true,
  })
  const person: Item[] = [
    { key: 'name', label: '客户名称', inputProps: { maxlength: 100 }, required: true },
    { key: 'phone', label: '客户电话' },
  ]
  const place: Item[] = [
    { key: 'provinceName', label: '省市区', inputType: 'Address' },
    {
      key: 'address',
      label: '详细地址',
      inputType: 'Textarea',
      inputProps: { maxlength: 100, disabled: isGetLocation || undefined },
      required: needsProof,
    },
  ]
  const category = select('customerCate', '客户类型', 'customerCate')
  const time: Item = {
    key: fields.time,
    label: `${noun}时间`,
    inputType: 'Date',
    inputProps: { disabled: needsProof || undefined },
    required: true,
  }
  return needsProof
    ? [...person, category, time, ...place]
    : [...person, ...place, category, select('receiptionType', '接待类别', 'customerSource'), time]
}
