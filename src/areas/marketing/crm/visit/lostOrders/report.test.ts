import { expect, test } from 'vitest'
import type { AuditResult, FlowLog } from '@/api/workflow/auditFlow'
import { auditSections } from './auditEntries'
import { decimalNumber } from './report'

test.each([
  ['007.456', '7.45'],
  ['1.2.3', '1.23'],
  ['12,', '12.'],
  ['a', ''],
])('%s is typed as %s', (typed, shown) => {
  expect(decimalNumber(typed)).toBe(shown)
})

test.each<[AuditResult[], boolean, string[]]>([
  [[10, 2, 1], false, ['提交', '驳回']],
  [[10, 1], false, ['提交', '通过', '']],
  [[10, 1], true, ['提交', '待审批', '']],
  [[10, 1, 20], true, ['提交', '通过', '']],
])('the log %j reads, for Beidou %s, %j', (results, isBeidou, words) => {
  const nodes = [1, 2, 3].map(sort => ({
    sort,
    idStr: `${sort}`,
    creatorName: '陈立',
    defaultAuditorName: '周宁',
    nodeType: sort - 1,
  }))
  const logs = results.map((auditResult, sort) => ({ sort, auditResult, auditorName: '周宁' }) as FlowLog)
  const [{ entries }] = auditSections(
    [{ auditDetailDto: { idStr: '1', nodes, logs, currentNodeIdStr: '2' } }],
    isBeidou,
  )
  expect(entries.map(one => one.word)).toEqual(words)
})
