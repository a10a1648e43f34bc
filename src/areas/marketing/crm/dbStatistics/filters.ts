import dayjs, { type Dayjs } from 'dayjs'
import { range } from 'es-toolkit'
import type { BranchAuthority } from '@/api/marketing/salesOrganisation'
import { roleFlags } from '@/features/salesOrganisation/roleFlags'

/** An empty code doesn't narrow anything. */
export interface Choice {
  code: string | number
  name: string
}

/** One filter, as its button shows it. */
export interface Filter {
  chosen: Choice
  choices: Choice[]
  choose(choice: Choice): void
  isLocked?: boolean
  /** Why it can't be opened yet. */
  refusal?: string | false
}

export const any = (name: string): Choice => ({ code: '', name })

const types = (title: string, names: string[]) => [any(title), ...names.map(name => ({ code: name, name }))]
export const vehicleTypes = types('车辆类型', ['牵引车', '搅拌车', '自卸车', '载货车', '专用车', '其他'])
export const fuelTypes = types('燃料类型', ['电动', '氢燃料', '混合动力', '新能源'])

/** The last day that the network has figures for. */
export const referenceDay = () => dayjs().subtract(3, 'day')

const countdown = (all: string, last: number, unit: string) => [
  any(all),
  ...range(last, 0, -1).map(code => ({ code, name: code + unit })),
]

export const monthsUpTo = (last: Dayjs) => countdown('全年', last.month() + 1, '月')

export const daysUpTo = (last: Dayjs, month: number) =>
  countdown('全月', month === last.month() + 1 ? last.date() : last.month(month - 1).daysInMonth(), '日')

/** These branches have no market of their own. */
export const isOffered = ({ code }: Choice) => ![7379, 7132, 100617].includes(Number(code))

const choiceOf = (node?: { deptId: number; deptName: string }): Choice | undefined =>
  node && { code: String(node.deptId), name: node.deptName }

/** What the user's rights settle: the own branch and region, whether each is fixed, and the cities on offer. */
export function locksOf(areaList: BranchAuthority[]) {
  const { isPageAdmin, isCompanyManager, isAreaManager, isCustomerManager, companyDisabled } =
    roleFlags(areaList)
  const regions = areaList.at(0)?.deptList ?? []
  const isManager = isCompanyManager || isAreaManager
  const cities = isCustomerManager ? regions[0].deptList[0].areaCodeList : undefined
  return {
    branch: choiceOf(areaList.at(0)),
    region: choiceOf(regions.at(0)),
    companyDisabled,
    deptDisabled: !isPageAdmin && !(isManager && regions.length > 1),
    offersCity: ({ code }: Choice) =>
      isPageAdmin || isManager || (Array.isArray(cities) && (!code || cities.includes(String(code)))),
  }
}
