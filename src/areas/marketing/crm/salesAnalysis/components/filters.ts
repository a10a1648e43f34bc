import dayjs from 'dayjs'
import type { SalesBranch } from '@/api/marketing/salesOrganisation'

/** The code of the entry that stands for all of a multiple choice. */
export const all = '0'

export type Entry = { id: string; name: string }
/** The whole country has no id. */
export type Company = { deptId?: number; name: string }

/** What the cards' filters offer. */
export interface Choices {
  companies: Company[]
  tree: SalesBranch[]
  scenes: Entry[]
}

export interface Region {
  company: Company
  /** On offer. */
  provinces: Entry[]
  deptIds: string[]
}

export const wholeCountry = (): Region => ({
  company: { name: '全国' },
  provinces: [{ id: all, name: '省区' }],
  deptIds: [all],
})

/** After "全国" the former company's provinces stay on offer. */
export function withCompany({ provinces }: Region, company: Company, tree: SalesBranch[]): Region {
  const branch = tree.find(one => one.id === company.deptId)
  const own = branch && [
    provinces[0],
    ...(branch.children ?? []).map(({ id, name }) => ({ id: String(id), name })),
  ]
  return { company, provinces: own ?? provinces, deptIds: [all] }
}

export const regionParams = ({ company, deptIds }: Region) => ({
  companyId: company.deptId,
  deptId: deptIds.includes(all) ? undefined : deptIds.join(),
})

/** The first that is chosen, and how many more: "浙江省区+2". */
export const labelOf = (entries: Entry[], [first, ...more]: string[]) =>
  (entries.find(one => one.id === first)?.name ?? '') + (more.length ? `+${more.length}` : '')

/** Seven days or months, up to the day's. */
export function windowAround(day: string, unit: 'day' | 'month') {
  const form = unit === 'day' ? 'YYYY-MM-DD' : 'YYYY-MM'
  return { trendStartTime: dayjs(day).subtract(6, unit).format(form), trendEndTime: dayjs(day).format(form) }
}
