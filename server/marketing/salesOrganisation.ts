import { collection, type Stored } from '@server/core/database'
import { members, type Member } from '@server/core/people'

/** A branch of the sales company, or one of its regions. Whoever manages a unit reads all that lies in it. */
interface SalesUnit {
  name: string
  /** Missing for a branch. */
  parentId?: number
  managerIds: number[]
  memberIds: number[]
}

const demoUnits = [
  { id: 301, name: '华东分公司', managers: '王海涛', staff: '' },
  { id: 302, name: '浙江省区', parentId: 301, managers: '周宁', staff: '陈立 李娜 张文博' },
  { id: 303, name: '江苏省区', parentId: 301, managers: '刘思远', staff: '杨帆' },
  { id: 304, name: '华北分公司', managers: '黄晓明', staff: '' },
  { id: 305, name: '河北省区', parentId: 304, managers: '黄晓明', staff: '徐佳' },
]

const companyId = 12

export const salesUnits = collection<SalesUnit>('salesUnits', () => {
  const idsOf = (names: string) =>
    names
      .split(' ')
      .flatMap(name => members.find(one => one.orgId === companyId && one.name === name)?.id ?? [])
  return demoUnits.map(({ managers, staff, ...unit }) => ({
    ...unit,
    managerIds: idsOf(managers),
    memberIds: idsOf(staff),
  }))
})

type Unit = Stored<SalesUnit>

const within = (unit: Unit): Unit[] => [
  unit,
  ...salesUnits.all(one => one.parentId === unit.id).flatMap(within),
]
const above = (unit: Unit | undefined): Unit[] =>
  unit ? [unit, ...above(salesUnits.get(unit.parentId))] : []

/** Where somebody works: for a manager, the lowest unit that he manages. */
export const unitOf = (memberId: number | undefined) =>
  salesUnits.find(one => one.memberIds.includes(memberId!)) ??
  salesUnits.all(one => one.managerIds.includes(memberId!)).at(-1)

const managedBy = (memberId: number) => salesUnits.all(one => one.managerIds.includes(memberId))

export const isSalesManager = (memberId: number) => managedBy(memberId).length > 0

/** The units whose customers somebody may read: the own one, and all below those that he manages. */
export function unitsReadBy(memberId: number) {
  const own = unitOf(memberId)
  return new Set([...(own ? [own] : []), ...managedBy(memberId).flatMap(within)].map(({ id }) => id))
}

/** Who decides about somebody's requests: the next manager up; for the head of a branch, the other heads. */
export function managersOf(memberId: number) {
  const heads = salesUnits.all(one => !one.parentId).flatMap(one => one.managerIds)
  return [...above(unitOf(memberId)).map(one => one.managerIds), heads]
    .map(ids => ids.filter(id => id !== memberId))
    .find(ids => ids.length)!
}

/** The branch and the region of a unit, as lists name them. */
export function placeInCompany(unitId: number | undefined) {
  const [region, branch] = above(salesUnits.get(unitId))
  return { subCompanyName: (branch ?? region)?.name ?? '', provinceAreaName: branch ? region.name : '' }
}

/** Everybody who sells, in the units that the member may read, or in the whole company. */
export const salesPeople = (unitIds?: Set<number>): Stored<Member>[] =>
  members.all(one => {
    const unit = unitOf(one.id)
    return Boolean(unit && one.valid && one.workStatus && (!unitIds || unitIds.has(unit.id)))
  })
