/*
 * Answers the marketing pages' questions about the sales organisation: its branches, its people,
 * the regions and the engineers. Handlers whose answer depends on the caller pass the member's id
 * to the organisation's functions, which turn it into units or cities; the province and city lists
 * are the same for everybody.
 */
import { salesForce } from '@/api/audience'
import {
  deptDist,
  deptSalesmanByName,
  getAreaList,
  getCodeCity,
  getCodeProv,
  queryEngineerList,
  type BranchAuthority,
} from '@/api/marketing/salesOrganisation'
import { loadRegions, type Region } from '@/utils/regions'
import { finds, pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { directStations, findEngineers } from '@server/stations/stations'
import {
  branchTree,
  citiesOf,
  isInAreaOf,
  placeInCompany,
  readableUnits,
  salesPeople,
  unitOf,
  unitsManagedBy,
  unitsReadBy,
} from './salesOrganisation'

serve(deptDist, salesForce, (_, { member }) => branchTree(member.id))

/** What the caller may read of each branch. Pages lock their region filters by it. */
serve(getAreaList, salesForce, (_, { member }) => {
  const managed = unitsManagedBy(member.id)
  const cities = citiesOf(member.id)
  const node = ({ id, name }: { id: number; name: string }) =>
    ({ deptId: id, deptName: name, haveAuthority: managed.has(id) ? 1 : 0 }) as const
  // A region the caller doesn't manage carries one nested entry with his own cities; a managed one
  // has an empty list there.
  return readableUnits(member.id).map(({ branch, regions }): BranchAuthority => ({
    ...node(branch),
    deptList: regions.map(region => ({
      ...node(region),
      areaCodeList: region.provinceCodes,
      deptList: managed.has(region.id) ? [] : [{ haveAuthority: 1, areaCodeList: cities }],
    })),
  }))
})

/**
 * The default makes an unknown province code, for which the lookup yields undefined, an empty
 * list.
 */
const codesAndNames = (regions: Region[] = []) => regions.map(({ code, name }) => ({ code, name }))

serve(getCodeProv, salesForce, async () => codesAndNames(await loadRegions()))

serve(getCodeCity, salesForce, async ({ code }) =>
  codesAndNames((await loadRegions()).find(one => one.code === code)?.childs),
)

serve(deptSalesmanByName, salesForce, ({ name, deptId, accountId }, { member }) => {
  const all = salesPeople(unitsReadBy(member.id)).map(({ id, name, domainAccount }) => {
    const unit = unitOf(id)!
    const { subCompanyName: companyName, provinceAreaName: deptName } = placeInCompany(unit.id)
    // A unit without a parent is the company itself, so its deptId stays undefined. Unit 12 under
    // 3 gives [3, 12].
    const [companyId, deptId] = unit.parentId ? [unit.parentId, unit.id] : [unit.id]
    return { id, accountId: id, name, domainAccount, companyId, companyName, deptId, deptName }
  })
  // A deptId may name either level, so a company's id also finds the people in its units.
  return all.filter(
    one =>
      finds(name, one.name, one.domainAccount) &&
      (!accountId || one.id === Number(accountId)) &&
      (!deptId || [one.companyId, one.deptId].includes(Number(deptId))),
  )
})

serve(queryEngineerList, salesForce, ({ userName, pageNum, pageSize, ...region }, { member }) => {
  // Empty or zero filters count as not given.
  const isAnywhere = !(region.companyId || region.deptId || region.provinceCode || region.cityCode)
  const covers = isInAreaOf(member.id, region)
  const served = directStations().filter(({ cityCode }) => isAnywhere || covers(cityCode))
  return pageOf(findEngineers(userName, served), { pageNum, pageSize })
})
