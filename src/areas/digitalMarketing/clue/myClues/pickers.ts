import type { ClueRecord } from '@/api/digitalMarketing/leads'
import {
  getConditionList,
  getFailReasonList,
  getFocusTagList,
  getTasteOfficerList,
  getTypeList,
  truckCategory,
} from '@/api/digitalMarketing/options'
import {
  licensingWayList,
  purchaseTypeList,
  resistancePointOptions,
} from '@/areas/digitalMarketing/clue/followUpOptions'
import { IntentionCarTypeHandle } from '@/utils/format'

export interface Option {
  id: string | number
  /** The name that the lead stores. The list shows `title` and `note` instead, if given. */
  name: string
  title?: string
  note?: string
}

/** A field of a lead that is chosen from a list. */
interface Picker {
  label: string
  field: keyof ClueRecord
  /** The field for the names, where `field` holds ids. */
  names?: keyof ClueRecord
  multiple?: boolean
  options: () => Option[] | Promise<Option[]>
}

const configured = async (typeId: number) => (await getTypeList({ typeId })).data

const table = {
  select_level: {
    label: '意向等级',
    field: 'intentionLevel',
    names: 'intentionLevelName',
    options: async () => (await configured(6)).map(({ id, desc = '' }) => ({ id, name: desc })),
  },
  select_reason: {
    label: '暂败原因',
    field: 'failReason',
    names: 'failReasonName',
    options: async () => (await getFailReasonList()).map(({ id, failReason }) => ({ id, name: failReason })),
  },
  select_working: {
    label: '工况场景',
    field: 'workingConditionId',
    names: 'workingCondition',
    multiple: true,
    options: async () => (await getConditionList()).map(({ id, tag }) => ({ id, name: tag })),
  },
  select_car: {
    label: '意向车型',
    field: 'intentionCarType',
    names: 'intentionCarTypeName',
    multiple: true,
    options: async () =>
      (await configured(2))
        .filter(({ attr1 }) => !attr1 || attr1 === truckCategory)
        .map(({ id, configName = '' }) => ({ id, name: configName })),
  },
  select_focusTag: {
    label: '关注点',
    field: 'focusTagId',
    names: 'focusTag',
    multiple: true,
    options: async () => (await getFocusTagList()).map(({ id, focusTag }) => ({ id, name: focusTag })),
  },
  select_tasting: {
    label: '品鉴官',
    field: 'tastingId',
    names: 'tastingName',
    options: async () =>
      (await getTasteOfficerList()).map(({ id, name, phone, province, city, purchasedVehicle }) => ({
        id,
        title: `${name} (${phone})`,
        name: `${name} (${phone}) ${province}${city} ${purchasedVehicle}`,
        note: `${purchasedVehicle} ${province}${city}`,
      })),
  },
  select_delivery: {
    label: '提车方式',
    field: 'deliveryWay',
    options: async () =>
      (await configured(15)).map(({ configName = '' }) => ({ id: configName, name: configName })),
  },
  select_purchase: { label: '付款方式', field: 'purchaseMethod', options: () => purchaseTypeList },
  select_licensing: { label: '上户方式', field: 'licensingWay', options: () => licensingWayList },
  select_point: {
    label: '核心抗拒点',
    field: 'coreResistancePoint',
    multiple: true,
    options: () => resistancePointOptions,
  },
} satisfies Record<string, Picker>

export type PickerName = keyof typeof table
export const pickers: Record<PickerName, Picker> = table

export const pickerOf = (field?: string) =>
  (Object.keys(pickers) as PickerName[]).find(name => pickers[name].field === field)

export function chosenText(lead: ClueRecord, name: PickerName) {
  const { field, names = field } = pickers[name]
  return IntentionCarTypeHandle(lead[names] as string)
}

export function setChosen(lead: ClueRecord, name: PickerName, chosen: Option[]) {
  const { field, names, multiple } = pickers[name]
  Object.assign(lead, {
    [field]: multiple ? chosen.map(one => one.id).join() : chosen.at(0)?.id,
    ...(names && { [names]: chosen.map(one => one.name).join() }),
  })
}
