import dayjs from 'dayjs'
import type { SalesBranch } from '@/api/marketing/salesOrganisation'

/** The code of the entry that stands for all of a multiple choice. */
export const all = '0'

export type Entry = { id: string; name: string }
/** A branch. The whole country has no id. */
export type Company = { deptId?: number; name: string }

/** The choices in the cards' filters. */
export interface Choices {
  companies?: Company[]
  tree: SalesBranch[]
  scenes: Entry[]
}

export interface Region {
  company: Company
  /** The last branch that was chosen. With "全国", its provinces are still on offer. */
  branchId?: number
  deptIds: string[]
}

export const wholeCountry = (): Region => ({ company: { name: '全国' }, deptIds: [all] })

export const withCompany = ({ branchId }: Region, company: Company): Region => ({
  company,
  branchId: company.deptId ?? branchId,
  deptIds: [all],
})

/** The provinces on offer. Without a branch there are none. */
export const provincesOf = ({ branchId }: Region, tree: SalesBranch[]): Entry[] => [
  { id: all, name: '省区' },
  ...(tree.find(one => one.id === branchId)?.children ?? []).map(({ id, name }) => ({
    id: String(id),
    name,
  })),
]

export const regionParams = ({ company, deptIds }: Region) => ({
  companyId: company.deptId,
  deptId: deptIds.includes(all) ? undefined : deptIds.join(),
})

/** The first chosen entry, and the number of others: "浙江省区+2". */
export const labelOf = (entries: Entry[], [first, ...more]: string[]) =>
  (entries.find(one => one.id === first)?.name ?? '') + (more.length ? `+${more.length}` : '')

/** The seven days or months that end with this day. */
export function windowAround(day: string, unit: 'day' | 'month') {
  const form = unit === 'day' ? 'YYYY-MM-DD' : 'YYYY-MM'
  return { trendStartTime: dayjs(day).subtract(6, unit).format(form), trendEndTime: dayjs(day).format(form) }
}
