import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { batchChecks } from '@/api/marketing/regionalLeadPool'
import { firstWrong } from '@/utils/checks'
import { batchQuestion } from './assignment'

test.each([
  [0, '请选择需要分配的线索'],
  [500, undefined],
  [501, '分配线索数量不能超过500条'],
])('a batch of %i', (count, refusal) => expect(firstWrong(batchChecks(range(count)))).toBe(refusal))

test('the question leaves out a kind that nobody chose', () =>
  expect(batchQuestion([{ clueStatus: 30 }])).not.toContain('待跟进'))
