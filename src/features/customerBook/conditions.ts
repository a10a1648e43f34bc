import { pickBy } from 'es-toolkit'
import type { CustomerQuery } from '@/api/customerBook'
import type { DictItem } from '@/api/dictionary'
import type { Condition } from '@/kit/list/FilterBar.vue'
import { codes } from '@/utils/codes'

export const poolStatuses = codes([
  [1, '无主客户', 'red'],
  [2, '有主客户'],
  [3, '休眠客户', 'amber'],
])

const coded: [title: string, field: keyof CustomerQuery, dictionary: string][] = [
  ['客户类型', 'customerCates', 'customerCate'],
  ['客户分类', 'types', 'customerType'],
  ['客户分级', 'levels', 'level'],
  ['场景类型', 'sceneTypes', 'sceneType'],
  ['客户标签', 'customerLabels', 'labels'],
  ['客户属性', 'customerPropertyList', 'customerProperty'],
  ['客户性质', 'customerNatureList', 'customerNature'],
  ['客户等级', 'customerGradeList', 'customerGrade'],
  ['企业性质', 'orgNatures', 'companyNature'],
  ['是否上市', 'onlineMarket', 'onlineMarket'],
]

/** What customers can be filtered by: the codes of each dictionary that the page has, and three periods. */
export const customerConditions = (
  dictionaries: Record<string, DictItem[]>,
  inPool: boolean,
): Condition[] => [
  ...(inPool ? [{ title: '客户状态', field: 'customerStatuss', options: poolStatuses.entries() }] : []),
  ...coded
    .map(([title, field, dictionary]) => ({ title, field, options: dictionaries[dictionary] ?? [] }))
    .filter(({ options }) => options.length),
  { title: '创建时间', from: 'createStartTime', until: 'createEndTime', mode: 'day' },
  { title: '最近拜访时间', from: 'visitStartTime', until: 'visitEndTime', mode: 'day' },
  { title: '预计购车时间', from: 'predictBuyTimeStart', until: 'predictBuyTimeEnd', mode: 'year-month' },
]

const times: Partial<Record<string, string>> = {
  createStartTime: ' 00:00:00',
  createEndTime: ' 23:59:59',
  visitStartTime: ' 00:00:00',
  visitEndTime: ' 23:59:59',
}

/** The filter as the server takes it: days with their first or last second, and nothing empty. */
export const customerQuery = (filter: Record<string, string>): Partial<CustomerQuery> =>
  Object.fromEntries(
    Object.entries(pickBy(filter, Boolean)).map(([field, text]) => [field, text + (times[field] ?? '')]),
  )
