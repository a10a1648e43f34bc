import { expect, test } from 'vitest'
import { firstWrong } from '@/utils/checks'
import { checksOf } from './form'

const filled = { point: { address: '服务站' }, mileage: '12.5', reason: '抛锚', useServiceTruck: '' }

test.each([
  [{ mileage: '' }, {}, '请输入外出单程里程数'],
  [{ mileage: '' }, { commits: true }, '外出单程里程数输入有误'],
  [{ mileage: '12.' }, {}, '外出单程里程数输入有误'],
  [{ mileage: '-3' }, {}, undefined],
  [{ point: undefined, reason: '' }, { commits: true }, '请选择出发地'],
  [{ point: undefined, reason: '' }, {}, '请输入原因'],
  [{ point: undefined, mileage: '' }, { commits: true, isOuting: false }, undefined],
])('%j with %j: %s', (entries, mode, complaint) => {
  const checks = checksOf(
    { ...filled, ...entries },
    { isOuting: true, isEditing: true, commits: false, ...mode },
  )
  expect(firstWrong(checks)).toBe(complaint)
})
