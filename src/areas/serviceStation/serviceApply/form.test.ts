/*
 * Checks which complaint comes first for incomplete entries, when saving and when handing in.
 */
import { expect, test } from 'vitest'
import { firstWrong } from '@/utils/checks'
import { checksOf } from './form'

const filled = {
  isOuting: true,
  isEditing: true,
  point: { address: '服务站' },
  mileage: '12.5',
  reason: '抛锚',
}

// Each row changes a few of the valid entries above. An empty mileage is reported as missing on a
// save, but as malformed on handing in, where the first check is off.
test.each([
  [{ mileage: '' }, false, '请输入外出单程里程数'],
  [{ mileage: '' }, true, '外出单程里程数输入有误'],
  [{ mileage: '12.' }, false, '外出单程里程数输入有误'],
  [{ mileage: '-3' }, false, undefined],
  [{ point: undefined, reason: '' }, true, '请选择出发地'],
  [{ point: undefined, reason: '' }, false, '请输入原因'],
  [{ point: undefined, mileage: '', isOuting: false }, true, undefined],
])('an application with %j, handed in: %s, gets the complaint %j', (entries, commits, complaint) => {
  expect(firstWrong(checksOf({ ...filled, ...entries }, commits))).toBe(complaint)
})
