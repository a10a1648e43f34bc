import { customerCates, type CustomerFields, type PropertyDemand } from '@/api/customerBook'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'

const isNoAmount = (value = '') => !isEmpty(value) && !/^\d+(\.\d+)?$/.test(value.trim())

export const demandChecks = ({ demandArea, demandPrice }: PropertyDemand = {}): Check[] => [
  [isNoAmount(demandArea), '意向面积应为不小于0的数字'],
  [isNoAmount(demandPrice), '意向价格应为不小于0的数字'],
]

/** A visit needs all fields of the demand. */
export const wholeDemandChecks = (demand: PropertyDemand = {}): Check[] => [
  [isEmpty(demand.demandCurrentUse), '请选择需求生态', '需求业态'],
  [isEmpty(demand.projectName), '请选择意向项目'],
  [isEmpty(demand.demandArea), '请输入意向面积'],
  [isEmpty(demand.demandPrice), '请输入意向价格'],
  [isEmpty(demand.demandPriceUnit), '请选择意向价格单位'],
  [isEmpty(demand.demandType), '请选择意向类型'],
  [isEmpty(demand.levelOfInterest), '请选择意向程度'],
]

const shopsAndOffices = ['7', '3']

/** The first level of which one criterion fits: a company's attribute or scale, or more than this area. */
const levels = [
  { level: '1', attributes: ['16', '11', '13', '14'], commercial: 2000, other: 10_000 },
  { level: '2', attributes: ['15'], commercial: 1000, other: 5000 },
  { level: '3', attributes: [], commercial: 300, other: 1000 },
]

/** The level of a customer who looks for premises, from "1" to "4". */
export function levelOf(
  { customerCate, cusProperty = '', orgSale }: Partial<CustomerFields>,
  { demandCurrentUse = '', demandArea }: PropertyDemand = {},
) {
  const isPerson = String(customerCate) === customerCates.person
  const [attributes, scale] = isPerson ? [[], ''] : [cusProperty.split(','), String(orgSale)]
  const use = shopsAndOffices.includes(demandCurrentUse) ? 'commercial' : 'other'
  const best = levels.find(
    one =>
      one.attributes.some(code => attributes.includes(code)) ||
      scale === one.level ||
      Number(demandArea) > one[use],
  )
  return best?.level ?? '4'
}
