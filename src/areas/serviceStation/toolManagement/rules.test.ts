import { expect, it } from 'vitest'
import { countComplaints, type InventoryLine, type InventorySubTask } from '@/api/toolManagement/inventory'
import { latestOf } from '@/areas/serviceStation/toolManagement/components/orders'
import { scoreTone } from '@/areas/serviceStation/toolManagement/components/texts'
import { calcUsedDuration } from './common/scrap/duration'
import { countedOf, countLineOf, draftOf } from './myTool/inventory/subTask'
import { ranked, yearOptions } from './toolManagement/assessment/ranking'
import { useScope } from './toolManagement/inventory/scope'
import { defaultEndDate } from './toolManagement/inventory/task'
import { monthOverMonthText, warningTone } from './toolManagement/overview'

it('grades scores, warnings and changes at their limits', () => {
  expect([90, 89.9, 80, 79.99, '92%', '', undefined].map(scoreTone).join()).toBe(
    'green,amber,amber,red,green,red,red',
  )
  expect([4, 5, 9, 10].map(warningTone).join()).toBe('green,amber,amber,red')
  expect([3, -2, 0].map(monthOverMonthText)).toEqual(['↑ 较上月 +3', '↓ 较上月 -2', '较上月持平'])
})

it.each([
  [new Date(2026, 11, 20), '2027-01-20'],
  [new Date(2027, 0, 31), '2027-03-03'],
  [new Date(2028, 0, 31), '2028-03-02'],
])('a count that starts on %s ends on %s', (today, end) => expect(defaultEndDate(today)).toBe(end))

it.each([
  ['2026-11-30', '0年3月'],
  ['2024-02-28', '3年0月'],
  [undefined, ''],
])('on 1 February 2027 a tool of %s has served %s', (since, text) =>
  expect(calcUsedDuration(since, '2027-02-01')).toBe(text),
)

it('ranks equal totals in their order, for every year since the first', () => {
  const stations = [
    { name: 'a' },
    { name: 'b', totalScore: 91 },
    { name: 'c', totalScore: 95 },
    { name: 'd', totalScore: 91 },
  ]
  expect(ranked(stations).map(one => one.rank + one.name)).toEqual(['1c', '2b', '3d', '4a'])
  expect(yearOptions(2028)).toEqual([2028, 2027, 2026, 2025, 2024])
})

it.each([
  [{ id: 2 }, 2],
  [{ id: 2, orderNo: 'PC2' }, 2],
  [{ orderNo: 'PC3' }, 3],
  [{ id: 4 }, 4],
  [{}, undefined],
])('finds the order of %j in a list whose rows may lack a number', async (handedOver, found) => {
  const list = async () => ({ list: [{ id: 1 }, { id: 2 }, { id: 3, orderNo: 'PC3' }], total: 3 })
  expect((await latestOf(handedOver, list, list))?.id).toBe(found)
})

it('keeps a scope in the order of choice, with empty stations last', () => {
  const staffed = (franchiseeId: number, ...names: string[]) => ({
    franchiseeId,
    franchiseeName: '',
    engineers: names.map(name => ({ workNo: name, engineerName: name })),
  })
  const tree = [staffed(1), staffed(2, 'a', 'b', 'c'), staffed(3, 'a')]
  const scope = useScope(() => tree)
  const [empty, second, third] = tree.map(scope.leavesOf)
  const names = () =>
    scope
      .plan()
      .keeperList.map(one => one.stationId + one.name)
      .join()
  for (const leaves of [empty, third, [second[1]]]) scope.toggle(leaves)
  expect([scope.plan(), scope.isAllChosen()]).toMatchObject([
    { stationIds: [3, 2, 1], allStationFlag: true },
    false,
  ])
  scope.toggle(second)
  expect([names(), scope.isAllChosen()]).toEqual(['3a,2b,2a,2c', true])
  scope.toggle(second)
  expect([names(), scope.plan().allStationFlag]).toEqual(['3a', false])
  scope.toggleSelectAll()
  expect(names()).toBe('2a,2b,2c,3a')
})

const line: InventoryLine = {
  instanceNo: 'GJ1',
  toolName: '扳手',
  materialCode: '',
  physicalStatus: '异常',
  responsibilityType: '人为',
  abnormalDesc: '丢失',
  photoUrls: ['old'],
}

it('keeps a rejected line’s photos for the result that they prove, and sends no liability once it is in order', () => {
  const again = countLineOf(line)
  expect(countComplaints([countedOf(again)])).toEqual([])
  expect(countedOf({ ...again, isAbnormal: false })).toEqual({
    instanceNo: 'GJ1',
    toolName: '扳手',
    physicalStatus: '正常',
    photoUrls: [],
  })
})

it('keeps a count’s entries for their user, until the sub task moves on', async () => {
  const subTask = { id: 7, status: 'REJECTED', auditFlowId: 1, items: [line] } as InventorySubTask
  const entered = { ...countLineOf(line), abnormalDesc: '摔坏' }
  await draftOf(1, subTask).keep([{ ...entered, instanceNo: 'handed over since' }, entered])
  expect(draftOf(2, subTask).lines).toEqual([countLineOf(line)])
  expect(draftOf(1, subTask).lines).toEqual([entered])
  expect(draftOf(1, { ...subTask, auditFlowId: 2 }).lines).toEqual([countLineOf(line)])
})
