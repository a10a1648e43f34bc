import { storage } from '@/device/storage'

interface Entry {
  dicCode?: string | number
  dicValue: string
}

/**
 * Where the texts of a coded field come from, by the kind of field: the storage key under which the list pages
 * keep a dictionary, or the entries themselves.
 */
const sources: Record<string, string | Entry[]> = {
  intervieweePosition: 'intervieweePosition',
  visitType: 'visitTypeArr',
  nextVisitType: 'visitTypeArr',
  predictBuyTime: 'predictBuyTime',
  predictBuyCarName: 'intentionTruck',
  visitEvaluate: 'visitEvaluate',
  level: 'customerLevel',
  type: 'customerType',
  orgTrade: 'orgTrade',
  orgPeopleNum: 'orgPeopleNum',
  orgSale: 'orgSale',
  role: 'customerRole',
  buyerRole: 'buyerRole',
  standpoint: 'standpoint',
  customerSource: 'customerSource',
  productCompetitiveness: 'productCompetitiveness',
  serviceCompetitiveness: 'productCompetitiveness',
  financialCompetitiveness: 'productCompetitiveness',
  customerCompetitiveness: 'productCompetitiveness',
  lineOperated: 'lineOperated',
  overload: 'overload',
  paymentMethod: 'paymentMethod',
  workType: 'workLogType',
  source: [
    { dicCode: 'activity', dicValue: '活动' },
    { dicCode: 'visit', dicValue: '拜访' },
    { dicCode: 'customer', dicValue: '客户' },
  ],
  status: [
    { dicCode: 0, dicValue: '待拜访' },
    { dicCode: 1, dicValue: '已购车' },
    { dicCode: 2, dicValue: '已取消' },
  ],
  content: ['出差', '休假', '其它'].map(text => ({ dicCode: text, dicValue: text })),
  weightLightType: [
    { dicCode: 'isWeight', dicValue: '重卡需求' },
    { dicCode: 'isLight', dicValue: '轻卡需求' },
  ].map(entry => ({ ...entry, dicType: 'required_car_type', dicDesc: '需求车辆类型' })),
  /** The contacts of the chosen customer: only the page has them. */
  contacts: [],
}

/** "Not decided yet", which records hold although the stored lists lack it. */
const pending: Record<string, Entry> = {
  predictBuyTime: { dicCode: 100, dicValue: '待定' },
  predictBuyCarName: { dicCode: 'MODEL20230711888', dicValue: '待定' },
}

/** The entries that name the codes of a field: none for a kind that only its page knows. */
export function dictionaryOf(kind: string): Entry[] {
  const source = sources[kind] ?? []
  const entries = typeof source === 'string' ? storage.get<Entry[]>(source) || [] : source
  return pending[kind] ? [...entries, pending[kind]] : entries
}

/** What a record keeps of an entry: its code, or its text if it has none. */
export const codeOf = ({ dicCode, dicValue }: Entry) => dicCode ?? dicValue

/** The text of a code, or none. The number 1 and the text "1" are the same code. */
export const dictText = (code: unknown, entries: readonly Entry[]) =>
  entries.find(entry => String(codeOf(entry)) === String(code))?.dicValue ?? ''
