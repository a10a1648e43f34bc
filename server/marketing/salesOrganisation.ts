import { difference, uniq } from 'es-toolkit'
import type { SalesRegion } from '@/api/marketing/salesOrganisation'
import { at, cast, orgs, type Actor } from '@server/core/cast'
import { collection, type Stored } from '@server/core/database'
import { members, type Member } from '@server/core/people'
import { deriveRoles } from '@server/core/standing'
import { internationalCast } from '@server/gcustomer/cast'
import { tenantCast } from '@server/tenantMarketing/cast'
import { salesCast } from './cast'

/** A branch of the sales company, or one of its regions. Whoever manages a unit reads all that lies in it. */
export interface SalesUnit {
  name: string
  /** Missing for a branch. */
  parentId?: number
  /** Of a region. A city's code begins with its province's. */
  provinceCodes: string[]
  managerIds: number[]
  memberIds: number[]
  /** The cities that each representative is responsible for, by member. */
  cityCodes: Record<number, string[]>
}

type Staff = [representative: Actor, cityCodes: string][]

const demoUnit = (id: number, name: string, managers: Actor | Actor[], staff: Staff = []) => ({
  id,
  name,
  provinceCodes: [],
  managerIds: [managers].flat().map(one => one.memberId),
  memberIds: staff.map(([{ memberId }]) => memberId),
  cityCodes: Object.fromEntries(
    staff.map(([{ memberId }, cities]) => [memberId, cities.match(/\d+/g) ?? []]),
  ),
})

const demoRegion = (parentId: number, provinceCodes: string[], ...unit: Parameters<typeof demoUnit>) => ({
  ...demoUnit(...unit),
  parentId,
  provinceCodes,
})

export const salesUnits = collection<SalesUnit>('salesUnits', () => [
  demoUnit(301, '华东分公司', cast.branchHead),
  demoRegion(301, ['33'], 302, '浙江省区', cast.provinceManager, [
    [cast.salesperson, '3301 3302 3303 3304 3305 3307 3309'],
    [cast.secondSalesperson, '3301 3302 3303 3304 3305 3307 3309'],
    [cast.thirdSalesperson, '3301 3302 3303 3304 3305 3307 3309'],
    [salesCast.shaoxing, '3306'],
    [salesCast.taizhou, '3310'],
    [salesCast.quzhou, '3308 3311'],
  ]),
  demoRegion(301, ['32'], 303, '江苏省区', cast.jiangsuManager, [
    [cast.jiangsuSalesperson, '3201 3203 3205'],
    [salesCast.wuxi, '3202 3204'],
    [salesCast.nantong, '3206 3212'],
    [salesCast.yancheng, '3207 3208 3209 3213'],
    [salesCast.yangzhou, '3210 3211'],
  ]),
  demoUnit(304, '华北分公司', cast.northBranchHead),
  demoRegion(304, ['13'], 305, '河北省区', cast.northBranchHead, [[cast.northSalesperson, '1301 1302 1304']]),
  demoUnit(306, '华南分公司', [salesCast.southBranchHead, salesCast.twoBranchesHead]),
  // Newly opened: nobody works there yet.
  { ...demoRegion(306, ['35'], 300, '福建省区', salesCast.southBranchHead), managerIds: [] },
  demoRegion(306, ['44', '45'], 307, '两广省区', salesCast.guangdongManager, [
    [salesCast.guangdongSalesperson, '4401 4403 4406'],
    [salesCast.guangxiSalesperson, '4501 4502'],
  ]),
  demoUnit(
    308,
    '战略大客户部',
    [salesCast.keyAccountsHead, salesCast.twoBranchesHead],
    [
      [salesCast.keyAccountsSalesperson, ''],
      [at(internationalCast.director, orgs.factory), ''],
      [at(tenantCast.director, orgs.factory), ''],
    ],
  ),
])

type Unit = Stored<SalesUnit>

export const branches = () => salesUnits.all(one => !one.parentId)
export const regionsOf = (branch: Unit) => salesUnits.where('parentId', branch.id)

const within = (unit: Unit) => [unit, ...regionsOf(unit)]
const above = (unit: Unit | undefined): Unit[] =>
  unit ? [unit, ...above(salesUnits.get(unit.parentId))] : []

/** Where somebody works: for a manager, the lowest unit that he manages. */
export const unitOf = (memberId: number | undefined) =>
  salesUnits.find(one => one.memberIds.includes(memberId!)) ??
  salesUnits.all(one => one.managerIds.includes(memberId!)).at(-1)

const isAdministrator = (memberId: number) =>
  Boolean(members.get(memberId)?.roles.includes('salesAdministrator'))

const managedBy = (memberId: number) => salesUnits.all(one => one.managerIds.includes(memberId))

export const isSalesManager = (memberId: number) => unitsManagedBy(memberId).size > 0

