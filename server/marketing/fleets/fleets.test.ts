/*
 * Checks the fleets' figures and cases through the endpoints, called as different members of the
 * cast. The daily data follow from VIN and date, so tests that search for a particular pattern set
 * the clock to a fixed day first. Tests of cases begin with the links in a manager's open to-dos,
 * as the manager himself would, and then check what he, his colleagues and the sender get to see.
 */
import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import {
  auditFleetMaintainApply,
  getDailyConsume,
  getDailyHighFleetList,
  getDailyLowFleetList,
  getDailyOffline,
  getFleetDailyReport,
  getFleetList,
  getFleetMaintainApply,
  getOverLoadDetail,
  getOverLoadList,
  getPreOrder,
  handlePreOrder,
  submitAppointment,
} from '@/api/marketing/electrification'
import { feedbackStates, getFeedBackList } from '@/api/svcdesk/feedback'
import { getIssueDetails, myOrderList } from '@/api/svcdesk/workOrders'
import { cast, type Actor } from '@server/core/cast'
import { inDays, setClock } from '@server/core/clock'
import { person, phoneOf, refused, todosOf } from '@server/testing'
import { changeOf, fleets, lastDay, ratio, truckDay } from './fleets'

/**
 * The demo data have 24 fleets, so a page of 100 holds them all and ranks can be checked over the
 * whole list.
 */
const all = { pageNum: 1, pageSize: 100 }
const manager = person(cast.provinceManager)
const fleetsOf = async (who: Actor, more = {}) =>
  (await person(who)(getFleetList, { date: lastDay(), ...all, ...more })).list

/** The queries of the links in somebody's open to-dos of one kind. */
async function linksOf(who: Actor, kind: string) {
  // `CD` is the prefix that the fleets' cases give to their `bizNo`.
  const list = await todosOf(person(who), 'CD')
  // A link ending in `?id=abc&auditor=def` becomes an object with `id` abc and `auditor` def.
  // Links of battery faults have no `auditor`, whatever the cast says.
  return list
    .filter(one => one.bizTypeDesc === kind)
    .map(
      one =>
        Object.fromEntries(new URLSearchParams(one.appUrl!.split('?')[1])) as { id: string; auditor: string },
    )
}

test('everybody has fleets, and reads only those of his part', async () => {
  const [own, north] = [await fleetsOf(cast.salesperson), await fleetsOf(cast.northBranchHead)]
  // Both need fleets: the next step borrows one from the north, and an empty list would say
  // nothing about rights.
  expect(Math.min(own.length, north.length)).toBeGreaterThan(0)
  await refused(
    person(cast.salesperson)(getFleetDailyReport, { fleetId: north[0].fleetId, date: lastDay() }),
    '车队不存在',
  )
  // Asking for a unit outside his part gives an empty list, not a refusal.
  expect(await fleetsOf(cast.salesperson, { subCompanyId: 304 })).toEqual([])
})

test.each([1, -1])('the fleets are ranked by mileage in direction %i', async direction => {
  const mileages = (await fleetsOf(cast.branchHead, { todayMileageRank: direction })).map(
    one => one.dailyTotalMileage,
  )
  // With 1 the smallest mileage stands first. With -1 the comparison turns round, so 300 comes
  // before 120.
  expect(mileages).toEqual([...mileages].sort((a, b) => direction * (a - b)))
})

