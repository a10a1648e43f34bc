import { pickBy } from 'es-toolkit'
import { customerStatusNames, type CustomerQuery } from '@/api/customerBook'
import type { DictItem } from '@/api/dictionary'
import type { Condition } from '@/kit/list/FilterBar.vue'
import { codes } from '@/utils/codes'

/** Whether a company is listed at a stock exchange, as `onlineMarket` holds it. */
export const listing = codes([
  ['1', '上市公司'],
  ['0', '非上市公司'],
])

type Filter =
  | { field: keyof CustomerQuery; dictionary: string }
  | Omit<Extract<Condition, { from: string }>, 'title'>

/** All filters of customer lists. Each market chooses from them. */
const filters = {
  客户类型: { field: 'customerCates', dictionary: 'customerCate' },
  客户分类: { field: 'types', dictionary: 'customerType' },
  客户分级: { field: 'levels', dictionary: 'level' },
  场景类型: { field: 'sceneTypes', dictionary: 'sceneType' },
  客户标签: { field: 'customerLabels', dictionary: 'labels' },
  客户属性: { field: 'customerPropertyList', dictionary: 'customerProperty' },
  客户性质: { field: 'customerNatureList', dictionary: 'customerNature' },
  客户等级: { field: 'customerGradeList', dictionary: 'customerGrade' },
  企业性质: { field: 'orgNatures', dictionary: 'companyNature' },
  是否上市: { field: 'onlineMarket', dictionary: 'onlineMarket' },
  创建时间: { from: 'createStartTime', until: 'createEndTime', mode: 'day' },
  最近拜访时间: { from: 'visitStartTime', until: 'visitEndTime', mode: 'day' },
  预计购车时间: { from: 'predictBuyTimeStart', until: 'predictBuyTimeEnd', mode: 'year-month' },
} satisfies Record<string, Filter>

export type FilterName = keyof typeof filters

/** Returns the dictionaries to load for these filters. The labels have an operation of their own. */
export const filterDictionaries = (names: FilterName[]) =>
  names
    .map(name => filters[name])
    .flatMap(filter => ('dictionary' in filter ? [filter.dictionary] : []))
    .filter(type => !['labels', 'onlineMarket'].includes(type))

/** Returns the filters for the `FilterBar`, also while their options are loading. */
export function customerConditions(
  names: FilterName[],
  dictionaries: Record<string, DictItem[]>,
  inPool: boolean,
): Condition[] {
  const entries: typeof dictionaries = { ...dictionaries, onlineMarket: listing.entries() }
  const named = names.map((title): Condition => {
    const filter: Filter = filters[title]
    if ('from' in filter) return { title, ...filter }
    return { title, field: filter.field, options: entries[filter.dictionary] ?? [] }
  })
  return inPool
    ? [{ title: '客户状态', field: 'customerStatuss', options: customerStatusNames.entries() }, ...named]
    : named
}

const timesOfDay: Partial<Record<string, string>> = {
  createStartTime: ' 00:00:00',
  createEndTime: ' 23:59:59',
  visitStartTime: ' 00:00:00',
  visitEndTime: ' 23:59:59',
}

/** Returns the filter for a request: without empty fields, and days with their first or last second. */
export const customerQuery = (filter: Record<string, string>): Partial<CustomerQuery> =>
  Object.fromEntries(
    Object.entries(pickBy(filter, Boolean)).map(([field, text]) => [field, text + (timesOfDay[field] ?? '')]),
  )
