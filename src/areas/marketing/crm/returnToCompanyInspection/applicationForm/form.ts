import { cloneDeep, omit } from 'es-toolkit'
import type { DictItem, Dictionaries } from '@/api/dictionary'
import { meals, mealsOf } from '@/api/marketing/itineraryRules'
import {
  itineraryAnswers,
  itineraryTexts,
  visitReasons,
  type BackCompanyInspection,
  type BudgetEntry,
  type Company,
  type InspectionDetail,
  type Itinerary,
  type Meal,
  type MealRow,
  type Visitor,
} from '@/api/marketing/returnToCompanyInspection'
import { codes } from '@/utils/codes'
import { decimalText } from '@/utils/number'

export const visitTypes = codes([
  [visitReasons.order, '订单类'],
  [visitReasons.inspection, '考察类'],
])

const dictionaryCode = (name: string) => `back_company_inspection_${name}`

export const dictionaryCodes = [
  ...[
    'arrival_station',
    'decision_type',
    'hotel',
    'restaurant',
    'activity_type',
    'status',
    'visit_type',
    'itinerary_type',
    'budget_item',
    'reception_fee_level',
    'reception_visit_item',
  ].map(dictionaryCode),
  ...[1, 2, 3, 4].map(type => dictionaryCode(`reception_fee_level_detail_${type}`)),
  'vehicle_model',
]

export const entriesIn = (dictionaries: Partial<Dictionaries>, name: string) =>
  dictionaries[name] ?? dictionaries[dictionaryCode(name)] ?? []

export const stepNames = ['基本信息', '来访人员', '活动行程', '活动预算']

/** A record with these fields, all empty. */
export const empty = <Field extends string>(...fields: Field[]) =>
  Object.fromEntries(fields.map(field => [field, ''])) as Record<Field, ''>

/** The fields that choosing a company fills in. */
export const noCustomer = () => ({
  ...empty('customerName', 'customerId', 'customerCate', 'customerType', 'customerLevel', 'companyAiSummary'),
  orderRecordList: [],
})

export const newCompany = (customerType1 = ''): Company => ({
  ...noCustomer(),
  ...empty('id', 'companyInfoSupplement'),
  customerType1,
})

export const employer = (company?: Company) => ({
  companyName: company?.customerName ?? '',
  companyId: company?.customerId ?? '',
  customerCate: company?.customerCate ?? '',
})

export const newVisitor = (company?: Company, isMainGuest = 1): Visitor => ({
  ...empty(
    'id',
    'visitorName',
    'phone',
    'gender',
    'position',
    'decisionType',
    'decisionTypeName',
    'remark',
    'sortNo',
  ),
  ...employer(company),
  isMainGuest,
})

export const newMealRow = (meal: Meal): MealRow =>
  empty(`${meal}MealTime`, `${meal}RestaurantName`, `${meal}RestaurantNameDesc`)

export const newItinerary = (kinds: DictItem[]): Itinerary[] =>
  kinds
    .filter(({ dicValue }) => dicValue !== '园区用餐')
    .map(({ dicCode, dicValue }) => ({
      ...empty(...itineraryAnswers, ...itineraryTexts),
      itineraryType: String(dicCode),
      itineraryTypeName: dicValue,
      mealType: [],
      lunchList: [],
      dinnerList: [],
    }))

export const newBudgetEntry = (
  { dicCode, dicValue }: DictItem = { dicCode: 0, dicValue: '' },
): BudgetEntry => ({
  ...empty('id', 'applyAmount', 'overAmount'),
  budgetItem: dicCode,
  budgetItemName: dicValue,
})

export const newApplication = (): BackCompanyInspection => ({
  ...empty('id', 'status', 'createTime'),
  type: '1',
  basicInfo: {
    ...empty(
      'intentionCarNum',
      'receptionFeeLevel',
      'receptionFeeLevelName',
      'receptionFeeLevelDetail',
      'receptionFeeLevelDetailName',
      'visitBackground',
      'companyInfoSupplement',
      'arriveTime',
      'returnTime',
      'receptionCarType',
      'estimatedMileage',
      'accompanyLeader',
    ),
    visitType: visitReasons.order,
    needAssignReception: 1,
    customerList: [newCompany()],
  },
  visitorList: [newVisitor()],
  itineraryList: [],
  budgetList: [],
})

/** The form as it is sent: with the basic information both flat and nested, and the meals as one number. */
export function toWire(form: BackCompanyInspection) {
  const sent = cloneDeep(form)
  const mealEntry = sent.itineraryList.find(entry => entry.itineraryTypeName === '用餐')
  for (const entry of sent.itineraryList) {
    const chosen = entry.mealType
    if (!Array.isArray(chosen)) entry.mealType = entry === mealEntry ? '' : chosen
    else if (entry === mealEntry) entry.mealType = chosen.length === 2 ? 0 : chosen[0]
    else if (!chosen.length) entry.mealType = ''
  }
  return { ...sent, ...sent.basicInfo }
}

/** The rows of a meal. Without a list of them, the entry itself holds the only one. */
export function mealRowsOf(entry: Itinerary, meal: Meal) {
  if (entry[`${meal}List`]?.length) return entry[`${meal}List`]!
  const fields = (['MealTime', 'RestaurantName', 'RestaurantNameDesc'] as const).map(
    field => `${meal}${field}` as const,
  )
  const row: Itinerary = Object.fromEntries(fields.map(field => [field, entry[field] ?? '']))
  return row[fields[0]] || row[fields[1]] ? [row] : []
}

function readMeals(entry: Itinerary) {
  const chosen = mealsOf(entry)
  const read = { ...entry, mealType: chosen.map(one => one.code) }
  for (const one of meals) {
    const rows = mealRowsOf(entry, one.meal)
    read[`${one.meal}List`] = !rows.length && chosen.includes(one) ? [newMealRow(one.meal)] : rows
  }
  return read
}

export const toForm = (answer: InspectionDetail): BackCompanyInspection => ({
  ...newApplication(),
  ...answer,
  basicInfo: cloneDeep(omit(answer, ['visitorList', 'budgetList', 'itineraryList'])),
  itineraryList: answer.itineraryList.map(entry =>
    entry.itineraryTypeName === '用餐' ? readMeals(entry) : entry,
  ),
})

// Corrects typed numbers

const withoutZeros = (text: string) => (text.startsWith('0.') ? text : text.replace(/^0+/, ''))

export const cleanCount = (typed = '') => withoutZeros(typed.replace(/\D/g, ''))
export const cleanMileage = (typed = '') => withoutZeros(decimalText(typed))

export function cleanAmount(typed = '') {
  const cut = decimalText(typed, 2)
  return (cut.length > 1 ? withoutZeros(cut) : cut).replace(/^\.$/, '')
}