test('what a manager has to see stands first: the best and the worst fleets, and the latest overloads', async () => {
  // The figures depend on the date, and the check for differing values below needs a day that has
  // them.
  setClock('2026-12-16 10:00')
  const head = person(cast.branchHead)
  const day = { date: lastDay(), subCompanyId: '' } as const
  const period = { startDay: inDays(-30, lastDay()), endDay: lastDay(), ...all }
  const best = (await head(getDailyHighFleetList, day)).map(one => one.regionAttendanceRate)
  const worst = (await head(getDailyLowFleetList, day)).map(one => one.regionAttendanceRate)
  // Within this test, `fleets` means the rows of this answer and hides the imported collection.
  const { list: fleets } = await head(getOverLoadList, { ...period, fleetName: '' })
  const { list: trips } = await head(getOverLoadDetail, { ...period, fleetId: fleets[0].fleetId, vin: '' })
  const counts = fleets.map(one => one.totalNum)
  const times = trips.map(one => one.tripStartTime)
  // Rows with equal values would pass as sorted in either direction, so each list must hold at
  // least two different ones.
  for (const rows of [best, worst, counts, times]) expect(new Set<unknown>(rows).size).toBeGreaterThan(1)
  expect(worst).toEqual(worst.toSorted((a, b) => a - b))
  for (const rows of [best, counts]) expect(rows).toEqual(rows.toSorted((a, b) => b - a))
  // The times are written from year down to minute, so sorting them as text puts them in order of
  // time.
  expect(times).toEqual(times.toSorted().toReversed())
})

test('a fleet or an area whose trucks have not run is none that consumes little', async () => {
  const date = lastDay()
  // Any truck without mileage on that day will do, whether it was offline or just stood still.
  const idle = fleets.all().flatMap(one => one.vins.filter(vin => !truckDay(vin, date).mileage))[0]
  // Gives the fleets of one province nothing but the idle truck, so that their whole area has no
  // mileage and a consumption of 0.
  for (const { id, cityCode } of fleets.all())
    if (cityCode.startsWith('32')) fleets.update(id, { vins: [idle] })
  const areas = await person(cast.branchHead)(getDailyConsume, { date, subCompanyId: 301 })
  // Sorted by the bare number, 0 would come first as the lowest consumption. The area that ran has
  // to stand before it.
  expect(areas.map(one => one.avePowerConsumption > 0)).toEqual([true, false])
  const ranked = (await fleetsOf(cast.branchHead, { avgConsumeRank: 1 })).map(one => one.avgConsume)
  // The same holds for single fleets ranked from the lowest consumption up: a real figure leads
  // and the 0 closes the list.
  expect([ranked[0] > 0, ranked.at(-1)]).toEqual([true, 0])
})

// From 4 to 3 is -1 of 4, or -25%. From 0 to 2 there is no base, so the new value serves as one
// and gives 100%. Two zeros are no change.
test.each([
  [3, 4, -25],
  [2, 0, 100],
  [0, 0, 0],
])('%i after %i is a change of %i%%', (value, before, change) => expect(changeOf(value, before)).toBe(change))

test('attendance rises by as much as the trucks that ran', async () => {
  // Fixes the range of days searched below, so that the wanted pattern is found on every run.
  setClock('2026-12-16 10:00')
  const { id: fleetId, vins } = fleets.find(one => one.vins.length === 6)!
  const ranOn = (day: string) => vins.filter(vin => truckDay(vin, day).mileage).length
  const days = range(1, 60).map(ago => inDays(-ago, lastDay()))
  // Looks for a day on which all six trucks ran after a day with four. Attendance goes from 66.67%
  // to 100%, a rise by half. Had the earlier rate been rounded to 66.7 first, the change would
  // come out as 49.9, so this also checks that rounding comes last.
  const date = days.find(day => ranOn(day) === 6 && ranOn(inDays(-1, day)) === 4)!
  expect(await person(cast.branchHead)(getFleetDailyReport, { fleetId, date })).toMatchObject({
    regionAttendanceRate: 100,
    regionAttendanceRateChange: 50,
  })
})

test("a branch's rates follow from its counts, the fewest offline first", async () => {
  const rows = await person(cast.branchHead)(getDailyOffline, { date: lastDay() })
  // With no rows the loop below would check nothing and still pass.
  expect(rows).not.toEqual([])
  for (const row of rows) {
    // Online and offline trucks together make up the branch. Two of the rates are shares of
    // trucks, while `operateRate` is a share of fleets.
    const trucks = row.inlineCount + row.offlineCount
    expect(row).toMatchObject({
      offlineRate: ratio(row.offlineCount, trucks),
      attendanceRate: ratio(row.vehicleAttendanceCount, trucks),
      operateRate: ratio(row.fleetOperateCount, row.fleetOperateCount + row.fleetNoOperateCount),
    })
  }
  const rates = rows.map(row => row.offlineRate)
  expect(rates).toEqual(rates.toSorted((a, b) => a - b))
})