// The audiences `salesForce`, `provinceManagers` and `branchHeads` ask for these. Administrators belong to no unit.
deriveRoles('sales', ({ id }) => [
  ...(unitOf(id) || isAdministrator(id) ? ['salesForce'] : []),
  ...managedBy(id).map(({ parentId }) => (parentId ? 'provinceManager' : 'branchHead')),
])

/** The units that somebody manages, with all below them. For an administrator these are all. */
export const unitsManagedBy = (memberId: number) =>
  new Set((isAdministrator(memberId) ? branches() : managedBy(memberId)).flatMap(within).map(({ id }) => id))

/** The units whose customers somebody may read: the own one, and all that he manages. */
export function unitsReadBy(memberId: number) {
  const own = unitOf(memberId)
  return new Set([...(own ? [own.id] : []), ...unitsManagedBy(memberId)])
}

/** The branches and the regions that somebody reads. Any other would be refused wherever it is chosen. */
export function readableUnits(memberId: number) {
  const read = unitsReadBy(memberId)
  return branches()
    .map(branch => ({ branch, regions: regionsOf(branch).filter(({ id }) => read.has(id)) }))
    .filter(({ branch, regions }) => read.has(branch.id) || regions.length)
}

export const branchTree = (memberId: number) =>
  readableUnits(memberId).map(({ branch, regions }) => ({
    id: branch.id,
    name: branch.name,
    children: regions.map(({ id, name }) => ({ id, name })),
  }))

export const citiesOf = (memberId: number) => unitOf(memberId)?.cityCodes[memberId] ?? []

export const provincesIn = (unit: Unit | undefined) =>
  unit ? within(unit).flatMap(one => one.provinceCodes) : []

/**
 * Tells by a city's or a district's code whether it lies in somebody's own part of the country: a representative's
 * cities, a manager's provinces, an administrator's anywhere. A chosen region narrows that, and never widens it.
 */
export function partOf(memberId: number, { companyId, deptId, provinceCode, cityCode }: SalesRegion = {}) {
  const own = isAdministrator(memberId)
    ? ['']
    : [...managedBy(memberId).flatMap(provincesIn), ...citiesOf(memberId)]
  const chosenUnits = [companyId, deptId].filter(Boolean).map(id => provincesIn(salesUnits.get(id)))
  const limits = [own, ...chosenUnits, [provinceCode ?? ''], [cityCode ?? '']]
  return (code: string) => limits.every(starts => starts.some(start => code.startsWith(start)))
}

/** Departments without provinces, such as the key accounts, whose customers somebody may read wherever they are. */
export const departmentsReadBy = (memberId: number, { companyId, deptId }: SalesRegion) =>
  new Set(
    [...unitsReadBy(memberId)].filter(
      id =>
        !provincesIn(salesUnits.get(id)).length &&
        [companyId, deptId].every(chosen => !chosen || Number(chosen) === id),
    ),
  )

/** Somebody may head two of them. */
const headsOfBranches = () => uniq(branches().flatMap(one => one.managerIds))

/** Those above stand in for a region without a manager, and all branch heads for a province without a region. */
export function managersInCharge(unitId: number | undefined): number[] {
  const unit = salesUnits.get(unitId)
  if (!unit) return headsOfBranches()
  return unit.managerIds.length ? unit.managerIds : managersInCharge(unit.parentId)
}

/** The units that somebody manages, also in the place of a manager who is missing. */
export const unitsInChargeOf = (memberId: number) =>
  new Set([
    ...unitsManagedBy(memberId),
    ...salesUnits.all(one => managersInCharge(one.id).includes(memberId)).map(({ id }) => id),
  ])

/**
 * Who decides about somebody's requests, one after another: the managers above him, from the next one up, or where he
 * heads a branch, the other heads.
 */
function lineOf(memberId: number) {
  const line: number[][] = []
  for (const unit of above(unitOf(memberId))) {
    const managers = difference(unit.managerIds, [memberId, ...line.flat()])
    if (managers.length) line.push(managers)
  }
  return line.length ? line : [difference(headsOfBranches(), [memberId])]
}

export const managersOf = (memberId: number) => lineOf(memberId)[0]

/**
 * The `steps` of an approval that climbs from manager to manager, one for each name:
 * `chainOfApprovers(member.id, '省区审批', '分公司审批')`. It ends early at the top of the applicant's line.
 */
export const chainOfApprovers = (applicantId: number, ...names: string[]): Record<string, number[]> =>
  Object.fromEntries(
    lineOf(applicantId)
      .slice(0, names.length)
      .map((managers, place) => [names[place], managers]),
  )

/** The branch and the region of a unit, as lists name them. */
export function placeInCompany(unitId: number | undefined) {
  const [region, branch] = above(salesUnits.get(unitId))
  return { subCompanyName: (branch ?? region)?.name ?? '', provinceAreaName: branch ? region.name : '' }
}

/** Everybody who sells, in the units that the member may read, or in the whole company. */
export const salesPeople = (unitIds?: Set<number>): Stored<Member>[] =>
  members.all(one => {
    const unit = unitOf(one.id)
    return Boolean(unit && (!unitIds || unitIds.has(unit.id)))
  })
