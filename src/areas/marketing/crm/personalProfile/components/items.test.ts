import { expect, test } from 'vitest'
import { formulaOf, itemsOf, runsOf } from './items'

test.each([
  [{}, '结果 40分 + 计划 0分 + 过程 0分'],
  [
    { deptManagerFlag: true },
    '(结果 40分 + 计划 0分 + 过程 0分)×80% + (辖区平均结果 0分 + 辖区平均计划 12分 + 辖区平均过程 0分)×20%',
  ],
  [
    { deptManagerFlag: true, companyViceManagerFlag: true },
    '辖区平均结果 40分 + 辖区平均计划 0分 + 辖区平均过程 0分',
  ],
])('the formula for the role %j', (flags, line) => {
  expect(formulaOf({ resultScore: 40, planDeptAvgScore: 12, ...flags })).toBe(line)
})

test('details show a dash for what is missing, list only counts above zero, and set their numbers apart', () => {
  const { result, process } = itemsOf({
    deliverCount: 0,
    workTagCountScore: 4.5,
    workTagCount1: 2,
    workTagCount2: 0,
    workTagCount4: 1,
    visitWriteCompleteCount2: 3,
    visitWriteCompleteCount1: 2,
  })
  expect(result.slice(0, 2).flatMap(one => one.details)).toEqual(['0 台', '目标 | 实际: -'])
  expect(process[4].details).toEqual(['时长-得分: -（-）', '标签-得分: 4.5（晚出早归: 1次；早出晚归: 2次）'])
  expect(runsOf(process[2].details[3]).flatMap(run => (run.isNumber ? run.text : []))).toEqual([
    '40',
    '60',
    '3',
    '60',
    '2',
  ])
  expect(itemsOf({}).plan).toEqual([])
})