test("a maintenance record waits for the region's manager alone, until it is decided once, as its sender hears", async () => {
  // Taken before the decision, so that the message about it is caught.
  const pushes = await phoneOf(person(cast.engineer))
  // The two seeded records: the first gets decided, the other has to remain untouched to the end.
  const [{ id, auditor }, other] = await linksOf(cast.provinceManager, '车队保养审批')
  expect(await linksOf(cast.jiangsuManager, '车队保养审批')).toEqual([])
  const decide = (auditor: string) => manager(auditFleetMaintainApply, { id, auditor, status: 2 })
  // The key belongs to the same manager but to the other record. It is refused because keys are
  // made from each record's own `auditor`.
  await refused(decide(other.auditor), '您无权审批')
  await decide(auditor)
  // The push may arrive after the answer to the decision, hence the polling.
  await expect.poll(() => pushes.at(-1)).toContain('被驳回')
  const record = await manager(getFleetMaintainApply, { id })
  expect(record.status).toBe(2)
  // Reading a record mustn't give away the key with which it was decided.
  expect(JSON.stringify(record)).not.toContain(auditor)
  await refused(decide(auditor), '该申请已审批，请勿重复操作')
  expect(await linksOf(cast.provinceManager, '车队保养审批')).toEqual([other])
})

test('a battery case takes one of its results, in the name of who is signed in', async () => {
  const [{ id }, ...others] = await linksOf(cast.provinceManager, '电池故障预工单')
  const handle = (handleResult: string, who = manager) =>
    who(handlePreOrder, { id, handleResult, remark: '' })
  // The refused attempts come before the valid one, since a handled order would be refused for
  // that reason instead.
  await refused(handle(''), '请选择处理结果')
  await refused(handle('故障不属实', person(cast.northBranchHead)), '预工单不存在')
  await handle('故障不属实')
  expect((await manager(getPreOrder, { id })).handleDetail?.handleUserName).toBe(cast.provinceManager.name)
  expect(await linksOf(cast.provinceManager, '电池故障预工单')).toEqual(others)
})

test('a service that was asked for reaches the hotline, and whoever asked follows it among his reports', async () => {
  const [chen, lin] = [cast.salesperson, cast.serviceAdvisor].map(person)
  const page = { pageNum: 1, pageSize: 50 }
  // Asks as the salesperson, then reads the resulting order as the service advisor. The order is
  // found by its description, so each call needs a text of its own.
  async function askFor(faultTypes: string[], faultDescription: string) {
    await chen(submitAppointment, {
      truckVin: 'LKVTR8E4270000123',
      truckPlate: '浙A12345D',
      contactMan: '高师傅',
      contactPhone: '13705710123',
      faultTypes,
      faultDescription,
    })
    const { list } = await lin(myOrderList, { status: 0, ...page })
    const { id } = list.find(one => one.content.includes(faultDescription))!
    return lin(getIssueDetails, { id })
  }
  const order = await askFor(['动力电池', '充电系统'], '充到八成就停')
  // `动力电池` is no issue type of its own, so the order falls under `三电系统`. The second fault appears
  // in the text only.
  expect(order).toMatchObject({
    content: '服务预约：LKVTR8E4270000123，浙A12345D，动力电池、充电系统，充到八成就停',
    customerName: '高师傅',
    issueTypeName: '三电系统',
  })
  // The caller's report and the hotline's order are the same record, hence the same id.
  const [report] = (await chen(getFeedBackList, { status: '', ...page })).list!
  expect(report).toMatchObject({ id: order.id, status: feedbackStates.open })
  expect(await askFor(['底盘'], '异响')).toMatchObject({ issueTypeName: '底盘' })
})
