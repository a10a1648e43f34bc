import dayjs, { type Dayjs } from 'dayjs'
import { range } from 'es-toolkit'
import type { BranchAuthority } from '@/api/marketing/salesOrganisation'
import { roleFlags } from '@/features/salesOrganisation/roleFlags'

/** An entry of a filter. An empty code stands for all. */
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
  /** Why the filter can't be opened yet. */
  refusal?: string | false
}

export const any = (name: string): Choice => ({ code: '', name })

const types = (title: string, names: string[]) => [any(title), ...names.map(name => ({ code: name, name }))]
export const vehicleTypes = types('车辆类型', ['牵引车', '搅拌车', '自卸车', '载货车', '专用车', '其他'])
export const fuelTypes = types('燃料类型', ['电动', '氢燃料', '混合动力', '新能源'])

/** The last day that the network has figures for. */
export const referenceDay = (today?: string) => dayjs(today).subtract(3, 'day')

const countdown = (all: string, last: number, unit: string) => [
  any(all),
  ...range(last, 0, -1).map(code => ({ code, name: code + unit })),
]

export const monthsUpTo = (last: Dayjs) => countdown('全年', last.month() + 1, '月')

export const daysUpTo = (last: Dayjs, month: number) =>
  countdown('全月', month === last.month() + 1 ? last.date() : last.month(month - 1).daysInMonth(), '日')

/** Three branches have no market of their own. */
export const isOffered = ({ code }: Choice) => ![7379, 7132, 100617].includes(Number(code))

const choiceOf = (node?: { deptId: number; deptName: string }): Choice | undefined =>
  node && { code: String(node.deptId), name: node.deptName }

/** The user's own branch and region, and whether his rights fix them. */
export function locksOf(areaList: BranchAuthority[]) {
  const { isPageAdmin, isCompanyManager, isAreaManager, companyDisabled } = roleFlags(areaList)
  const regions = areaList.at(0)?.deptList ?? []
  const isManager = isCompanyManager || isAreaManager
  return {
    branch: choiceOf(areaList.at(0)),
    region: choiceOf(regions.at(0)),
    companyDisabled,
    deptDisabled: !isPageAdmin && !(isManager && regions.length > 1),
  }
}

/** The cities on offer: all for managers, and his own for a customer manager. */
export function filterCityList(cities: Choice[], areaList: BranchAuthority[], inPopup: boolean) {
  try {
    const { isPageAdmin, isCompanyManager, isAreaManager, isCustomerManager } = roleFlags(areaList)
    if (isPageAdmin || isCompanyManager || isAreaManager) return cities
    if (!isCustomerManager) return []
    const codes = areaList[0].deptList[0].deptList[0].areaCodeList
    if (Array.isArray(codes)) return cities.filter(({ code }) => !code || codes.includes(String(code)))
    const fault = 'areaCodeList is not an array'
    if (inPopup) throw new TypeError(fault)
    console.warn(fault)
  } catch (fault) {
    console.error(inPopup ? '过滤城市列表时发生错误:' : 'Error in filterCityList:', fault)
  }
  return []
}
