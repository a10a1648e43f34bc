import { difference, uniq } from 'es-toolkit'
import type { SalesRegion } from '@/api/marketing/salesOrganisation'
import { at, cast, orgs, type Actor } from '@server/core/cast'
import { collection, type Stored } from '@server/core/database'
import { members, type Member } from '@server/core/people'
import { deriveRoles } from '@server/core/standing'
import { internationalCast } from '@server/gcustomer/cast'
import { tenantCast } from '@server/tenantMarketing/cast'
import { salesCast } from './cast'

/** A branch of the sales company, or one of its regions. Its managers may read all that lies in it. */
export interface SalesUnit {
  name: string
  /** Missing for a branch. */
  parentId?: number
  /** The provinces of a region. A city's code begins with its province's. */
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
  // A new region without people.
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

/** A unit with all below it. */
const withRegions = (unit: Unit) => [unit, ...regionsOf(unit)]
/** A unit with all above it, the highest last. */
const withBranch = (unit: Unit | undefined): Unit[] =>
  unit ? [unit, ...withBranch(salesUnits.get(unit.parentId))] : []

/** The unit in which a member works. For a manager, it is the lowest unit that he manages. */
export const unitOf = (memberId: number | undefined) =>
  salesUnits.find(one => one.memberIds.includes(memberId!)) ??
  salesUnits.all(one => one.managerIds.includes(memberId!)).at(-1)

const isAdministrator = (memberId: number) =>
  Boolean(members.get(memberId)?.roles.includes('salesAdministrator'))

const managedBy = (memberId: number) => salesUnits.all(one => one.managerIds.includes(memberId))

export const isSalesManager = (memberId: number) => unitsManagedBy(memberId).size > 0

// The roles for the audiences `salesForce`, `provinceManagers` and `branchHeads`. Administrators belong to no unit.
deriveRoles('sales', ({ id }) => [
  ...(unitOf(id) || isAdministrator(id) ? ['salesForce'] : []),
  ...managedBy(id).map(({ parentId }) => (parentId ? 'provinceManager' : 'branchHead')),
])

/** The units that a member manages, with all below them. An administrator manages all. */
export const unitsManagedBy = (memberId: number) =>
  new Set(
    (isAdministrator(memberId) ? branches() : managedBy(memberId)).flatMap(withRegions).map(({ id }) => id),
  )

/** The units whose customers a member may read: his own, and all that he manages. */
export function unitsReadBy(memberId: number) {
  const own = unitOf(memberId)
  return new Set([...(own ? [own.id] : []), ...unitsManagedBy(memberId)])
}

/** The branches and regions that a member may read. Reports refuse any other. */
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
  unit ? withRegions(unit).flatMap(one => one.provinceCodes) : []

/**
 * Returns a test for codes of cities and districts: whether they lie in a member's own part of the country. That is a
 * representative's cities, a manager's provinces, and everything for an administrator. A chosen region narrows it, and
 * never widens it.
 */
export function isInAreaOf(
  memberId: number,
  { companyId, deptId, provinceCode, cityCode }: SalesRegion = {},
) {
  const own = isAdministrator(memberId)
    ? ['']
    : [...managedBy(memberId).flatMap(provincesIn), ...citiesOf(memberId)]
  const chosenUnits = [companyId, deptId].filter(Boolean).map(id => provincesIn(salesUnits.get(id)))
  const limits = [own, ...chosenUnits, [provinceCode ?? ''], [cityCode ?? '']]
  return (code: string) => limits.every(starts => starts.some(start => code.startsWith(start)))
}

/** The departments without provinces, such as the key accounts, whose customers a member may read wherever they are. */
export const departmentsReadBy = (memberId: number, { companyId, deptId }: SalesRegion) =>
  new Set(
    [...unitsReadBy(memberId)].filter(
      id =>
        !provincesIn(salesUnits.get(id)).length &&
        [companyId, deptId].every(chosen => !chosen || Number(chosen) === id),
    ),
  )

/** The heads of all branches. Some head two. */
const headsOfBranches = () => uniq(branches().flatMap(one => one.managerIds))

/**
 * The managers responsible for a unit. If it has none, these are the managers above it, and all branch heads if there
 * is no unit.
 */
export function managersInCharge(unitId: number | undefined): number[] {
  const unit = salesUnits.get(unitId)
  if (!unit) return headsOfBranches()
  return unit.managerIds.length ? unit.managerIds : managersInCharge(unit.parentId)
}

/** The units for which a member is responsible, also in place of a missing manager. */
export const unitsInChargeOf = (memberId: number) =>
  new Set([
    ...unitsManagedBy(memberId),
    ...salesUnits.all(one => managersInCharge(one.id).includes(memberId)).map(({ id }) => id),
  ])

/**
 * The managers who decide a member's requests, one after another from the next one up. For the head of a branch, these
 * are the other heads.
 */
function lineOf(memberId: number) {
  const line: number[][] = []
  for (const unit of withBranch(unitOf(memberId))) {
    const managers = difference(unit.managerIds, [memberId, ...line.flat()])
    if (managers.length) line.push(managers)
  }
  return line.length ? line : [difference(headsOfBranches(), [memberId])]
}

export const managersOf = (memberId: number) => lineOf(memberId)[0]

/**
 * The `steps` of an approval that climbs from manager to manager, one for each name:
 * `chainOfApprovers(member.id, '省区审批', '分公司审批')`. It has fewer steps if there are fewer managers above the applicant.
 */
export const chainOfApprovers = (applicantId: number, ...names: string[]): Record<string, number[]> =>
  Object.fromEntries(
    lineOf(applicantId)
      .slice(0, names.length)
      .map((managers, place) => [names[place], managers]),
  )

/** The names of a unit's branch and region for lists. */
export function placeInCompany(unitId: number | undefined) {
  const [region, branch] = withBranch(salesUnits.get(unitId))
  return { subCompanyName: (branch ?? region)?.name ?? '', provinceAreaName: branch ? region.name : '' }
}

/** All people who sell, in these units or in the whole company. */
export const salesPeople = (unitIds?: Set<number>): Stored<Member>[] =>
  members.all(one => {
    const unit = unitOf(one.id)
    return Boolean(unit && (!unitIds || unitIds.has(unit.id)))
  })
