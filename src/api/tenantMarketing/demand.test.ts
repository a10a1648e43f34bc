import { expect, test } from 'vitest'
import { firstWrong } from '@/utils/checks'
import { demandChecks, levelOf, wholeDemandChecks } from './demand'

test.each([
  ['17', 4, '3', '2500', '1'],
  ['17', 4, '7', '2000', '2'],
  ['17', 4, '7', '300', '4'],
  ['17', 4, '1', '2500', '3'],
  ['17', 4, '1', '10000', '2'],
  ['17', 4, '1', '12000', '1'],
  ['15', 1, '', '', '1'],
  ['17,15', 3, '', '', '2'],
  ['15,16', 4, '', '', '1'],
  ['', 3, '', '', '3'],
])(
  'attributes "%s" and scale %s with use "%s" on "%s" m² make level %s',
  (cusProperty, orgSale, demandCurrentUse, demandArea, level) => {
    expect(levelOf({ cusProperty, orgSale }, { demandCurrentUse, demandArea })).toBe(level)
  },
)

test('a person has no company’s level, also if he was one', () => {
  const company = { cusProperty: '11', orgSale: 1 }
  expect(['2', '3'].map(customerCate => levelOf({ ...company, customerCate }))).toEqual(['1', '4'])
})

test.each([
  ['0', undefined],
  ['12.5', undefined],
  ['', '请输入意向面积'],
  ['-1', '意向面积应为不小于0的数字'],
  ['一百', '意向面积应为不小于0的数字'],
])('a visit with the area "%s" is told %s', (demandArea, told) => {
  const codes = {
    demandCurrentUse: '1',
    projectName: '1',
    demandPriceUnit: '1',
    demandType: '1',
    levelOfInterest: '1',
  }
  const demand = { ...codes, demandArea, demandPrice: '0' }
  expect(firstWrong([...wholeDemandChecks(demand), ...demandChecks(demand)])).toBe(told)
})
