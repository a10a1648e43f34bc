/*
 * Checks the map against other reports and lists by calling the endpoints as different people. The
 * first tests compare counts, lists, outlines and shares that must agree. The last two move a
 * customer to another department in the store and expect the department's head to find it, along
 * with its fleet, trucks and charging sites.
 */
import { sumBy } from 'es-toolkit'
import { expect, test } from 'vitest'
import {
  chargeStationDetail,
  customerPage,
  customerResourceMapIndex,
  getBoundaries,
  getFranchiseeList,
  getSalesmanList,
  getServiceEngineerList,
  mapCustomerDetail,
  queryFleetCarList,
  queryFleetSale,
  salesSummary,
} from '@/api/marketing/customerResourceMap'
import { getDailyOperation, getFleetList } from '@/api/marketing/electrification'
import { getCrawStatistics } from '@/api/marketing/marketShare'
import { queryEngineerList } from '@/api/marketing/salesOrganisation'
import { cast } from '@server/core/cast'
import { nowText } from '@server/core/clock'
import { salesCast } from '@server/marketing/cast'
import { fleets, lastDay } from '@server/marketing/fleets/fleets'
import { rate } from '@server/marketing/reports/days'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesUnits } from '@server/marketing/salesOrganisation'
import { person, refused } from '@server/testing'

/**
 * One page large enough for the lists compared here, so that a sum over the list covers the same
 * rows as the total.
 */
const all = { pageNum: 1, pageSize: 1000 }

test("counts agree with lists and markers, and reach no further than the user's part", async () => {
  const manager = person(cast.provinceManager)
  const region = { companyId: 301 }
  const counts = await manager(customerResourceMapIndex, region)
  // The marker list mixes stations and warehouses, so its length must be the sum of two counts.
  expect(await manager(getFranchiseeList, region)).toHaveLength(
    counts.serviceStationCount + counts.accessoriesStorageCount,
  )
  expect((await manager(customerPage, { ...region, ...all })).total).toBe(counts.customerCount)
  expect(await manager(getServiceEngineerList, region)).toHaveLength(
    (await manager(queryEngineerList, { ...region, ...all })).total,
  )
  // A province outside the manager's part gives an empty result, not a refusal.
  expect((await manager(customerPage, { provinceCode: '32', ...all })).total).toBe(0)
})

test('a salesperson is found in each of his cities', async () => {
  const manager = person(cast.provinceManager)
  // The same person has to turn up under either city, though a single list places him only once.
  for (const cityCode of ['3301', '3302']) {
    const region = { companyId: 301, provinceCode: '33', cityCode }
    const { list, total } = await manager(getSalesmanList, { ...region, ...all })
    expect(list.map(one => one.name)).toContain(cast.salesperson.name)
    expect((await manager(customerResourceMapIndex, region)).salesmanCount).toBe(total)
  }
})

test('each province of the company has its outline', async () => {
  const administrator = person(salesCast.administrator)
  for (const code of salesUnits.all().flatMap(unit => unit.provinceCodes))
    expect(await administrator(getBoundaries, { code })).toMatchObject({ features: [{}] })
})

test("the market share is the report's", async () => {
  const manager = person(cast.provinceManager)
  // The year comes from the server's clock, so that both sides speak of the same period.
  const { tableDataList } = await manager(getCrawStatistics, { year: Number(nowText().slice(0, 4)) })
  const [{ total, enterpriseList }] = tableDataList
  const { areaYearMarketRate, monthMarketRate } = await manager(salesSummary, {})
  expect(areaYearMarketRate).toBe(`${rate(enterpriseList[0].total, total)}%`)
  // 100% would mean that the first enterprise holds the whole month's total, with nothing left for
  // the others.
  expect(monthMarketRate, 'on the first of a month, too').not.toBe('100%')
})

test("the fleets of the map are those of the day's report; today has no data", async () => {
  const head = person(cast.branchHead)
  const day = await head(getDailyOperation, { date: lastDay() })
  expect(await head(queryFleetSale, {})).toMatchObject({
    vehicleCount: day.vehicleTotal,
    dayMileage: day.avgVehicleMileage,
  })
  // Adding up the fleets one by one must give the day's total, which shows that none is missing or
  // counted twice.
  expect(
    sumBy((await head(getFleetList, { date: lastDay(), ...all })).list, one => one.dailyTotalMileage),
  ).toBe(day.dailyTotalMileage)
  await refused(head(getDailyOperation, { date: nowText() }), '今日数据暂未生成')
})

test('the key accounts department finds its own customers, wherever they are', async () => {
  const { memberId, unitId } = { memberId: salesCast.keyAccountsSalesperson.memberId, unitId: 308 }
  const head = person(salesCast.keyAccountsHead)
  // Read before the customer moves, as the expected result is this number plus one.
  const { total } = await head(customerPage, all)
  // Taken from outside the department, since moving one of its own customers would leave the total
  // unchanged.
  const [customer] = salesMarket.customers.all(one => one.unitId !== unitId)
  salesMarket.customers.update(customer.id, { accountId: memberId, unitId })
  expect((await head(customerPage, { companyId: unitId, ...all })).total).toBe(total + 1)
  // No city code here begins with 99, so even the department's own customers must drop out once
  // that place is chosen.
  expect((await head(customerPage, { provinceCode: '99', ...all })).total).toBe(0)
})

test("a fleet's trucks go to another department with its customer", async () => {
  const { customerId, vins } = fleets.all()[0]
  // Only the customer changes. The fleet's record is left alone, so the checks below pass only if
  // fleets are found through their customer.
  salesMarket.customers.update(customerId, {
    accountId: salesCast.keyAccountsSalesperson.memberId,
    unitId: 308,
  })
  const head = person(salesCast.keyAccountsHead)
  const { name, vins: shown, chargingSites } = await head(mapCustomerDetail, { id: customerId })
  expect(shown).toEqual(vins)
  expect(await head(queryFleetCarList, { truckVinList: vins })).toHaveLength(vins.length)
  // The detail lists just id and name of a site; the phone appears only if the full record was
  // found.
  expect(await head(chargeStationDetail, chargingSites[0])).toHaveProperty('phone')
  expect(await head(queryFleetSale, {})).toMatchObject({ fleetCount: 1, maxMileageDto: { customer: name } })
})
