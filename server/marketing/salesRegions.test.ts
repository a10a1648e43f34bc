/*
 * Checks through the served endpoints, and through isInAreaOf directly, which branches, regions,
 * cities, salesmen and engineers each member of the cast gets to see. Most cases call an endpoint
 * as a given person and compare the names or codes returned. The expectations depend on the shared
 * demo data, so changing the cast, its regions or the stations can break them.
 */
import { expect, it } from 'vitest'
import { getCrawStatistics } from '@/api/marketing/marketShare'
import {
  deptDist,
  deptSalesmanByName,
  getAreaList,
  getCodeCity,
  queryEngineerList,
} from '@/api/marketing/salesOrganisation'
import { roleFlags } from '@/features/salesOrganisation/roleFlags'
import { cast } from '@server/core/cast'
import { person } from '@server/testing'
import { salesCast } from './cast'
import { salesMarket } from './salesCustomers'
import { isInAreaOf } from './salesOrganisation'

// Each row holds an actor, the flags that must be true and the region names. Both lists are
// compared in order, so the flags must stand in the order in which roleFlags returns its keys.
it.each([
  [salesCast.administrator, ['isPageAdmin', 'isCompanyManager'], ['浙江省区', '江苏省区']],
  [salesCast.twoBranchesHead, ['isCompanyManager'], ['福建省区', '两广省区']],
  [cast.branchHead, ['isCompanyManager', 'companyDisabled'], ['浙江省区', '江苏省区']],
  [cast.provinceManager, ['isAreaManager', 'companyDisabled'], ['浙江省区']],
  [cast.jiangsuSalesperson, ['isCustomerManager', 'companyDisabled'], ['江苏省区']],
  [salesCast.keyAccountsSalesperson, ['companyDisabled'], []],
])('tells what $name is, and over which regions', async (actor, flags, regions) => {
  const list = await person(actor)(getAreaList)
  expect(Object.entries(roleFlags(list)).flatMap(([flag, holds]) => (holds ? flag : []))).toEqual(flags)
  expect(list[0].deptList.map(({ deptName }) => deptName)).toEqual(regions)
})

it("names branches, regions and a representative's cities by codes that fit together", async () => {
  const yang = person(cast.jiangsuSalesperson)
  // Takes the first branch and its first region; the codes found here are looked up in the other
  // two endpoints below.
  const [
    {
      deptId,
      deptList: [region],
    },
  ] = await yang(getAreaList)
  const data = await yang(deptDist, {})
  expect(data.find(({ id }) => id === deptId)!.children).toContainEqual({
    id: region.deptId,
    name: '江苏省区',
  })
  // The query returns cities for the region's first area code, and the filter keeps those listed
  // in the representative's own part of that region.
  const cities = await yang(getCodeCity, { code: region.areaCodeList[0] })
  const own = cities.filter(({ code }) => region.deptList[0].areaCodeList.includes(code))
  expect(own.map(({ name }) => name)).toEqual(['南京市', '徐州市', '苏州市'])
})

it.each([cast.provinceManager, salesCast.twoBranchesHead, cast.jiangsuSalesperson, salesCast.administrator])(
  'offers $name no branch or region whose figures are refused',
  async actor => {
    const ask = person(actor)
    const data = await ask(deptDist, {})
    // Asks for each branch alone and then with each of its regions, so a branch with two regions
    // yields three queries. A branch without children yields one.
    const chosen = data.flatMap(({ id, children }) => [
      { companyId: id },
      ...(children ?? []).map(region => ({ companyId: id, deptId: region.id })),
    ])
    // Without this, an empty or nearly empty offer would let the loop below pass while testing
    // next to nothing.
    expect(chosen.length).toBeGreaterThan(1)
    // A refused request rejects the awaited call and so fails the test.
    for (const region of chosen) await ask(getCrawStatistics, { year: 2026, ...region })
  },
)

// The chosen region can narrow a person's part but not widen it: the branch head keeps 3201 under
// deptId 303, yet gets nothing for company 304, where the administrator finds 1301.
it.each([
  [cast.salesperson, {}, ['3301']],
  [cast.salesperson, { provinceCode: '32' }, []],
  [cast.provinceManager, { companyId: '301', cityCode: '' }, ['3301', '3306']],
  [cast.branchHead, {}, ['3301', '3306', '3201']],
  [cast.branchHead, { deptId: 303 }, ['3201']],
  [cast.branchHead, { companyId: 304 }, []],
  [salesCast.administrator, {}, ['3301', '3306', '3201', '1301', '6501']],
  [salesCast.administrator, { companyId: 304 }, ['1301']],
  [cast.headquarters, {}, []],
])('keeps $name within the own part when $1 is chosen', ({ memberId }, region, cities) => {
  // isInAreaOf returns a predicate over city codes. filter keeps the order of this list, so the
  // expected codes must follow it.
  expect(['3301', '3306', '3201', '1301', '6501'].filter(isInAreaOf(memberId, region))).toEqual(cities)
})

it("has each demo customer in the part of the customer's representative", () => {
  // The key accounts belong to no region.
  const regional = salesMarket.customers.all(
    one => one.accountId !== salesCast.keyAccountsSalesperson.memberId,
  )
  // The predicate is given the city as a string. Mapping to city names makes a failure show which
  // cities lie outside.
  expect(
    regional.filter(one => !isInAreaOf(one.accountId)(String(one.city))).map(one => one.cityName),
  ).toEqual([])
})

it('finds only salesmen whom the caller may read', async () => {
  const names = async (actor: typeof cast.salesperson, query: object) =>
    (await person(actor)(deptSalesmanByName, query)).map(({ name }) => name)
  // The same name is searched by two callers, so the differing results come from what each may
  // read, not from the query.
  expect(await names(cast.provinceManager, { name: '杨' })).toEqual([])
  expect(await names(cast.branchHead, { name: '杨' })).toEqual(['杨帆'])
  expect(await names(salesCast.administrator, { deptId: 304 })).toEqual(['黄晓明', '徐佳'])
  // toMatchObject tolerates further fields on the salesman, but the array must still hold exactly
  // one.
  const data = await person(cast.salesperson)(deptSalesmanByName, {
    accountId: cast.salesperson.memberId,
  })
  expect(data).toMatchObject([
    { name: '陈立', companyId: 301, companyName: '华东分公司', deptId: 302, deptName: '浙江省区' },
  ])
})

it('lists the working engineers of directly served stations, by name or by region', async () => {
  // Reads a single page of 30, so an expected list must fit within it.
  const names = async (query: object) =>
    (await person(cast.salesperson)(queryEngineerList, { pageNum: 1, pageSize: 30, ...query })).list.map(
      one => one.userName,
    )
  expect(await names({ userName: '靳' })).toEqual(['靳鹏'])
  expect(await names({ companyId: 301 })).toEqual(['马超群', '郑国栋', '罗建平', '许文斌', '邓小军'])
  expect(await names({ companyId: 304 })).toEqual([])
})
